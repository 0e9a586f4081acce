#pragma once
// A window of another process, as its user has it. What the user couldn't do now (the entry is hidden, the button is
// grey, a dialog is in the way) is waited for, and throws std::runtime_error when it doesn't come. Captions are written
// without their "&".

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class QJsonObject;
class QJsonValue;

/// How long anything is waited for: enough for a busy machine under the sanitizers.
inline constexpr std::chrono::milliseconds patience = std::chrono::minutes(2);

class RemoteWindow
{
public:
    /// The windows that show in the program whose probe answers there; none when it is gone.
    static std::vector<RemoteWindow> allOf(const std::string& socket);

    std::string kind; // its class: "frmGoogle"
    std::string caption;
    std::vector<std::string> texts; // of labels, fields, buttons and status panels, when it was found

    /// Whether its caption or one of its texts has this piece now.
    bool shows(std::string_view piece) const;
    bool isShown() const { return anew().has_value(); }

    /// Lists and fields are numbered from 0 as they are read: from the top, then from the left.
    using Row = std::map<std::string, std::string>; // by the columns' captions
    std::vector<Row> rows(int list = 0) const;

    void choose(std::string_view path) const; // from the menu bar: "Alerts > ON"
    void click(std::string_view button) const;
    void fill(int field, std::string_view text) const;
    void pick(std::string_view entry) const; // in whichever drop-down list has it
    /// A row is named by the text of one of its cells.
    void clickRow(std::string_view row, int list = 0) const;
    void doubleClickRow(std::string_view row, int list = 0) const;
    void rightClickRow(std::string_view row, std::string_view path, int list = 0) const;
    void rightClick(std::string_view path) const; // in its middle
    void close() const;

private:
    std::optional<RemoteWindow> anew() const;
    QJsonValue order(std::string_view action, std::string_view text, std::string_view path = {}, int number = 0) const;

    std::string m_socket;
    std::string m_id;
};

/// One order to a probe and its reply. Empty when the program is gone; throws when it doesn't answer.
QJsonObject askProbe(const std::string& socket, const QJsonObject& order);
