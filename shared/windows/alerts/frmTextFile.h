#pragma once

#include <QPlainTextEdit>

#include "platform/desktop/Window.h"

class Suite;

/// A small editor for a file of lines that begins with a heading, such as the frequent alert messages.
class frmTextFile : public desktop::Window
{
public:
    explicit frmTextFile(Suite& suite);

    /// A line that begins with this is a remark, not an entry. The heading is such a line.
    static constexpr std::string_view remark = "---";

    /// A missing file is an empty one; one that can't be read is an error.
    void LoadFile(std::string path, std::string header);

    bool OKClicked = false;
    desktop::Control<QPlainTextEdit> txtFile{*this};

protected:
    void onLoad() override;

private:
    Task<void> save();

    Suite& m_suite;
    std::string m_path;
    std::string m_header;
    events::Tasks m_tasks;
};
