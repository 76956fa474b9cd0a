// On a pole: a horizontal bar round which the hero swings. He can jump off or turn round only in one part of the swing.
// In the animation, this part is between the messages msg_anim_blow_begins and msg_anim_blow_ends. In an attack, they
// mark the time in which a blow can hit.
#include "AirSteps_G.h"
#include "Bones_G.h"
#include "LinkMoves_G.h"
#include "RopeSteps_G.h"
#include "Ropes_G.h"
#include "StateTools_G.h"

namespace {

Vec3f Grip(const PlayerMove_G* c) {
    return (c->GetBoneOrgPosInWorld(Bone::LeftHand) + c->GetBoneOrgPosInWorld(Bone::RightHand)) * 0.5f;
}

Vec3f Below(const PlayerMove_G* c, const ColRopeInfo_G& place) {
    return place.position + VEC3F_DOWN * c->GetPlayerPP(Slot::PoleHang);
}

/// Keeps the hero hanging from the pole, and facing across it.
void UpdateRopePos(PlayerMove_G* c, f32 dt) {
    const ColRopeInfo_G place = PlaceOnRope(c);
    c->StatePos = Below(c, place);
    c->LastWallNormal = place.direction;
    const Vec3f across = place.direction ^ VEC3F_UP;
    PST_TOOLS_ResetSpeed(c);
    c->SetMyFuturePos(c->StatePos);
    c->SetMyPositionToFaceNow(c->GetPos() + (c->GetFront() * across < 0 ? -across : across));
    PST_TOOLS_ManageEffects(c, dt);
}

bool PullsBack(const PlayerMove_G* c, const PCommand_Z& command) {
    // The stick counts as pulled back when it is farther out than `Firmly`, and the cosine of its angle to the hero's
    // front is below `Behind`.
    constexpr f32 Firmly = 0.5f, Behind = -0.5f;
    Vec3f wanted = command.WantedMove;
    return wanted.HGetNorm() > Firmly && wanted.CHNormalize() && wanted * Facing(c) < Behind;
}

} // namespace

bool PST_TOOLS_CanGrabPole(PlayerMove_G* c, PCommand_Z& command, f32 window) {
    constexpr f32 Reach = 0.2f, TooSoon = 0.05f, NearlyStill2 = 0.0025f;
    const f32 sincePress = command.Buttons[Button::Context].SincePress;
    if (sincePress >= window || sincePress >= c->TimeInState - TooSoon) return false;
    ObjRopes_G* pole = Ropes().GetNearestRopeFromPos(Grip(c), nullptr, Reach, ROPE_TYPE::Pole, nullptr, false);
    if (!pole) return false;
    const bool behind = c->GetFront() * (pole->node.Get()->GetWorldTranslation() - c->GetPos()) < 0;
    if (behind && c->GetLastEffectiveSpeed().GetNorm2() > NearlyStill2) return false;
    c->SetCurrentRope(pole);
    return true;
}

bool PST_Func_PoleGrab(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        PlaySound(c, Sound::PoleCatch);
        ColRopeInfo_G place;
        if (!c->CurrentRope->GetNearestRopeInfos(Grip(c), place)) return LeaveRope(c, State::WAIT);
        c->RopePos = place.ratio;
        c->RopeHeight = 0;
        c->StatePos = Below(c, place);
        PST_TOOLS_CalcTimeForLinkNoUp(c, c->StatePos);
    }
    PST_TOOLS_UpdateTimeForLinkNoUp(c, c->StatePos);
    if (c->TimeInState > c->LinkTime) {
        PlaySound(c, Sound::Grab);
        return c->Request(State::POLELOOP);
    }
    PST_TOOLS_ResetSpeed(c);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

/// `StateFlag`: the player has asked for a jump, which waits for the right moment.
bool PST_Func_PoleLoop(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        StartTimedAnim(c, Anim::PoleSwing);
        c->StateFlag = false;
    } else if (command.Buttons[Button::Jump].JustPressed) {
        c->StateFlag = true;
    }
    if (PST_TOOLS_CanHitFromAnim(c)) {
        if (c->StateFlag) return c->Request(State::POLEJUMP);
        if (PullsBack(c, command)) return c->Request(State::POLETURN);
    }
    UpdateRopePos(c, dt);
    c->SetWatchTotalSpeed(c->GetFront());
    return false;
}

bool PST_Func_PoleTurn(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->SetMyPositionToFaceNow(c->GetPos() - c->GetFront());
        return false;
    }
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) StartTimedAnim(c, Anim::PoleTurn);
    if (CheckTimeUp(c, State::POLELOOP)) return true;
    UpdateRopePos(c, dt);
    return false;
}

bool PST_Func_PoleJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 ClearOfPole = 0.2f; // seconds until he can catch a pole again
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        StartTimedAnim(c, Anim::PoleJump);
        c->JumpDescending = false;
        c->SetCurrentRope(nullptr);
        PlaySound(c, Sound::PoleJump);
        InitAirborneState(c);
        c->JumpDir = c->GetFront();
        StartTunedJump(c, Slot::PoleJumpHeight);
        c->JumpTopHeight = c->Position.y;
    }
    WatchJumpTop(c);
    WatchDescent(c);
    if (TouchesDown(c)) {
        if (CheckHardLanding(c)) return true;
        SoundLanding(c);
        return c->Request(State::WAIT);
    }
    if (c->TimeInState > ClearOfPole && PST_TOOLS_CanGrabPole(c, command, c->TimeInState))
        return c->Request(State::POLEGRAB);
    PST_TOOLS_UpdateDynamicConstraintJumpSpeed(c, dt, true, true);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}
