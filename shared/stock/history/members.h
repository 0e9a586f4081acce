#pragma once
// The formula words over the history: rows for the record's class in the evaluator, one table a family.

#include <span>

#include "platform/expression/member.h"

std::span<const std::span<const expression::Member>> historyMembers();
