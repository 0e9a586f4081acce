// What the portfolio window offers after a bonus, a split or a demerger.

#include <algorithm>

#include "portfolio/boxes/frmBox.h"
#include "shared/settings/Suite.h"

namespace portfolio {

namespace {

/// The product with two decimals. One that rounds to 0 is an error, since no later factor brings the figure back.
double multiplied(double figure, const std::string& factor)
{
    const double product = text::round2(text::strictNumber(factor) * figure);
    if (product == 0 && figure != 0)
        throw Error(errors::invalidArgument, "That would turn " + text::fromNumber(figure) + " into 0.");
    return product;
}

}

/// A change of the selected trades of one stock. In the questions, "%1" is the user's answer and "%2" the stock.
struct frmBox::Correction {
    enum class Answer { factor, name };
    Answer answer;
    std::string_view question;
    std::string_view warning;
    void (*apply)(trade& position, const std::string& answer);
    std::string_view status;
    std::string_view message = status;
};

Task<void> frmBox::addBonus()
{
    if (!isOnName() || !m_trades.current())
        co_return co_await m_suite.tell(
            "Please use 'View By Name' to select the proper stock, added for bonus, and try again.");
    const trade upTo = currentTrade();
    const std::string answer = co_await ask("Please enter the number of quantities added");
    const std::optional<double> shares = text::number(answer);
    if (!shares)
        co_return co_await m_suite.tell("Please enter valid number and try again");
    if (!co_await Confirm("Are you sure you selected the correct date to apply the bonus?\n\n"
                          "This date and all earlier dates will have this bonus applied.") ||
        !co_await Confirm("Are you sure you want to add bonus quantity " + answer + " on and before " +
                          text::format(text::fromDays(upTo.tradeDate), "yyyy-mm-dd")))
        co_return;
    database().addBonus(upTo.iname, upTo.tradeDate, *shares);
    refreshLists();
    co_await m_suite.tell("Bonus applied successfully. Delete if any additions bonus trade exists in your list");
}

Task<void> frmBox::multiplyPrice()
{
    return correct({.answer = Correction::Answer::factor,
                    .question = "Are you sure you want to multiply the selected trades price with %1?",
                    .warning = "You should only perform this action after a stock bonus/split/demerger.\n"
                               "Are you sure you want to multiply the selected trade prices with %1?",
                    .apply =
                        [](trade& position, const std::string& factor) {
                            position.tradePrice = multiplied(position.tradePrice, factor);
                            position.closePrice = truncatedTarget(position.tradePrice);
                        },
                    .status = "Trade Price Updated successfully"});
}

Task<void> frmBox::multiplyQuantity()
{
    return correct(
        {.answer = Correction::Answer::factor,
         .question = "Are you sure you want to multiply quantity of the selected trades with %1?",
         .warning = "You should only perform this action after a stock bonus/split/demerger.\n"
                    "Are you sure you want to multiply quantity of the selected trades with %1?",
         .apply = [](trade& position,
                     const std::string& factor) { position.quantity = multiplied(position.quantity, factor); },
         .status = "Quantity Updated successfully"});
}

Task<void> frmBox::copyAs()
{
    return correct({.answer = Correction::Answer::name,
                    .question = "Are you sure you want to copy the selected trades from %2 to %1?",
                    .warning = "You should only perform this action after a stock demerger.\n"
                               "Are you sure you want to copy the selected trades as %1?",
                    .apply =
                        [](trade& position, const std::string& name) {
                            position.iname = name;
                            position.iD = 0;
                        },
                    .status = "Copy Done...",
                    .message = "Copy completed. Please remember to adjust the trade price accordingly."});
}

Task<void> frmBox::correct(Correction correction)
{
    const Ids ids = m_trades.selectedIds();
    const std::string stock = m_groups.currentText();
    if (!isOnName() || text::contains(stock, " ") || ids.empty())
        co_return co_await m_suite.tell("Please selected Individual Stock Only and try again");
    co_await m_suite.tell("Please ensure that you back up the boxDB.mdb file before proceeding. If you haven't already "
                          "done so, please do it now.");

    const bool multiplies = correction.answer == Correction::Answer::factor;
    const std::string answer = text::upper(co_await ask(multiplies ? "Multiply With" : "Copy As"));
    if (answer.empty())
        co_return co_await m_suite.tell(multiplies ? "You have to enter Multiply With Value. Please try again"
                                                   : "You have to enter Copy As Name. Please try again");
    if (multiplies && !text::isNumeric(answer))
        co_return co_await m_suite.tell("The 'Multiply With Value' must be a fractional number.");
    if (multiplies && text::strictNumber(answer) <= 0)
        co_return co_await m_suite.tell("The 'Multiply With Value' must be more than 0.");
    for (std::string_view question : {correction.question, correction.warning})
        if (!co_await Confirm(text::replace(text::replace(question, "%2", stock), "%1", answer)))
            co_return;

    Ids changed;
    database().changeTrades(ids, [&](trade& position) {
        if (multiplies && position.status == trade::closed)
            return; // A closed trade keeps the figures of its sale.
        changed.push_back(position.iD);
        correction.apply(position, answer);
    });
    if (changed.empty())
        co_return co_await m_suite.tell("Closed trades stay as they are. Please select open ones and try again");
    refreshLists();
    std::ranges::sort(changed);
    for (Position& position : m_trades.positions())
        if (std::ranges::binary_search(changed, position.iD))
            position.mark = Position::Mark::green;
    lv->refresh();
    StatusText(correction.status);
    co_await m_suite.tell(std::string(correction.message));
}

}
