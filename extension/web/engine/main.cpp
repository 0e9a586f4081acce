// The browser module: Qt WebEngine behind Browser.h.

#include <QLoggingCategory>
#include <QVBoxLayout>
#include <QWebEngineNewWindowRequest>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineView>
#include <unistd.h>

#include "extension/web/Browser.h"

namespace {

class Page final : public QWebEnginePage
{
public:
    using QWebEnginePage::QWebEnginePage;

    QUrl ownFile;

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType, bool isMainFrame) override
    {
        const auto is = [&url](const char* scheme) { return url.scheme() == QLatin1String(scheme); };
        const bool isPagesOwn = !isMainFrame && (is("about") || is("blob") || is("data"));
        return is("https") || is("http") || isPagesOwn || url == ownFile;
    }
    QStringList chooseFiles(FileSelectionMode, const QStringList&, const QStringList&) override { return {}; }
};

class Engine final : public extension::Browser
{
public:
    Engine()
    {
        QWebEngineSettings& settings = *m_page.settings();
        settings.setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
        settings.setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);
        m_view.setPage(&m_page);
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(&m_view);
        setFocusProxy(&m_view);

        connect(&m_page, &QWebEnginePage::loadFinished, &m_view, [this] {
            if (onLoaded)
                onLoaded();
        });
        connect(&m_page, &QWebEnginePage::newWindowRequested, &m_view, [this](QWebEngineNewWindowRequest& request) {
            if (request.isUserInitiated())
                m_page.load(request.requestedUrl());
        });
    }

    void navigate(const std::string& address) override
    {
        m_page.load(QUrl::fromEncoded(QByteArray::fromStdString(address)));
    }
    void leaveFor(const std::string& path) override
    {
        m_page.ownFile = QUrl::fromLocalFile(QString::fromStdString(path));
        m_page.load(m_page.ownFile);
    }

private:
    // Each must end before the one above it. A profile without a name stores nothing.
    QWebEngineProfile m_profile;
    Page m_page{&m_profile};
    QWebEngineView m_view;
};

}

extension::Browser* makeBrowser()
{
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1"); // For root the browser starts only without its sandbox.
    // Loaded this late, the browser gets no shared OpenGL context. So it paints without OpenGL, which also shows pages
    // of text sooner on any machine.
    qputenv("QT_QUICK_BACKEND", "software");
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", qgetenv("QTWEBENGINE_CHROMIUM_FLAGS") + " --disable-gpu");
    // Qt 6.4 describes that context in its log, and crashes when there is none.
    QLoggingCategory::setFilterRules(QStringLiteral("qt.webenginecontext.info=false"));
    return new Engine;
}
