#pragma once
// Every address, key and login that an installation may set for itself, and the user's options, with the value that
// holds when nobody has: one row each, under its section and key in fox/Brackmoor.ini. So a local server can stand in
// for the maker's server and for every public source.
//
// The rows of "Keys" are secrets of the suite: they are never logged or shown.

#include <string_view>

/// Read with `Configuration::setting(defaults::WebUrl)`.
struct Setting {
    std::string_view section;
    std::string_view key;
    std::string_view value;
};

namespace defaults {

// The maker's server. Its pages lie under "190/", its data files under "190/in/", the rest directly under it.
inline constexpr Setting WebUrl{"Addresses", "WebUrl", "https://www.brackmoor.example/"};
inline constexpr Setting ContactEmail{"Addresses", "ContactEmail", "contact@brackmoor.example"};

// Public sources. The comment above a row shows what is added to its address.

// api/timezone/Asia/Kolkata.txt
inline constexpr Setting WorldTime{"Addresses", "WorldTime", "https://worldtimeapi.org/"};
// ACC.NS?range=…&interval=…
inline constexpr Setting YahooChart{"Addresses", "YahooChart", "https://query1.finance.yahoo.com/v7/finance/chart/"};
// ACC.NS?modules=…
inline constexpr Setting YahooSummary{"Addresses", "YahooSummary",
                                      "https://query1.finance.yahoo.com/v11/finance/quoteSummary/"};
// ?ind_id=…
inline constexpr Setting MoneycontrolIndices{"Addresses", "MoneycontrolIndices",
                                             "https://www.moneycontrol.com/mccode/common/get_indices.php"};
// /money1/currentstatus.php?companycode=…
inline constexpr Setting RediffMoney{"Addresses", "RediffMoney", "https://money.rediff.com"};
// ?q=NSE:ACC&output=json
inline constexpr Setting GoogleQuotes{"Addresses", "GoogleQuotes", "https://www.google.com/finance/info"};
// ?q=ACC&x=NSE&i=…&p=…
inline constexpr Setting GooglePrices{"Addresses", "GooglePrices", "https://www.google.com/finance/getprices"};
// paths that begin with "/"
inline constexpr Setting Nse{"Addresses", "Nse", "https://www.nseindia.com"};
// symbols
inline constexpr Setting DownloadUrl{"Settings", "DownloadUrl",
                                     "https://download.finance.yahoo.com/d/quotes.txt?f=sl&e=.txt&s="};

// Pages that open in the user's browser.

inline constexpr Setting TradingView{"Addresses", "TradingView",
                                     "https://in.tradingview.com/chart?symbol=NSE:@@SYMBOL"};
// chart/ACC.NS
inline constexpr Setting YahooFinance{"Addresses", "YahooFinance", "https://finance.yahoo.com/"};
// company/ACC
inline constexpr Setting Screener{"Addresses", "Screener", "https://www.screener.in/"};
// finance?q=NSE:ACC
inline constexpr Setting GoogleFinance{"Addresses", "GoogleFinance", "https://www.google.com/"};
inline constexpr Setting MoneycontrolTv{"Addresses", "MoneycontrolTv", "https://www.moneycontrol.com/tv/"};
inline constexpr Setting MoneycontrolHindiTv{"Addresses", "MoneycontrolHindiTv", "https://hindi.moneycontrol.com/tv/"};
inline constexpr Setting HoliDayUrl{"Settings", "HoliDayUrl",
                                    "https://www.nseindia.com/content/circulars/FAOP25325.pdf"};

// The user's options.
inline constexpr Setting Interval{"Settings", "Interval", "20"};
inline constexpr Setting FilterWindowsSize{"Settings", "FilterWindowsSize", "1"};
inline constexpr Setting FontSize{"Settings", "FontSize", "8"};
inline constexpr Setting AlertON{"Settings", "AlertON", "0"};
inline constexpr Setting Favorite{"Settings", "Favorite", "0"};
inline constexpr Setting ChartIndicators{"Chart", "Indicator", ""};
inline constexpr Setting ChartEMA{"Chart", "EMA", "e5,e10,e20"};
inline constexpr Setting ChartMA{"Chart", "MA", ""};
inline constexpr Setting ChartType{"Chart", "Type", "c"};
inline constexpr Setting LastChartView{"Settings", "LastChartView", "Zedazi"};

// The login of the maker's pages.
inline constexpr Setting LoginName{"Keys", "LoginName", "qorn"};
inline constexpr Setting LoginPassword{"Keys", "LoginPassword", "qorn"};

// The "Server" request header, by which the maker's server knows the suite: of start.php; of execute.php, select.php
// and pm.php; and of everything else until the server gives another.
inline constexpr Setting StartHeader{"Keys", "StartHeader", "brackmoor-desktop-start-page-2.71"};
inline constexpr Setting PageHeader{"Keys", "PageHeader", "brackmoor-page-23"};
inline constexpr Setting RequestHeader{"Keys", "RequestHeader", "7413"};

// Scramble keys: ten different letters each. All programs of one installation, and its server, use the same.
inline constexpr Setting CommandKey{"Keys", "CommandKey", "QZMTRXKWVB"};
inline constexpr Setting TradeBookKey{"Keys", "TradeBookKey", "HYDNPLFGJS"};
// How far the scanner raises each character's code in the lines of the smart-alert file.
inline constexpr Setting LineShift{"Keys", "LineShift", "1"};
// The word behind `Configuration::DBVersion`.
inline constexpr Setting DataVersion{"Keys", "DataVersion", "CHART"};
// Ten codes. Before a command that needs care, the user has to type the first characters of one.
inline constexpr Setting ConfirmationCodes{"Keys", "ConfirmationCodes",
                                           "K7RM2XQ9TB P4WZ8HC3LN D9YJ5VF6GS T2BN7KX4RQ M8CH3ZW5PD "
                                           "X6LG9SJ2VF R3QT4MY8KB H5FD7NP2ZC W9VS6GL3XJ B4KP8RT7YH"};

}
