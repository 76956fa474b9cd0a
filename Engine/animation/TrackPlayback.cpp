/*
 * Wraps loop times and turns track messages into sound calls, with SoundOf as the gate: its null
 * covers a missing manager, a lost resource and a wrong class, so starting and stopping use the
 * manager without another check.
 */
#include "TrackPlayback.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Random_Z.h"
#include "SoundManager_Z.h"

f32 WrapTime(f32 time, f32 duration) {
    if (duration <= 0) return 0;
    const f32 rest = std::fmod(time, duration);
    // An exact multiple gives the end of the loop, not its start: with a duration of 2, time 5
    // gives 1, but time 4 gives 2.
    return rest > 0 ? rest : duration;
}

BaseObject_ZHdl GetLinkOfClass(const Message_Z& message, const Name_Z& cls) {
    const BaseObject_ZHdl link = message.GetLink();
    return link.IsValid() && gData.ClassMgr->GetClassName(link) == cls ? link : BaseObject_ZHdl();
}

Sound_ZHdl SoundOf(const Message_Z& message) {
    return gData.SoundMgr ? Sound_ZHdl(GetLinkOfClass(message, Name_Z("Sound_Z"))) : Sound_ZHdl();
}

bool IsLeftOutByChance(const Message_Z& message) {
    // The flag is tested first, so other sounds don't use up a random number.
    return (message.extra & PlayFlag::HalfOfTheTime) && Random() > 0.5f;
}

bool StartTrackSound(const RegMessage_Z& message) {
    if (IsLeftOutByChance(message)) return false;
    if (const Sound_ZHdl sound = SoundOf(message); !sound.IsNull()) {
        gData.SoundMgr->PlaySound(sound, message.extra, message.node, message.bone);
        gData.SoundMgr->SetVolumeFactor(message.volume, sound, message.node, message.bone);
    }
    // Also true when there was no sound to play; false is only for chance.
    return true;
}

void StopTrackSound(const RegMessage_Z& message, bool onlyLooping) {
    constexpr f32 LoopFade = 1; // seconds in which a looping sound fades out
    const Sound_ZHdl sound = SoundOf(message);
    if (sound.IsNull()) return;
    if (sound.Get()->HasFlag(SoundFlag::Looping))
        gData.SoundMgr->StopSound(sound, message.node, LoopFade);
    else if (!onlyLooping)
        gData.SoundMgr->StopSound(sound, message.node);
}
