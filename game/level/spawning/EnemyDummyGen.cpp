/*
 * Runs a place for enemies, from the reading of its settings to the dropping of its collectables.
 * The generator calls Update, then Generate for a waiting dummy, or UpdateNextGenerationPosAndRot
 * and perhaps Remove for one that is out. Remove counts a beaten enemy, chooses where the next one
 * begins and gives the agent back. The kill count links the two halves: it decides both when the
 * dummy is finished and which collectables are still to be dropped.
 */
#include "EnemyDummyGen.h"
#include "EditorText_G.h"
#include "Enemies_G.h"
#include "EnemyGenerator_G.h"
#include "IT_COLLECT_G.h"
#include "IT_Carrying.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "MissionManager_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "States_G.h"
#include "World_Z.h"

/// Whether an enemy has dropped the collectable and nobody has taken it yet.
static bool IsDropped(const IT_COLLECT_G& collect) {
    const LevelData_G* level = CurrentLevel();
    return level && level->Advancement.HasPosForAgent(collect);
}

// ---- What the level says

EnemyDummyGen::EnemyDummyGen(Node_Z& place, const Name_Z& kind) : DummyGen(place, kind) {
    if (const Node_Z* original = FindKind()) {
        radius = original->GetObject()->GetSphere().Radius;
        // The kind's settings come first, so that the same words at the place replace them. A word
        // that neither has leaves the default.
        ReadSettings(*original);
    } else {
        Refuse("is in no library");
    }
    ReadSettings(place);
    if (const auto line = EXT_Getparameter(&place, Words["NB"])) nbGenerations = line->Int(1);
    HideCollects(place);
}

void EnemyDummyGen::ReadSettings(const Node_Z& from) {
    const auto squared = [](f32 value) { return value * value; };
    if (const auto line = EXT_Getparameter(&from, Words["DISTAPPEAR"])) appearDist2 = squared(line->Number(1));
    if (const auto line = EXT_Getparameter(&from, Words["DISTANCEALWAYSVISIBLE"]))
        alwaysVisibleDist2 = squared(line->Number(1));
    if (const auto line = EXT_Getparameter(&from, Words["RESPAWNTIME"])) respawnTime = line->Number(1);
    // Don't use EXT_Getparameter here: from the text of a kind, it takes only the first value of a line. The range is
    // in the second and third values of SNDRANGE.
    auto range = FindLine(from.GetUserDefine(), Words["SNDRANGE"]);
    if (!range) range = FindLine(GetObjectText(&from), Words["SNDRANGE"]);
    if (range) soundNear = f32(range->Int(2)), soundFar = f32(range->Int(3));
    if (Says(&from, Words["DONTSAVE"])) dontSave = true;
}

/// Hides the collectables of the place, except those that have been dropped and not taken yet. If necessary, raises the
/// number of enemies to the number of collectables.
void EnemyDummyGen::HideCollects(const Node_Z& place) {
    s32 count = 0;
    for (Node_Z* son = place.GetHeadSon(); son; son = son->GetNext()) {
        const IT_COLLECT_G* collect = IT_COLLECT_G::GetCollect(son);
        if (!collect) continue;
        ++count;
        if (!IsDropped(*collect)) son->Hide(true);
    }
    // Each collectable needs an enemy to drop it: NB 2 with three collectables gives three
    // enemies. An endless dummy keeps its 255 unless there are more collectables than that.
    nbGenerations = Max(nbGenerations, count);
}

void EnemyDummyGen::Refuse(const char* why) {
    if (const Node_Z* place = node.Get()) LogLine("Node %s: its kind of enemy %s", place->GetDebugName(), why);
    UnRegister();
    state = DUMMY_STATES::Finished;
}

// ---- Its enemy appears

void EnemyDummyGen::Update(f32 dt) {
    if (respawnCountdown > 0) respawnCountdown -= dt;
    if (state == DUMMY_STATES::Out && !agent.IsValid()) state = DUMMY_STATES::Waiting; // the enemy has left the game
}

CreaturesMove_G* EnemyDummyGen::GetMover() const {
    const Creatures_G* creature = AgentCast<Creatures_G>(agent.Get());
    return creature ? creature->GetMover() : nullptr;
}

void EnemyDummyGen::Generate() {
    CreaturesMove_G* mover = Borrow() ? GetMover() : nullptr;
    // Borrow may have set the state to Out already. Refuse gives the agent back and sets Finished,
    // so the dummy isn't tried again in the next frame.
    if (!mover || !mover->UpdateFastPtrs()) return Refuse("isn't a creature");
    mover->Node->SetSoundDistances(soundNear, soundFar);

    // An agent from the pool may still have the state and commands of its last use, so both are
    // reset before it is placed and shown.
    mover->Agent->Reset();
    mover->ResetCommandStack();
    if (Friends_G* follower = AgentCast<Friends_G>(mover->Agent)) follower->GetCommandsFromUserdefine();
    mover->ReStartCommandStack();

    mover->SetMyPosAndRot(nextPosition, nextRotation);
    mover->Node->UnHide(false);
    Settle(*mover);
}

/// Finds the enemy's volumes, ground and light before it is first drawn.
void EnemyDummyGen::Settle(CreaturesMove_G& mover) const {
    constexpr f32 OneFrame = 1.0f / 60, LongEnough = 60;
    const World_Z* world = mover.GetWorld();
    if (!world) return;
    WorldZone_Z zone(*world);
    mover.DisableCollision(OneFrame);
    mover.UpdateVolume(zone, true);
    mover.UpdateShadow(zone, {}, LongEnough);
    mover.RestoreCollision(zone);
    mover.StoreStartingPos();
}

void EnemyDummyGen::UpdateNextGenerationPosAndRot() {
    const CreaturesMove_G* mover = GetMover();
    if (!mover || !mover->GetNode().IsValid()) return;
    PutNextAt(*mover->GetNode().Get());
    const bool wanders = mover->GetCommandType() == CommandType::WanderingSpline;
    Wander = wanders ? Wandering{mover->CommandNode, mover->WanderIndex, mover->WanderForward} : Wandering();
}

// ---- Its enemy goes

bool EnemyDummyGen::MustDisappearNow() const {
    const CreaturesMove_G* mover = GetMover();
    return mover && mover->MustDisappear;
}

bool EnemyDummyGen::IsLost() const {
    constexpr f32 Patience = 1, Landed = -0.5f; // seconds; units a second
    const CreaturesMove_G* mover = GetMover();
    const Node_Z* place = node.Get();
    if (!mover || !AsEnemy(mover) || !place) return false; // friends, such as birds, go on
    // In an abyss, the enemy is lost once it has stopped falling: a vertical speed of -3 is still
    // a fall, -0.2 is not. Elsewhere, it must be over nothing for more than a second and away from
    // its node, because one exactly at the node would only begin there again.
    return (mover->InAbyss && mover->EffectiveSpeed.y > Landed) ||
           (mover->TimeOverNothing > Patience && mover->GetPos() != place->GetWorldTranslation());
}

bool EnemyDummyGen::DummyTemporarlyForced() const {
    const CreaturesMove_G* mover = GetMover();
    return mover && mover->Dead;
}

bool EnemyDummyGen::CanBeRemoved() const {
    constexpr f32 Patience = 2; // seconds; over nothing, its state may never end
    const CreaturesMove_G* mover = GetMover();
    // This test comes before the one for states, so an enemy over nothing for more than 2 seconds
    // can go even while it is dying.
    if (!mover || mover->TimeOverNothing > Patience) return true;
    for (const State reeling : {State::IMPACTENEMIES, State::IMPACTEJECTENEMIES, State::DEATHENEMIES, State::DAZED})
        if (mover->CurrentState == reeling) return false;
    const CommandType order = mover->GetCommandType();
    if (order != CommandType::WanderingSpline && order != CommandType::ThrowingGuard) return true;
    if (mover->IsInState(SP_STARTLED)) return false;
    const PlayerMove_G* hero = GetHeroMover();
    return !hero ||
           !(hero->Stealth.IsOnDangerCreatures(*mover->Agent) || hero->Stealth.IsOnSightCreatures(*mover->Agent));
}

void EnemyDummyGen::Remove(DUMMY_STATES next) {
    // Out ends first, because CountKill may then set Finished, which must not be overwritten.
    // `next` is applied last and wins over both.
    if (state == DUMMY_STATES::Out) state = DUMMY_STATES::Waiting;
    if (const CreaturesMove_G* mover = GetMover()) {
        // A beaten enemy is counted. An unbeaten one in an abyss or over nothing starts again at
        // the node, and others keep the place that UpdateNextGenerationPosAndRot stored. All this
        // needs the mover, so it happens before UnRegister clears the agent.
        if (mover->MustDisappear)
            CountKill();
        else if (AsEnemy(mover) && (mover->InAbyss || mover->TimeOverNothing > 0))
            PutNextAtPlace();
        if (IT_Carrying* load = IT_Carrying::CarriedBy(*mover)) load->StopCarryObject(false, false);
    }
    UnRegister();
    if (next != DUMMY_STATES::Unchanged) state = next;
}

void EnemyDummyGen::CountKill() {
    // With NB 3, the third kill makes nbKilled 3, and the dummy is finished. An endless dummy
    // doesn't count its kills.
    if (nbGenerations != Endless) ++nbKilled;
    if (AreAllBeaten()) state = DUMMY_STATES::Finished;
    PutNextAtPlace();
    respawnCountdown = respawnTime;
    // The cast can't give null: Remove calls this only after GetMover has found a mover through
    // the same cast, and the agent is still out.
    Missions().EnemyKilled(*AgentCast<Creatures_G>(agent.Get()));
}

void EnemyDummyGen::PutNextAtPlace() {
    if (const Node_Z* place = node.Get()) PutNextAt(*place);
    Wander = {};
}

void EnemyDummyGen::StartAgain() {
    nbKilled = 0;
    const s32 id = EnemyGenerator()->GetDummyId(this);
    if (LevelData_G* level = CurrentLevel(); level && id < LevelAdvancement_G::NbKillCounters)
        level->Advancement.KillCounters[id] = 0;
    if (state != DUMMY_STATES::Finished) return;
    state = DUMMY_STATES::Waiting;
    PutNextAtPlace();
}

void EnemyDummyGen::SetKillCount(s32 count) {
    nbKilled = count;
    if (AreAllBeaten()) Remove(DUMMY_STATES::Finished);
}

// ---- What it drops

bool EnemyDummyGen::Keeps(const IT_COLLECT_G& collect) const {
    s32 index = 0; // the first beaten enemy has dropped the first collectable, and so on
    for (const Node_Z* son = node.Get()->GetHeadSon(); son != collect.GetNode().Get(); son = son->GetNext())
        if (IT_COLLECT_G::GetCollect(son)) ++index;
    // With two kills, collectables 0 and 1 are no longer kept, and 2 is the first that is. Once
    // the dummy is finished, none is kept.
    return state != DUMMY_STATES::Finished && index >= nbKilled && !IsDropped(collect);
}

void EnemyDummyGen::ShowCollects() const {
    for (Node_Z* son = node.IsValid() ? node.Get()->GetHeadSon() : nullptr; son; son = son->GetNext())
        if (const IT_COLLECT_G* collect = IT_COLLECT_G::GetCollect(son);
            collect && !collect->IsCollected() && !Keeps(*collect))
            son->UnHide(true);
}

IT_COLLECT_G* EnemyDummyGen::GetNextAppearingCollect() const {
    for (const Node_Z* son = node.IsValid() ? node.Get()->GetHeadSon() : nullptr; son; son = son->GetNext()) {
        IT_COLLECT_G* collect = IT_COLLECT_G::GetCollect(son);
        // Hidden stands for not dropped yet: HideCollects hides the collectables, and DropCollect
        // shows one at a time.
        if (collect && !collect->IsCollected() && son->HasFlag(NodeFlag::Hidden)) return collect;
    }
    return nullptr;
}

void EnemyDummyGen::DropCollect(const Vec3f& place, const Vec3f& from) {
    constexpr f32 FlightTime = 0.7f;
    IT_COLLECT_G* collect = GetNextAppearingCollect();
    if (!collect) return;
    Node_Z& dropped = *collect->GetNode().Get();
    if (!GetMover() || !GetMover()->InAbyss) collect->ChangePos(place);
    dropped.UnHide(true);
    // Once the position is stored, IsDropped is true, so HideCollects leaves the collectable
    // visible when the dummy is made anew.
    if (LevelData_G* level = CurrentLevel()) level->Advancement.StorePosAgent(*collect);
    IT_COLLECT_G::WaitBeforeToTake(&dropped, FlightTime, from);
}
