// A human or a dog has caught the hero, who hangs in its grip until he has shaken himself free or died.
// `StateNode` is the catcher. `StateDir` is a direction from the catcher's hand: to the hero's head in SEENBYHUMAN, and
// to the camera in CAUGHTBYHUMAN. CAUGHTBYHUMAN starts with the values that SEENBYHUMAN has left, and then adjusts
// `StateDir`.
#include "CameraMove_G.h"
#include "DVXGameMgr_G.h"
#include "EditorText_G.h"
#include "Exact_Z.h"
#include "Game_Z.h"
#include "GuardAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "StateTools_G.h"

namespace {

GuardAgent_G* CatcherGuard(const PlayerMove_G* c) { return AgentCast<GuardAgent_G>(c->Stealth.CatcherGuard.Get()); }

bool IsCaughtByKiller(const PlayerMove_G* c) {
    const GuardAgent_G* guard = CatcherGuard(c);
    return guard && guard->Kills();
}

bool IsCaughtByDog(const PlayerMove_G* c) { return Says(c->StateNode.Get(), GuardAgent_G::WatcherWords["ISDOG"]); }

/// Tells the catcher that it has caught the hero. False when there is no catcher.
bool AlertCatcher(PlayerMove_G* c) {
    if (GuardAgent_G* guard = CatcherGuard(c)) {
        c->StateNode = guard->GetNode();
        guard->CatchRunner();
        return true;
    }
    const Creatures_G* creature = AgentCast<Creatures_G>(c->Stealth.CatcherCreature.Get());
    c->StateNode = creature ? creature->GetNode() : Node_ZHdl();
    if (CreaturesMove_G* mover = creature ? creature->GetMover() : nullptr)
        mover->ForceCurrentState(State::SURPRISEDBYRUNNERCAUGHT);
    return creature != nullptr;
}

struct Hand {
    Vec3f position;
    Quat rotation;
};

/// The place of the catcher's hand. A catcher without a hand holds the hero where he is.
Hand CatchersHand(const PlayerMove_G* c) {
    constexpr Quat AboutFace(0, 1, 0, 0);
    Hand hand{c->Position, c->GetRot() * AboutFace};
    GuardAgent_G::GetLinkPosAndRot(hand.position, hand.rotation, c->StateNode);
    return hand;
}

void SetAlphas(const PlayerMove_G* c, f32 hero, f32 catcher) {
    for (const auto& [node, alpha] : {std::pair(c->Node, hero), std::pair(c->StateNode.Get(), catcher)})
        if (ObjectDatas_Z* data = node ? node->GetObjectDatas() : nullptr) data->SetDfltColorAlpha(alpha);
}

void LetGo(PlayerMove_G* c) {
    c->GroundFlags = 0;
    c->SetSupportNode({});
}

// ---- The camera

CameraMove_G* MainCamera() {
    const Player_G* first = MainPlayer();
    return first ? CameraMove_G::Of(first->GetGame().Get()) : nullptr;
}

/// Moves the camera to `eye` at once, but keeps it above `floor`. If `fov` is 0, the camera uses its default.
void Film(const PlayerMove_G* c, Vec3f eye, const Vec3f& target, f32 floor, f32 fov) {
    constexpr f32 LowestEye = 0.5f; // above the floor, as a fraction of the hero's height
    CameraMove_G* camera = MainCamera();
    if (!camera) return;
    eye.y = Max(eye.y, floor + LowestEye * c->Agent->GetPersoHeight());
    CAM_COMMUNICATION shot{.Pos = target, .PosSmooth = 0, .TargetSmooth = 0, .ResetChase = true};
    camera->SendCAMCommand(CameraCommand::Smooth, &shot);
    camera->SendCAMCommand(CameraCommand::LookAt, &shot);
    camera->SendCAMCommand(CameraCommand::StickOff, &shot);
    shot.Pos = eye;
    shot.Fov = fov;
    camera->SendCAMCommand(CameraCommand::FixedEye, &shot);
}

void GiveCameraBack() {
    CameraMove_G* camera = MainCamera();
    if (!camera) return;
    const CAM_COMMUNICATION afresh{.ResetChase = true};
    camera->SendCAMCommand(CameraCommand::StickOn, &afresh);
    camera->SendCAMCommand(CameraCommand::BackToGame, &afresh);
}

/// The camera rushes in, then holds. `first` is the first of its six tuning values.
struct Zoom {
    Zoom(const PlayerMove_G* c, Slot first, f32 time) {
        enum { RushTime, HoldTime, DistanceFrom, DistanceTo, FovFrom, FovTo };
        constexpr f32 Easing = 0.25f; // an exponent: the camera covers most of the way in the first moments
        const auto tuned = [&](s32 offset) { return c->GetPlayerPP(Slot(s32(first) + offset)); };
        const f32 part = tuned(RushTime) > 0 ? ExactPow(Clamp(time / tuned(RushTime), 0.0f, 1.0f), Easing) : 1;
        duration = tuned(RushTime) + tuned(HoldTime);
        distance = std::lerp(tuned(DistanceFrom), tuned(DistanceTo), part);
        fov = std::lerp(tuned(FovFrom), tuned(FovTo), part);
    }
    f32 duration, distance, fov;
};

/// Shows the hand as the hero sees it, then the hero as seen from the hand. False when both shots are over.
/// `StateFlag`: the hero has cried out.
bool FilmCatch(PlayerMove_G* c, const Vec3f& hand, const Vec3f& head) {
    constexpr f32 FartherFromKiller = 0.15f;
    const Zoom onHand(c, Slot::HandShotTime1, c->TimeInState);
    const Zoom onHero(c, Slot::HeroShotTime1, c->TimeInState - onHand.duration);
    if (c->TimeInState < onHand.duration) {
        SetAlphas(c, 0, 1);
        const f32 distance = onHand.distance + (IsCaughtByKiller(c) ? FartherFromKiller : 0);
        Film(c, hand + c->StateDir * distance, hand, c->Position.y, onHand.fov);
        return true;
    }
    if (c->TimeInState >= onHand.duration + onHero.duration) return false;
    SetAlphas(c, 1, 0);
    if (!std::exchange(c->StateFlag, true)) PlaySound(c, Sound::Caught);
    Film(c, head - c->StateDir * onHero.distance, head, c->Position.y, onHero.fov);
    return true;
}

// ---- In the grip

void Hang(PlayerMove_G* c, f32 dt) {
    constexpr f32 CameraDistance = 0.5f, HalfTurn = 3.14f;
    const GuardAgent_G* guard = CatcherGuard(c);
    if (const Node_Z* node = guard ? guard->GetNode().Get() : nullptr)
        c->StateDir = node->GetWorldRotation() * VEC3F_FRONT;
    PST_TOOLS_SwitchAnimNoSmooth(c, IsCaughtByDog(c) ? Anim::HeldByDog : Anim::HeldInHand);

    const Hand hand = CatchersHand(c);
    Film(c, hand.position + c->StateDir * CameraDistance, hand.position, hand.position.y, 0);
    c->SetMyFuturePosAndRot(hand.position, hand.rotation * Quat(HalfTurn, VEC3F_UP));
    c->SetTotalSpeed(VEC3F_NULL);
    c->SetWatchTotalSpeed(VEC3F_NULL);
    c->HeldThisFrame = true;
    PST_TOOLS_ManageEffects(c, dt);
}

/// Counts how often the player pushes the stick to the right and to the left in turn. `StateCount` is the number so
/// far; `StateFlag`: the last push was to the right.
void CountShakes(PlayerMove_G* c, const PCommand_Z& command) {
    // A push counts when the stick goes farther than `Shaken` to the side whose turn it is. It doesn't count while the
    // camera stick is pushed to the opposite side, as far as `Countered` or farther.
    constexpr f32 Shaken = 0.8f, Countered = -0.3f;
    const f32 side = c->StateFlag ? -1 : 1;
    if (command.Stick.x * side <= Shaken || command.CameraStick.x * side <= Countered) return;
    ++c->StateCount;
    c->StateFlag = !c->StateFlag;
}

/// Hurts the hero at regular intervals. True when an interval ends. `StateDuration` is the time since the last one
/// ended.
bool Squeeze(PlayerMove_G* c, f32 dt) {
    constexpr f32 Patience[] = {8, 4, 1, 0.66f, 0.33f}; // factors of HeldDamageTime, by difficulty
    constexpr f32 Weight = 20;                          // for NoteSetback, which adds up the player's failures
    const u32 difficulty = u32(Profile().GetDifficulty());
    const f32 period =
        Patience[difficulty < std::size(Patience) ? difficulty : 0] * c->GetPlayerPP(Slot::HeldDamageTime);
    if ((c->StateDuration += dt) < period) return false;
    c->StateDuration = 0;
    if (!IsShielded() && !IsSafeFromEnemies()) {
        Hurt(c, 1);
        PlaySound(c, Sound::Hit);
        RumblePad(c, Rumble::Short);
    }
    c->DeathCause = IsCaughtByDog(c) ? DeathCause::CaughtByDog : DeathCause::CaughtByHuman;
    NoteSetback(Setback::Fight, Weight);
    return true;
}

/// Protects the hero after his release. Guards and enemies that keep watch don't see him for the time Slot::UnseenTime,
/// multiplied by `shareOfTime`. Most hits do nothing until he stands on the ground again.
void Release(PlayerMove_G* c, f32 shareOfTime) {
    c->Stealth.UnseenTime = shareOfTime * c->GetPlayerPP(Slot::UnseenTime);
    c->Stealth.JustReleased = true;
}

} // namespace

bool PST_Func_SeenByHuman(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 HeadHeight = 0.8f; // of the hero's height
    if (c->StateLeaving) {
        LetGo(c);
        if (c->CurrentState != State::CAUGHTBYHUMAN) GiveCameraBack();
        c->SetFireRunTime(0);
        SetAlphas(c, 1, 1);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        ThrowLoad(c);
        PST_TOOLS_SetAnim(c, Anim::Caught);
        if (!AlertCatcher(c)) return c->Request(State::WAIT);
        c->SetSupportNode(c->StateNode);
        c->Stealth.ForgetSeen();
        c->StateFlag = false;
        ScriptMgr().UpdateInterfaceToBeDrawn();
        RumblePad(c, Rumble::Short);
    }
    const Node_Z* catcher = c->StateNode.Get();
    if (!catcher) return c->Request(State::WAIT);
    StandStill(c, dt);

    const Vec3f hand = CatchersHand(c).position;
    const Vec3f head = c->Position + VEC3F_UP * (HeadHeight * c->Agent->GetPersoHeight());
    const Vec3f catchersFront = catcher->GetWorldRotation() * VEC3F_FRONT;
    c->StateDir = head - hand;
    c->StateDir.CNormalize();
    // FilmCatch shows the catch in two camera shots. They are only for a hero who is caught in deep water, with his
    // head in front of the catcher's hand. For any other, the next state begins at once.
    if (catchersFront * c->StateDir < 0 || GroundKindOf(c->GroundFlags) != GroundKind::DeepWater) {
        c->StateDir = catchersFront;
        return c->Request(State::CAUGHTBYHUMAN);
    }
    c->SetMyPositionToFaceNow(catcher->GetWorldTranslation());
    return !FilmCatch(c, hand, head) && c->Request(State::CAUGHTBYHUMAN);
}

bool PST_Func_CaughtByHuman(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        LetGo(c);
        if (!IsCaughtByKiller(c)) Release(c, 1);
        ScriptMgr().UpdateInterfaceToBeDrawn();
        if (c->CurrentState != State::DEATHBLUR) GiveCameraBack();
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        if (!std::exchange(c->StateFlag, false)) PlaySound(c, Sound::Caught); // unless he has already cried out
        c->StateCount = 0;
        c->StateDuration = 0;
        c->SetSupportNode(c->StateNode);
        ScriptMgr().UpdateInterfaceToBeDrawn();
        c->StateDir.CHNormalize();
        c->StateDir += VEC3F_DOWN;
        c->StateDir.CNormalize();
    }
    Hang(c, dt);
    CountShakes(c, command);
    if (f32(c->StateCount) > c->GetPlayerPP(Slot::ShakesToEscape)) {
        if (IsCaughtByDog(c)) return c->Request(State::RELEASEDBYDOG);
        c->WantGroupDialog(Name_Z("AFTER_HUMAN"));
        return c->Request(State::WAIT);
    }
    return Squeeze(c, dt) && IsHeroDead() && c->Request(State::DEATHBLUR);
}

bool PST_Func_ReleasedByDog(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    // How far the hero tumbles when a dog lets him go, in units. The second value is for a dog whose text says KILLS.
    constexpr f32 Tumble = 1.5f, TumbleFromKiller = 3;
    constexpr f32 UnseenShare = 0.3f;
    if (c->StateLeaving) {
        c->WantGroupDialog(Name_Z("AFTER_DOG"));
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        c->SetFireRunTime(0);
        StartTimedAnim(c, Anim::ReleasedByDog);
        c->StateDir = Facing(c);
    }
    const bool killer = IsCaughtByKiller(c);
    PST_TOOLS_ForceHSpeed(c, dt, c->StateDir * RatioOrZero(killer ? TumbleFromKiller : Tumble, c->StateDuration));
    PST_TOOLS_ManageEffects(c, dt);
    Release(c, UnseenShare);
    return (!killer && CheckPlayerHit(c)) || CheckTimeUp(c, State::RUN);
}
