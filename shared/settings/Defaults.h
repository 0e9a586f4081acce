#pragma once
// Every address, key and login that an installation may set for itself, with the value that holds when it doesn't:
// one row each. They stand in fox/Brackmoor.ini under the section and the key of their row, so that a local server can
// stand in for the maker's server and for every public source.
//
// The rows of "Keys" are secrets of the suite: they are never logged, shown, or sent to anyone but the maker's server.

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

// Public sources. The comment says what is added to the address.
inline constexpr Setting WorldTime{"Addresses", "WorldTime",
                                   "https://worldtimeapi.org/"}; // api/timezone/Asia/Kolkata.txt
inline constexpr Setting YahooChart{"Addresses", "YahooChart",
                                    "https://query1.finance.yahoo.com/v7/finance/chart/"}; // symbol?range=…&interval=…
inline constexpr Setting YahooSummary{"Addresses", "YahooSummary",
                                      "https://query1.finance.yahoo.com/v11/finance/quoteSummary/"}; // symbol?modules=…
inline constexpr Setting MoneycontrolIndices{"Addresses", "MoneycontrolIndices",
                                             "https://www.moneycontrol.com/mccode/common/get_indices.php"}; // ?ind_id=…
inline constexpr Setting RediffMoney{"Addresses", "RediffMoney",
                                     "https://money.rediff.com"}; // /money1/currentstatus.php?companycode=…
inline constexpr Setting GoogleQuotes{"Addresses", "GoogleQuotes",
                                      "https://www.google.com/finance/info"}; // ?q=…&output=json
inline constexpr Setting GooglePrices{"Addresses", "GooglePrices",
                                      "https://www.google.com/finance/getprices"}; // ?q=…&x=…&i=…&p=…
inline constexpr Setting Nse{"Addresses", "Nse", "https://www.nseindia.com"};      // paths that begin with "/"

// Pages that open in the user's browser.
inline constexpr Setting TradingView{"Addresses", "TradingView",
                                     "https://in.tradingview.com/chart?symbol=NSE:@@SYMBOL"};
inline constexpr Setting YahooFinance{"Addresses", "YahooFinance", "https://finance.yahoo.com/"}; // chart/symbol
inline constexpr Setting Screener{"Addresses", "Screener", "https://www.screener.in/"};           // company/name
inline constexpr Setting GoogleFinance{"Addresses", "GoogleFinance", "https://www.google.com/"};  // finance?q=NSE:name
inline constexpr Setting MoneycontrolTv{"Addresses", "MoneycontrolTv", "https://www.moneycontrol.com/tv/"};
inline constexpr Setting MoneycontrolHindiTv{"Addresses", "MoneycontrolHindiTv", "https://hindi.moneycontrol.com/tv/"};
inline constexpr Setting HoliDayUrl{"Settings", "HoliDayUrl",
                                    "https://www.nseindia.com/content/circulars/FAOP25325.pdf"};
inline constexpr Setting DownloadUrl{"Settings", "DownloadUrl",
                                     "https://download.finance.yahoo.com/d/quotes.txt?f=sl&e=.txt&s="}; // symbols

// The login of the maker's pages, and the values of the "Server" request header by which its server knows the suite.
inline constexpr Setting LoginName{"Keys", "LoginName", "qorn"};
inline constexpr Setting LoginPassword{"Keys", "LoginPassword", "qorn"};
inline constexpr Setting StartHeader{"Keys", "StartHeader", "brackmoor-desktop-start-page-2.71"}; // start.php
inline constexpr Setting PageHeader{"Keys", "PageHeader", "brackmoor-page-23"}; // execute.php, select.php, pm.php
inline constexpr Setting RequestHeader{"Keys", "RequestHeader", "7413"}; // the rest, until the server gives another

// Scramble keys: ten different letters each. All programs of one installation, and its server, use the same.
inline constexpr Setting CommandKey{"Keys", "CommandKey", "QZMTRXKWVB"};
inline constexpr Setting TradeBookKey{"Keys", "TradeBookKey", "HYDNPLFGJS"};
inline constexpr Setting LineShift{"Keys", "LineShift",
                                   "7"}; // smart-alert lines: what each character's code is raised by
inline constexpr Setting DataVersion{"Keys", "DataVersion", "CHART"}; // the word behind `Configuration::DBVersion`
inline constexpr Setting ConfirmationCodes{"Keys", "ConfirmationCodes",
                                           "K7RM2XQ9TB P4WZ8HC3LN D9YJ5VF6GS T2BN7KX4RQ M8CH3ZW5PD "
                                           "X6LG9SJ2VF R3QT4MY8KB H5FD7NP2ZC W9VS6GL3XJ B4KP8RT7YH"}; // ten

inline constexpr Setting ContactEmail{"Addresses", "ContactEmail", "contact@brackmoor.example"};

}
