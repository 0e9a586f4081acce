#pragma once
// What shows pages. It lives in a module of its own, fox/ostryn-web.so, of which this header is all that the program
// knows.

#include <QWidget>
#include <functional>
#include <string>

namespace extension {

class Browser : public QWidget
{
public:
    /// A web address. Pages lead to other web addresses only, never to this machine's files.
    virtual void navigate(const std::string& address) = 0;
    /// Leaves the page for a file of the program's own.
    virtual void leaveFor(const std::string& path) = 0;

    /// A page has arrived, or the browser's notice that it can't.
    std::function<void()> onLoaded;
};

}

extern "C" extension::Browser* makeBrowser();
