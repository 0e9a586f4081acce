#pragma once
// What becomes of a text on its way: it comes empty, cut, as garbage or as an error page, with separators dropped or
// doubled, or with absurd values in its fields. A reader is given these, and what it has read is then used:
//
//     spoilt::file(config.DailyFile(), 100, [&] {
//         scripts.LoadFiles();
//         expectFiniteFigures(scripts);
//     });
//
// It may refuse with an `Error`, or skip. Any other exception fails the test, also in a task or an event handler; the
// sanitizers see the rest, and the case is named when they end the test. The good sample comes first, and must not be
// refused. The cases are the same in every run. SPOILT_TIMES=50 in the environment makes fifty times as many.

#include <functional>
#include <string>
#include <string_view>

class NotingScreen;
class Suite;

namespace server {
class SampleServer;
}

namespace spoilt {

/// Cases for a reader whose use opens windows: empty, cut, garbage, an error page, and all figures huge or tiny.
inline constexpr int few = 6;

using Use = std::function<void()>;

void text(const std::string& sample, int cases, const std::function<void(const std::string&)>& read);

/// The file holds the sample, and holds it again afterwards.
void file(const std::string& path, int cases, const Use& use);

/// The server answers with spoilt texts at a page (as in `SampleServer::fail`) that `use` asks for. The sample is its
/// own answer, unless one is given: for pages that need a cookie or a statement.
void page(Suite& suite, server::SampleServer& server, const std::string& page, int cases, const Use& use,
          std::string sample = {});

/// Fails the test if the text has a figure that is infinite or no number.
void expectFinite(std::string_view text);

/// Paints the windows, and reads their lists and labels for such figures. The boxes are taken: none may tell of
/// another exception than an `Error`.
void lookAtWindows(NotingScreen* screen = nullptr);
void closeWindows();

}
