#include "extension/test/Desk.h"

using namespace testing;

using UpgradeTest = ExtensionTest;

TEST_F(UpgradeTest, AFailureNamesItsStepAndCostsNothing)
{
    files::replace(user.suite.config.WeeklyFile(), "rows");
    for (const auto& [fault, error] : {std::pair{server::Fault::status(404), "\nError: Service Error (24)\n"},
                                       {server::Fault::errorPage(), "not signed by Brackmoor (28)\n"}}) {
        server.fail("/downloads/Sabrel.zip", fault);
        server.fail("/190/back.php", fault);
        user.command("UPGRADE2");
        EXPECT_THAT(user.told(), AllOf(StartsWith("Upgrade is not successful."), EndsWith(error)));
        EXPECT_THAT(files::list(user.dataFile("")), ElementsAre("wtessap"));
        server.heal();
    }
}
