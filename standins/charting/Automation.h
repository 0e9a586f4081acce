#pragma once
// What other programs may ask of the charting program. A question is a word and its arguments; the answer is "+" and
// the result, or "!" and what went wrong. A quotation travels as "minute,open,high,low,close,volume".

#include "platform/programs/Sockets.h"

namespace charting {

class Quotations;
class frmQuotations;

/// Under this name it listens in the installation's meeting folder.
inline constexpr const char* automationName = "charting";

std::string answer(Quotations& quotations, frmQuotations& window, const programs::Message& question);

}
