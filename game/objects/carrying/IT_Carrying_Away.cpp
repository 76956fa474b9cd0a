// How a thing to carry vanishes or explodes, and comes back where it started.
#include "Bones_G.h"
#include "Creatures_G.h"
#include "Game_Z.h"
#include "IT_Break.h"
#include "IT_Carrying.h"
#include "IT_CarryingMove.h"
#include "IT_Condition.h"
#include "LevelAgent_G.h"
#include "Message_G.h"
#include "PlayerMove_G.h"
#include "ReturnToStart_G.h"
#include "ScriptManager_G.h"
#include "Sound_G.h"
#include "ThingTools_G.h"
#include "Trigo_Z.h"

constexpr f32 TimeAway = 1, RetryWhileCarried = 0.5f, BlinksFor = 2; // seconds
constexpr f32 Clearance = 0.3f; ///< it doesn't come back while the player is this near to its place

// Makes the thing invisible by its opacity and doesn't hide its node, so IsAway tells that it is
// gone, not IsHidden. It stays where it vanished until CheckRespawn moves it.
void IT_Carrying::HideToRespawn(bool withEffect, bool withSound) {
    IT_CarryingMove* moving = GetMover();
    if (!moving) return;
    moving->NoColor();
    // A fuse left burning would explode the thing while it is away.
    moving->PutOut();
    const Vec3f place = moving->GetPos();
    if (withEffect) PlayEffectOn(GetNode().Get(), Name_Z("FX_DISPOBJECT"), &place);
    if (withSound) SetSound(Sound::ThingVanishes);
    SetThingPresent(*GetMover(), false);
    ActivateBehavior(&IT_Carrying::CheckRespawn);
    SendTimed(msg_respawn, this, TimeAway);
}

void IT_Carrying::CheckRespawn() {
    if (!Message(msg_respawn) && !Message(msg_shown) && !Message(msg_landed)) return;
    // On false the behavior stays active, so the msg_respawn that ReturnToStart sends itself leads
    // back here for another try.
    if (!ReturnToStart(*this, Clearance)) return;
    IT_CarryingMove& moving = *GetMover();
    const Vec3f place = moving.GetPos();
    PlayEffectOn(GetNode().Get(), Name_Z("FX_Respawn"), &place);
    SetSound(Sound::ThingReturns);
    moving.PutOut();
    moving.RespawnColor();
    moving.Abort();
    SetBlack(false);
    SetThingPresent(*GetMover(), true);
    // From here on IsAway is false and the mover judges depth and falling again. RespawnColor must
    // have cleared the old depth by then, or a thing that sank would be sent away at once.
    DeactivateBehavior(&IT_Carrying::CheckRespawn);
}

void IT_Carrying::TakeAway() {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    // Set only when there is a node to hide; otherwise GiveBack has nothing to undo and returns
    // false.
    takenAway = true;
    own->Hide(false);
    Conditions().PauseConditionObject(GetNode());
}

bool IT_Carrying::GiveBack() {
    Node_Z* own = GetNode().Get();
    // The exchange makes a second call return false, so the conditions are resumed once for a
    // thing that was taken away.
    if (!std::exchange(takenAway, false) || !own) return false;
    own->UnHide(false);
    Conditions().UnPauseConditionObject(GetNode());
    return true;
}

void IT_Carrying::EnterTeleportZone() {
    const bool cancelled = Message(msg_teleport_cancel);
    if (!cancelled && !Message(msg_teleport_zone) && !Message(msg_teleport_carried)) return;
    // Drops a retry still pending, so that repeated messages don't pile up. For a cancel, this is
    // all there is to do.
    ScriptMgr().FlushTimedMessagesTo(this, msg_teleport_carried);
    if (cancelled) return;
    if (GetCarrier())
        SendTimed(msg_teleport_carried, this, RetryWhileCarried);
    else
        HideToRespawn(true, true);
}

// ---- The fuse

void IT_Carrying::SetBlack(bool black) {
    // Touches the material only when the colour changes, as ManageBlinkTime calls this every frame
    // of the last two seconds.
    if (std::exchange(blinkBlack, black) != black)
        SetMaterialDefColor(black ? VEC3F_NULL : Vec3f(1, 1, 1), MaterialId::Bomb);
}

void IT_Carrying::ManageBlinkTime(f32 dt) {
    if (blinkTime < 0) blinkTime = 0.1f;
    blinkTime -= dt;
    // The angle grows from 1 / 0.03, about 33, at two seconds left to 1 / 0.01 = 100 at none. Its
    // rate rises from about 11 to 100 radians a second, which quickens the blinking.
    if (blinkTime < BlinksFor) SetBlack(O_Sin(1 / (0.01f * blinkTime + 0.01f)) < 0);
}

static bool IsSpared(const CreaturesMove_G& creature) {
    return creature.AsPlayer() && LevelAgent().PlayerInteractionsFreezed();
}

/// Hits its carrier, and every creature within the blast radius. Spares players while they can't act. True when a
/// creature within the radius was hit.
bool IT_Carrying::HitCreatures(const Vec3f& centre) {
    // The carrier is marked at any distance, but this alone doesn't make the result true. The loop
    // can hit him as well.
    if (CreaturesMove_G* carrier = GetCarryingCreature(); carrier && !IsSpared(*carrier))
        carrier->EventFlags |= CreatureEvent::LoadExploded;
    bool hit = false;
    for (const Creatures_G* creature : Creatures_G::instances) {
        CreaturesMove_G* victim = creature->GetMover();
        if (!victim || IsSpared(*victim)) continue;
        const Vec3f towards = centre - victim->GetPos();
        const f32 distance = towards.GetNorm();
        // The edge is outside: with a radius of 2, a creature at exactly 2 is spared, and a radius
        // of 0 hits nobody.
        if (distance >= info.blastRadius) continue;
        victim->EventFlags |= CreatureEvent::Explosion;
        // A unit vector from the victim to the blast; at distance 0 there is no direction, and
        // dividing would fail.
        victim->ImpactVector = distance > 0 ? towards / distance : VEC3F_NULL;
        victim->ImpactDamage = 1;
        hit = true;
    }
    return hit;
}

void IT_Carrying::Explode() {
    constexpr f32 Earshot = 1.5f;
    if (!GetMover()) return;
    ScriptMgr().FlushTimedMessagesTo(this, msg_teleport_carried);
    // HideToRespawn below sends a new msg_respawn; an older one would bring the thing back too
    // early.
    ScriptMgr().FlushTimedMessagesTo(this, msg_respawn);
    PlayEffectOn(GetNode().Get(), Name_Z("FX_BOMBE"));
    SetSound(Sound::Explosion);

    const Vec3f centre = GetMover()->GetPos();
    const bool hit = HitCreatures(centre);
    IT_Break::BreakByBlast(centre, info.blastRadius);
    SetBlack(false);
    // No vanishing sound, since it would be set right after the explosion's.
    HideToRespawn(true, false);

    const Game_Z* played = GetGame().Get();
    PlayerMove_G* player = hit && played ? FirstPlayerOf(*played) : nullptr;
    if (player && (player->GetPos() - centre).GetNorm() < Earshot) player->WantGroupDialog(Name_Z("KILL_NMY"));
}
