#include "platform/desktop/Sound.h"

#include <QAudioDevice>
#include <QCoreApplication>
#include <QFileInfo>
#include <QMediaDevices>
#include <QSoundEffect>
#include <QUrl>

#include "platform/desktop/Events.h"
#include "platform/desktop/Strings.h"

namespace desktop {

namespace {
/// The sound of a file, kept with the application once it was played; nothing when it can't be heard.
QSoundEffect* soundOf(const std::string& path)
{
    QFileInfo file(qt(path));
    if (!file.isFile() || QMediaDevices::defaultAudioOutput().isNull())
        return nullptr;
    auto* sound = qApp->findChild<QSoundEffect*>(file.absoluteFilePath());
    if (!sound) {
        sound = new QSoundEffect(qApp);
        sound->setObjectName(file.absoluteFilePath());
        sound->setSource(QUrl::fromLocalFile(file.absoluteFilePath()));
    }
    return sound;
}
}

void playSound(const std::string& path)
{
    if (QSoundEffect* sound = soundOf(path))
        sound->play();
}

Task<void> playSoundToEnd(std::string path)
{
    QSoundEffect* sound = soundOf(path);
    if (!sound)
        co_return;
    events::Answer<bool> over;
    auto ask = [over, sound] {
        if (sound->status() == QSoundEffect::Error || (sound->isLoaded() && !sound->isPlaying()))
            over.give(true);
    };
    auto playing = on(sound, &QSoundEffect::playingChanged, ask);
    auto status = on(sound, &QSoundEffect::statusChanged, [ask, sound] {
        if (sound->status() == QSoundEffect::Error)
            ask();
    });
    sound->play();
    co_await over;
    QObject::disconnect(playing);
    QObject::disconnect(status);
}

}
