#include "main/launcher/Purchase.h"

#include "main/Program.h"
#include "platform/programs/Programs.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Common.h"
#include "shared/stock/Scripts.h"

Task<void> buyInPortfolio(Program& program, std::string name)
{
    const Script& stock = program.scripts.Item(name);
    const std::string command = Common::command({"BUY", stock.iName, text::fromNumber(stock.Price)});
    try {
        co_await program.siblings.execute("TUPKA|DDELink", command, std::chrono::seconds(60));
    } catch (const Error& error) {
        if (error.number() != programs::nobodyAnswered)
            throw;
        throw Error(error.number(), "Your purchases go to the portfolio: open it with Feed - 4. Portfolio");
    }
}
