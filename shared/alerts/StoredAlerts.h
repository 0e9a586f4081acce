#pragma once
// The alerts' file as the other programs see it: they only read it.

#include <string_view>
#include <vector>

#include "shared/alerts/Alert.h"

class Suite;

/// The alerts of one stock, in the file's order. None where the file can't be read.
std::vector<Alert> storedAlerts(const Suite& suite, std::string_view name);
/// Whether one of the stock's alerts has that price, as far as the file's digits tell.
bool isAlertStored(const Suite& suite, std::string_view name, double price);
