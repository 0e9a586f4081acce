// A program of the suite in small. Its command is "installation folder|name|text"; "." is the folder that it was
// installed in. Like the main program it hands the
// text to an earlier start, if there is one; else it shows a window and writes what reaches it to "<name>.log" in the
// installation folder. Some commands do something:
//     dialog    opens a dialog that stays open
//     caption   changes the window's caption to "Child - LIVE"
//     deaf      from now on, it doesn't end when it is asked to

#include "platform/desktop/Application.h"
#include "platform/desktop/Window.h"
#include "platform/files/Files.h"
#include "platform/programs/Launch.h"
#include "platform/programs/Programs.h"

namespace {

class frmChild : public desktop::Window
{
public:
    frmChild(programs::Programs& programs, std::string log)
        : m_programs(programs), m_commands(programs.serve("DDELink")), m_log(std::move(log))
    {
        setCaption("Child");
        Width(4000);
        Height(2000);
        m_programs.onEndAsked([this] {
            write("asked to end");
            if (!m_deaf)
                desktop::Application::end();
        });
        m_tasks.start(takeCommands());
    }
    void write(const std::string& line) { files::append(m_log, line + "\n"); }

private:
    Task<void> takeCommands()
    {
        for (;;) {
            std::string command = co_await m_commands.next();
            write(command);
            if (command == "dialog")
                m_tasks.start(openDialog());
            else if (command == "caption")
                setCaption("Child - LIVE");
            else if (command == "deaf")
                m_deaf = true;
        }
    }
    Task<void> openDialog()
    {
        desktop::Window dialog;
        dialog.setCaption("Dialog");
        dialog.Width(3000);
        dialog.Height(1000);
        co_await dialog.showDialog(this);
    }

    programs::Programs& m_programs;
    programs::Topic& m_commands;
    std::string m_log;
    bool m_deaf = false;
    events::Tasks m_tasks;
};

Task<void> start(programs::Programs& programs, std::string topic, std::string text, std::string log)
{
    if (!programs.first()) {
        co_await programs.execute(topic, text);
        desktop::Application::end();
        co_return;
    }
    auto window = desktop::makeWindow<frmChild>(programs, log);
    window->write("started with " + text);
    window->show();
}

}

int main(int argc, char** argv)
{
    desktop::Application application(argc, argv);
    std::string command = programs::commandText();
    std::string root(text::piece(command, '|', 0));
    std::string name(text::piece(command, '|', 1));
    std::string text = command.substr(root.size() + name.size() + 2);
    if (root == ".")
        root = programs::installationFolder();

    events::SystemClock clock;
    programs::Programs programs(clock, root, name);
    programs.onRaise = desktop::raiseByCaption;
    return application.run(start(programs, name + "|DDELink", text, root + "/" + name + ".log"));
}
