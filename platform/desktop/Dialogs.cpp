#include "platform/desktop/Dialogs.h"

#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTimer>
#include <QWindow>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/desktop/Window.h"

namespace desktop {

namespace {

class InputBox : public Window
{
public:
    explicit InputBox(const InputQuestion& question) : m_question(question) {}

    bool ok = false;
    std::string text() const { return utf8(m_text->text()); }

protected:
    void onLoad() override
    {
        setCaption(m_question.title);
        setFrame({.resizable = false});
        auto* prompt = new QLabel(qt(m_question.prompt));
        prompt->setWordWrap(m_question.prompt.size() > 80);
        m_text = new QLineEdit(qt(m_question.text));
        m_text->setMinimumWidth(320);
        m_text->selectAll();
        if (m_question.masked)
            m_text->setEchoMode(QLineEdit::Password);

        QVBoxLayout* layout = dialogLayout(*this);
        layout->addWidget(prompt);
        layout->addWidget(m_text);
        layout->addLayout(okCancelRow(*this, [this] {
            ok = true;
            hide();
        }));
        m_text->setFocus();
    }

private:
    InputQuestion m_question;
    QLineEdit* m_text = nullptr;
};

/// Qt reads the patterns from the brackets at the description's end.
QString nameFilter(const FileQuestion& question)
{
    QString description = qt(question.description);
    if (description.endsWith(u')'))
        description = description.section(u'(', 0, -2);
    QString patterns = question.pattern.empty() ? QStringLiteral("*") : qt(question.pattern).replace(u';', u' ');
    return description.trimmed() + QStringLiteral(" (") + patterns + u')';
}

}

Task<std::optional<std::string>> inputBox(Window* owner, InputQuestion question)
{
    InputBox box(question);
    co_await box.showDialog(owner);
    if (!box.ok)
        co_return std::nullopt;
    co_return box.text();
}

Task<std::string> ShowFileDialog(Window* owner, FileQuestion question)
{
    const bool save = question.kind == FileDialog::save;
    const QPointer<QLineEdit> box = question.box;
    // The answer comes while the dialog's own event handler runs, so it is deleted later.
    struct DeleteLater {
        void operator()(QFileDialog* dialog) const { dialog->deleteLater(); }
    };
    std::unique_ptr<QFileDialog, DeleteLater> dialog(new QFileDialog);
    dialog->setWindowTitle(qt(question.title));
    dialog->setAcceptMode(save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog->setFileMode(save ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
    dialog->setOption(QFileDialog::DontConfirmOverwrite); // Qt's own question waits in a nested event loop.
    dialog->setNameFilter(nameFilter(question));
    dialog->setDefaultSuffix(qt(question.extension));
    if (!question.name.empty()) {
        QFileInfo proposed(qt(question.name));
        dialog->setDirectory(proposed.isDir() ? proposed.filePath() : proposed.path());
        if (!proposed.isDir())
            dialog->selectFile(proposed.fileName());
    }
    dialog->winId();
    if (owner && owner->isVisible())
        dialog->windowHandle()->setTransientParent(owner->windowHandle());

    events::Answer<std::string> answer;
    on(dialog.get(), &QFileDialog::finished, [answer, dialog = dialog.get()](int result) {
        answer.give(result == QDialog::Accepted ? utf8(dialog->selectedFiles().value(0)) : std::string());
    });
    dialog->open();
    std::string path = co_await answer;
    if (box && !path.empty())
        box->setText(qt(path));
    co_return path;
}

}
