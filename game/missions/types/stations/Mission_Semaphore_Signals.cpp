// The watcher, who dozes and looks by turns, and the signals that count while he dozes.
#include "Anim_G.h"
#include "AnimatedAgent_Z.h"
#include "Bones_G.h"
#include "InGamePlayer_G.h"
#include "InputPlatForm_Z.h"
#include "Language_Z.h"
#include "Material_Z.h"
#include "Mission_Semaphore.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "Skel_Z.h"

namespace {

using Posture = Mission_Semaphore::Posture;

// Tells ReadArm which four actions and which hand bone belong to an arm, so that one function can
// read both. The left arm uses the movement actions, the right arm those of the camera.
struct Arm {
    Action left, right, up, down;
    s32 hand;
};
constexpr Arm LeftArm = {Action::Left, Action::Right, Action::Up, Action::Down, Bone::LeftHand};
constexpr Arm RightArm = {Action::CameraLeft, Action::CameraRight, Action::CameraUp, Action::CameraDown,
                          Bone::RightHand};

/// Reads an arm's posture from its stick. If the stick shows no clear posture, answers `before`, or None if the hero
/// has no bone for that hand.
Posture ReadArm(const Arm& arm, Posture before) {
    // The limits leave gaps between the postures, and in a gap the arm keeps `before` instead of
    // flickering. Right 0.6 with up 0.5 is UpRight, but right 0.8 with up 0.35 is nothing clear:
    // too high for level, too low for slanted. Pushing down gives no posture either.
    constexpr f32 Full = 0.7f, Slanted = 0.407f, Slight = 0.3f;
    const auto push = [](Action action) { return MissionTemplate_G::HeroAction(action).value; };
    const f32 left = push(arm.left), right = push(arm.right), up = push(arm.up), down = push(arm.down);
    const bool isLevel = up < Slight && down < Slight;
    if (right > Full && isLevel) return Posture::Right;
    if (right > Slanted && up > Slanted) return Posture::UpRight;
    if (up > Full && right < Slight && left < Slight) return Posture::Up;
    if (left > Slanted && up > Slanted) return Posture::UpLeft;
    if (left > Full && isLevel) return Posture::Left;
    const Skel_Z* skeleton = Skel_Z::Of(MissionTemplate_G::Hero()->GetNode().Get());
    return skeleton && skeleton->GetBoneNode(arm.hand) ? before : Posture::None;
}

Posture AnyPosture() { return Posture(Alea(0, s32(Posture::Count) - 1)); }

} // namespace

// ---- The watcher

AnimatedAgent_Z* Mission_Semaphore::FindWatcher(const MissionTemplate_G& mission, const char* name) {
    const Node_Z* node = mission.FindNode(Name_Z(name));
    return AgentOf<AnimatedAgent_Z>(node ? node : mission.GetNodeInMap(Name_Z(name)));
}

void Mission_Semaphore::FindWatchers() {
    // Emptied first, so that a second call doesn't add the same watchers again. Names that aren't
    // found are skipped and later watchers move up: if the second of three is missing, the third
    // gets index 1.
    watchers.Empty();
    for (const char* name : settings.watchers) {
        const AnimatedAgent_Z* watcher = FindWatcher(*this, name);
        if (!watcher) continue;
        watchers.Add(Handle_Z<AnimatedAgent_Z>(watcher->GetHandle()));
        // Update the watcher's animation in every frame, so that the player sees at once when the watcher looks.
        if (PlayAnim_Z* player = watcher->GetPlayer().Get()) player->SetUpdatePeriod(0);
    }
}

AnimatedAgent_Z* Mission_Semaphore::GetWatcher() const {
    // Only the upper end is checked, so `currentWatcher` must not be negative. An empty list gives
    // null.
    return currentWatcher < watchers.GetSize() ? watchers[currentWatcher].Get() : nullptr;
}

void Mission_Semaphore::ShowWatcher() const {
    // Has to come first, because the current watcher is in the list too and would be hidden again.
    HideWatchers();
    if (Node_Z* node = GetWatcher() ? GetWatcher()->GetNode().Get() : nullptr) node->UnHide(false);
}

void Mission_Semaphore::HideWatchers() const {
    for (const Handle_Z<AnimatedAgent_Z>& watcher : watchers)
        if (Node_Z* node = watcher.IsValid() ? watcher.Get()->GetNode().Get() : nullptr) node->Hide(false);
}

// Any animation but Idle on layer 0 means that the watcher is looking. During that time
// `reactionTime` is filled up again and again, so the calm spell counts from the moment he is back
// in Idle. A watcher without a player is treated as calm.
void Mission_Semaphore::UpdateWatcher() {
    const AnimatedAgent_Z* watcher = GetWatcher();
    const PlayAnim_Z* player = watcher ? watcher->GetPlayer().Get() : nullptr;
    if (player && player->GetLayer(0).animation.Get() != watcher->GetAnimation(Anim::Idle).Get()) {
        watcherBusy = !cutscenePlaying;
        reactionTime = CalmTime;
        calmSoundPlayed = false;
        return;
    }
    // The exchange makes the sound play once for each calm spell; the branch above arms it again.
    if (!std::exchange(calmSoundPlayed, true)) PlaySound(CalmSound);
    // Runs in the first calm frame after a look. The second exchange is reached only then, so a
    // wrong button stays in force until the watcher has looked, and the player then gets a new
    // button.
    if (std::exchange(watcherBusy, false) && std::exchange(wrongButton, false)) ChangeButton();
    // Ends AlertPose and WrongPose once it is calm, while a signal in progress is left alone. The
    // hero must exist here.
    if (const s32 shown = HeroMove()->CurrentAnim; shown != ReadyPose && shown != SignalPose) Pose(ReadyPose);
    if (reactionTime < 0) StartEnnemiAlert();
}

void Mission_Semaphore::StartEnnemiAlert() {
    ChangeButton();
    // Idle is queued behind Alarm. UpdateWatcher sees the end of the look by the return to Idle,
    // so without it the calm would not be noticed.
    if (AnimatedAgent_Z* watcher = GetWatcher()) {
        watcher->SetAnim(Anim::Alarm, 0);
        watcher->AddAnim(Anim::Idle);
    }
    reactionTime = CalmTime; // if the watcher lacks the animation Alarm, his next alert comes after this time
    watcherBusy = true;
    Pose(AlertPose);
}

// ---- The signals

void Mission_Semaphore::CalcNextSemaPosition() {
    wanted.right = AnyPosture();
    wanted.left = AnyPosture();
    ChangeButton();
    wrongButton = false;
    // Forgets the old postures. ReadArm keeps the previous one when the stick is unclear, so the
    // last signal could otherwise count towards the new one.
    leftArm = rightArm = Posture::None;
    PlaySound(CalmSound);
    FeedHud();
}

// Draws until the button differs from the old one, so NbButtons must be at least 2 or the loop
// would never end.
void Mission_Semaphore::ChangeButton() {
    for (const s32 before = wanted.button; wanted.button == before;) wanted.button = Alea(0, NbButtons - 1);
}

// Both arms right, or the right button, makes the signal. After a wrong button the arms still
// count but the button doesn't, until `wrongButton` is cleared.
bool Mission_Semaphore::ReadSignal() {
    leftArm = ReadArm(LeftArm, leftArm);
    rightArm = ReadArm(RightArm, rightArm);
    for (s32 index = 0; index < NbButtons; ++index) {
        if (index == wanted.button || !HeroButton(index).pressed) continue;
        // Sounds at the first mistake and at each new press, but not in every frame while a wrong
        // button is held.
        if (!std::exchange(wrongButton, true) || HeroButton(index).justPressed) PlaySound(WrongSound);
        Pose(WrongPose);
    }
    return (leftArm == wanted.left && rightArm == wanted.right) || (HeroButton(wanted.button).pressed && !wrongButton);
}

void Mission_Semaphore::FeedHud() const {
    InGamePlayer_G* hud = HeroHud();
    if (!hud) return;
    PageSemaphore& page = hud->semaphore;
    const bool asks = !cutscenePlaying && !watcherBusy;
    page.timeLeft = Max(totalTime - RunningTime, 0.0f);
    // The materials start with one icon per posture for the left arm, followed by those for the
    // right: posture 2 is material 2 on the left and Count + 2 on the right. While a cutscene
    // plays or the watcher looks, both are null.
    page.leftArm = asks ? GetMaterial(s32(wanted.left)) : Material_ZHdl();
    page.rightArm = asks ? GetMaterial(s32(Posture::Count) + s32(wanted.right)) : Material_ZHdl();
    page.caption.StrCpy(asks && !wrongButton ? TT(FirstButtonText + wanted.button) : "");
}

void Mission_Semaphore::Pose(s32 pose) {
    if (PlayerMove_G* hero = HeroMove()) hero->StaticWaitAnim = Anim::Idle;
    Act(pose);
}
