// Picking a thing up, and putting it down where there is room for it.
#include "CarryRules_G.h"
#include "ParkedCollision.h"
#include "Queries_G.h"
#include "World_Z.h"

namespace {

// Null when the thing has left the level since it was found, or isn't an IT_Carrying.
IT_Carrying* GetCandidate(const PlayerMove_G* c) {
    IT_Carrying* thing = AgentCast<IT_Carrying>(c->CarryCandidate.Get());
    return thing && thing->GetNode().IsValid() ? thing : nullptr;
}

bool HasRoomForLoad(PlayerMove_G* c) {
    constexpr f32 Margin = 0.05f;
    Node_Z* load = ObjectMove_Z::NodeOf(c->GetCarried());
    const World_Z* world = c->GetWorld();
    // Counts as room, so that PST_Func_CarryEnd goes on to BeginCarryMove, which deals with empty
    // hands.
    if (!load || !world) return true;
    // The hero and his load are taken out of the collision for this function, or the tests below
    // would hit them.
    const ParkedCollision_Z parkedSelf(c->Node), parkedLoad(load);

    Sphere_Z room(load->GetWorldTranslation() + c->GetFront() * Margin, GetLoadRadius(c));
    // Lifts the sphere just off the floor, so that the floor doesn't count as an obstacle. With a
    // radius of 0.4, the centre is 0.45 above his feet and the lowest point 0.05.
    room.Centre.y = c->GetPos().y + room.Radius + Margin;
    Sphere_Z body;
    ColLineResult_Z between;
    // Finds a thin wall between his body and the load. The sphere alone would miss it if the load
    // is already on the far side.
    if (c->GetSphere(body, BodySphere) &&
        world->GetCollisionLines(Segment_Z(body.Centre, room.Centre), between, AnySolidQuery))
        return false;
    ColSphereResults contacts;
    return !world->GetCollisionSphere(room, contacts, AnySolidQuery);
}

bool HasGroundBehind(PlayerMove_G* c) {
    // The probe starts 0.1 above his feet, 0.05 behind him, and goes 0.2 down, so ground up to 0.1
    // below his feet still counts.
    constexpr f32 HalfStep = 0.05f, Waist = 0.1f;
    return c->GetCollisionLinesGround(
        Segment_Z::Along(c->Position + VEC3F_UP * Waist - Facing(c) * HalfStep, VEC3F_DOWN, 2 * Waist));
}

// Hits come first, so a hero who is hit in the frame in which his load vanishes still goes to
// IMPACT and not to WAIT.
bool CheckLoadAndHits(PlayerMove_G* c) { return CheckCarrierHit(c) || CheckEnemyCarrierHit(c) || CheckLoadLost(c); }

void Stay(PlayerMove_G* c, f32 dt) {
    PST_TOOLS_ManageEffects(c, dt);
    c->SetTotalSpeed(VEC3F_NULL);
}

} // namespace

bool PST_Func_CarryStart(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    IT_Carrying* thing = GetCandidate(c);
    if (c->StateLeaving) {
        // The hero takes the thing now, unless something has interrupted him: then the next state isn't CARRYPICKUP.
        if (thing && !thing->IsHidden() && c->CurrentState == State::CARRYPICKUP) thing->CarryObject(c);
        // Cleared however the state ends, so that a later pick-up can't get this thing by mistake.
        c->CarryCandidate = {};
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PlaySound(c, Sound::PickUp);
        // The thing is required only here. If it goes during the animation, nothing is taken, and
        // PST_Func_CarryPickUp finds empty hands and goes to WAIT.
        if (!thing) return c->Request(State::WAIT);
        StartTimedAnim(c, CarryAnim(CarryMove::Start, thing->GetOptions()));
        c->SetPositionToFace(thing->GetNode().Get()->GetWorldTranslation());
        c->WantGroupDialog(Name_Z("CATCH_OBJ"));
        c->SetTotalSpeed(VEC3F_NULL);
    }
    // His hands are still empty, so no cover can protect him yet.
    if (CheckHitsWithoutHide(c) || CheckTimeUp(c, State::CARRYPICKUP)) return true;
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

bool PST_Func_CarryPickUp(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered && !BeginCarryMove(c, CarryMove::PickUp)) return c->Request(State::WAIT);
    // With a cover he goes straight into hiding. PST_Func_CarryHide sees that he comes from here
    // and skips the animation of going under.
    if (CheckLoadAndHits(c) || CheckTimeUp(c, PST_DoesUseHide(c) ? State::CARRYHIDE : State::CARRYWAIT)) return true;
    Stay(c, dt);
    return false;
}

bool PST_Func_CarryEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        // CARRYEND and CARRYENDBACK take turns until there is room. The time is reset only for a
        // new attempt, so it adds up over all the steps back.
        if (c->PreviousState != State::CARRYENDBACK) c->CarryBackTime = 0;
        if (!HasRoomForLoad(c)) return c->Request(State::CARRYENDBACK);
        if (!BeginCarryMove(c, CarryMove::End)) return c->Request(State::WAIT);
    }
    if (c->TimeInState >= c->StateDuration) return c->Request(State::CARRYENDDROP);
    if (CheckLoadAndHits(c)) return true;
    Stay(c, dt);
    return false;
}

bool PST_Func_CarryEndDrop(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        if (!BeginCarryMove(c, CarryMove::Drop)) return c->Request(State::WAIT);
        // Comes after BeginCarryMove, which needs the load in his hands to choose the animation.
        DropLoad(c);
    }
    if (CheckTimeUp(c) || CheckHitsWithoutHide(c)) return true;
    Stay(c, dt);
    return false;
}

/// The hero steps back to make room, then CARRYEND tries again. `StateDir` is the direction in which he faces.
bool PST_Func_CarryEndBack(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Patience = 1.5f, BackSpeed = 0.235f; // seconds until he gives up; units a second
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        if (!BeginCarryMove(c, CarryMove::EndBack)) return c->Request(State::WAIT);
        // Tested only at the start of a step, so a step under way is finished. If a step takes 0.6
        // seconds, the tests see about 0, 0.6, 1.2 and 1.8: he takes three steps, then gives up
        // and keeps the load.
        if (c->CarryBackTime > Patience) return c->Request(State::CARRYWAIT);
        c->StateDir = c->GetFront();
    }
    c->CarryBackTime += dt;
    // Tested in each frame before he moves, so that he doesn't back over an edge.
    if (!HasGroundBehind(c)) return c->Request(State::CARRYWAIT);
    if (CheckTimeUp(c, State::CARRYEND) || CheckLoadAndHits(c)) return true;
    PST_TOOLS_ManageEffects(c, dt);
    PST_TOOLS_ForceHSpeed(c, dt, c->StateDir * -BackSpeed, true);
    return false;
}
