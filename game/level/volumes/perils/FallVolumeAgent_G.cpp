/*
 * Decides what becomes of whoever touches an abyss. Entering sorts visitors into players, charging
 * enemies and balls, and Swallow sets a player's cause of death before he falls or is pushed back.
 * CatchFalling goes by falling speed instead, on entry and again in Staying. Staying also takes
 * over players whom a cutscene held when they came in: it calls Swallow once they are released.
 */
#include "FallVolumeAgent_G.h"
#include "EditorText_G.h"
#include "Enemies_G.h"
#include "IT_BALL.h"
#include "IT_Carrying.h"
#include "IT_CarryingMove.h"
#include "States_G.h"
#include "Visitors_G.h"
#include <string_view>

namespace {

constexpr Words_G FallWords({{"RTC", Takes::Name}, {"PIPE"}});

constexpr struct {
    std::string_view word;
    DeathCause cause;
} Causes[] = {{"DROWN", DeathCause::Drowned},
              {"HUMAN", DeathCause::CaughtByHuman},
              {"DOG", DeathCause::CaughtByDog},
              {"FALL", DeathCause::Fall},
              {"HEALTH", DeathCause::Damage}};

DeathCause CauseOf(const Node_Z* abyss) {
    // With RTC DOG, word 1 is DOG and the cause is CaughtByDog. No RTC line, or a word that isn't
    // in the table, gives LongFall.
    if (const auto line = EXT_Getparameter(abyss, FallWords["RTC"]))
        for (const auto& known : Causes)
            if (known.word == line->Word(1)) return known.cause;
    return DeathCause::LongFall;
}

void PushBack(PlayerMove_G& mover, const Node_Z& abyss) {
    if (mover.Stealth.JustReleased) return;
    mover.EventFlags |= CreatureEvent::HarmfulContact;
    mover.ImpactVector = abyss.GetWorldTranslation() - mover.GetPos(); // a hit throws him the other way
    mover.ImpactVector.CHNormalize();
    mover.ImpactDamage = 1;
}

/// Whether a cutscene has held the player until now.
bool WasHeld(const PlayerMove_G& mover) {
    constexpr f32 Moment = 0.1f;
    // 0.05 seconds after the cutscene state counts as held, 0.2 doesn't, and neither does a
    // negative time.
    const f32 sinceHeld = mover.TimeSinceState(State::WAITRTC);
    return sinceHeld >= 0 && sinceHeld < Moment;
}

/// Makes creatures and things that fall into the abyss come back. Those that live or lie in it may hop or drop a
/// little.
void CatchFalling(const Agent_ZHdl& agent) {
    constexpr f32 Falls = -2; // units a second, reached after a fall of 0.4 units
    CreaturesMove_G* creature = CreatureMoveOf(agent);
    // A vertical speed of -3 marks the creature, while -1.5 passes as a hop.
    if (creature && creature->EffectiveSpeed.y < Falls) creature->InAbyss = true;
    const IT_Carrying* thing = AgentCast<IT_Carrying>(agent.Get());
    IT_CarryingMove* mover = thing ? static_cast<IT_CarryingMove*>(thing->GetObjectMove().Get()) : nullptr;
    if (mover && mover->GetSpeed().y < Falls) mover->FallIntoAbyss();
}

} // namespace

void FallVolumeAgent_G::TellWords(WordList_G& words) { words.Add(FallWords); }

void FallVolumeAgent_G::Entering(const Agent_ZHdl& agent) {
    CreaturesMove_G* creature = CreatureMoveOf(agent);
    if (PlayerMove_G* mover = PlayerMoveOf(agent)) {
        if (mover->CurrentState != State::WAITRTC) Swallow(*PlayerOf(agent), *mover); // otherwise, see Staying
    } else if (const auto* enemy = AgentCast<Enemies_G>(agent.Get()); enemy && enemy->ChargeAttack && creature) {
        creature->InAbyss = true;
        creature->EventFlags |= CreatureEvent::Ejected;
        creature->ForceCurrentState(State::IMPACTENEMIES);
    } else if (IT_BALL* ball = AgentCast<IT_BALL>(agent.Get())) {
        StartAnims();
        ball->Teleport();
    }
    CatchFalling(agent);
}

void FallVolumeAgent_G::Swallow(Player_G& player, PlayerMove_G& mover) {
    const Node_Z* abyss = GetNode().Get();
    if (!abyss) return;
    StartAnims();
    mover.DeathCause = CauseOf(abyss);
    // The apprentice leaves here, after the animations have started and the cause is set, so
    // FallIntoAbyss isn't called for him.
    if (player.HasFennimar()) return PushBack(mover, *abyss);
    mover.FallIntoAbyss(Says(abyss, FallWords["PIPE"]) ? 0 : mover.TotalSpeed.y);
}

void FallVolumeAgent_G::Inside(const Agent_ZHdl& agent) {
    // Enemies that are there from the start skip Entering, so a charging one isn't killed where it
    // was placed. Staying still catches it if it falls.
    if (IsOfKind(agent, AgentKind::Player | AgentKind::Ball)) Entering(agent);
}

void FallVolumeAgent_G::Staying(const Agent_ZHdl& agent) {
    CatchFalling(agent);
    if (CreaturesMove_G* creature = CreatureMoveOf(agent)) creature->EventFlags |= CreatureEvent::Blind;
    PlayerMove_G* mover = PlayerMoveOf(agent);
    if (!mover || mover->IsInState(SP_NOCONTROL)) return;
    // He is stopped only below the height of the volume's node; above it, his speed is left alone.
    if (mover->RunningState == State::WAITRTC) {
        // While a cutscene holds him, he stays in the abyss. When it is over, he falls.
        if (mover->GetPos().y < GetNode().Get()->GetWorldTranslation().y) mover->SetTotalSpeed(VEC3F_NULL);
    } else if (WasHeld(*mover)) {
        Swallow(*PlayerOf(agent), *mover);
    }
}
