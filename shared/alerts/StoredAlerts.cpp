#include "shared/alerts/StoredAlerts.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

std::vector<Alert> storedAlerts(const Suite& suite, std::string_view name)
{
    std::vector<Alert> alerts;
    const std::string content = files::readOrEmpty(suite.config.foxDir() + "alerts.db");
    for (std::string_view line : files::linesIn(content, files::EmptyLines::skip)) {
        if (!text::contains(line, name))
            continue;
        Alert alert;
        try {
            alert.Row(line);
        } catch (const Error&) {
            continue;
        }
        if (alert.aName == name)
            alerts.push_back(std::move(alert));
    }
    return alerts;
}

bool isAlertStored(const Suite& suite, std::string_view name, double price)
{
    return std::ranges::any_of(storedAlerts(suite, name), [&](const Alert& alert) {
        return text::fromNumber(alert.Price) == text::fromNumber(price);
    });
}
