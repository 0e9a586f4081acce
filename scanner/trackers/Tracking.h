#pragma once
// How far every stock stood from one indicator's level on each of its last 19 days or weeks. Only the newest of them
// moves during the day, so the rest is computed once and kept in a file of the fire folder.

#include <array>
#include <unordered_map>

#include "scanner/loop/StockLoop.h"
#include "scanner/trackers/Indicators.h"

class Configuration;

namespace scanner {

struct Track {
    static constexpr int length = 19;

    double fast = 0; // these two: of the newest row
    double level = 0;
    std::array<double, length> days{}; // percent; the newest first

    /// Whether the sign changed on one of so many of the newest days.
    bool crossedWithin(int count) const;
};

class Tracking
{
public:
    Tracking(Scripts& scripts, const Indicator& indicator, Period period);

    /// Of the columns: the name, the fast value, the level and the days.
    std::vector<std::string> headers;

    /// A stock's track with the newest day at the live price; none for a stock that failed.
    std::optional<Track> of(const Script& stock) const;
    int count() const { return int(m_tracks.size()); }

    /// Adds the missing tracks of the wanted stocks. A dead network is an error.
    Task<void> compute(std::function<bool(const Script&)> wanted, Show show);
    Failures failures; // of the last `compute`

    std::string TrackingFilePath() const;
    /// False without a file that has headers. Other lines that can't be read are left out.
    bool ReadTrackingFile();
    void WriteTrackingFile() const;
    /// Deletes the tracking files of all indicators and days.
    static void clearFiles(const Configuration& config);

private:
    Task<void> RefreshScript(const Script& stock, dfile& file);

    Scripts& m_scripts;
    const Configuration& m_config;
    const Indicator& m_indicator;
    Period m_period;
    std::unordered_map<const Script*, Track> m_tracks;
};

}
