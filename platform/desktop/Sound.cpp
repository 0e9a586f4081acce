#include "platform/desktop/Sound.h"

#include <QAudioDevice>
#include <QCoreApplication>
#include <QFileInfo>
#include <QMediaDevices>
#include <QSoundEffect>
#include <QUrl>

#include "platform/desktop/Strings.h"

namespace desktop {

void playSound(const std::string& path)
{
    QFileInfo file(qt(path));
    if (!file.isFile() || QMediaDevices::defaultAudioOutput().isNull())
        return;
    // A sound lives with the application once it was played: the next time it starts at once.
    auto* sound = qApp->findChild<QSoundEffect*>(file.absoluteFilePath());
    if (!sound) {
        sound = new QSoundEffect(qApp);
        sound->setObjectName(file.absoluteFilePath());
        sound->setSource(QUrl::fromLocalFile(file.absoluteFilePath()));
    }
    sound->play();
}

}
