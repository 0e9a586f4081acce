#include "server/Installation.h"

#include "platform/files/Files.h"
#include "server/SampleServer.h"
#include "server/market/DataFiles.h"

namespace server {

void makeInstallation(const std::string& folder, const SampleServer& server)
{
    const std::string settings = folder + "/fox/", data = folder + "/fire/";
    files::makeFolder(settings);
    files::makeFolder(data);
    files::replace(settings + "run2.txt", "This folder holds an installation of Brackmoor.\r\n");

    const std::int64_t day = text::days(server.now());
    files::replace(data + "yearFile.txt", yearFile(server.market(), day));
    files::replace(data + "monthFile.txt", monthFile(server.market(), day));
    server.writeSettings(settings + "Brackmoor.ini");
}

}
