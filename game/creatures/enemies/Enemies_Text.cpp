// What an enemy's texts may say: the table `EnemyWords` has a row for most words.
#include "CreaturesMove_G.h"
#include "Enemies_G.h"
#include "EnemyDummyGen.h"
#include "Flags_G.h"
#include "GuardAgent_G.h"
#include "Keywords_G.h"
#include "World_Z.h"
#include <cstdio>

namespace {

using Line = const EditorLine&;
using enum CommandType;

constexpr f32 PatrolRadius = 0.2f, AttackRadius = 0.1f; ///< how near it must come to the point that it steers to
constexpr f32 Everywhere = 1000;

// Defaults for numbers that a line leaves out:
// - FullStick: the speed of an order; 1 is full speed
// - UsualFigureSize: half the size of the circle, line or square that the enemy patrols
// - UsualChaseParam: the `param` of the order CHASEONSPLINE, which doesn't use it
// - UsualChaseSight: the `SeeDist` of an enemy with this order
constexpr f32 FullStick = 1, UsualFigureSize = 2, UsualChaseParam = 0.8f, UsualChaseSight = 1;
constexpr f32 UsualThrowTime = 4, UsualDazedTime = 5; // seconds

f32 NumberOr(Line line, s32 word, f32 usual) { return line.Has(word) ? line.Number(word) : usual; }

template <auto Flag, bool Value = true>
void SetFlag(Enemies_G& enemy, Line) {
    enemy.*Flag = Value;
}

template <auto Value>
void SetNumber(Enemies_G& enemy, Line line) {
    enemy.*Value = line.Number(1);
}

/// Lets the enemy use an attack. The line's number is the greatest distance for this attack. If the line has none, the
/// default in EnemySettings applies.
template <auto Flag, auto Distance>
void AllowAttack(Enemies_G& enemy, Line line) {
    enemy.*Flag = true;
    enemy.*Distance = NumberOr(line, 1, EnemySettings().*Distance);
}

template <auto Flag>
void WatchVolume(Enemies_G& enemy, Line) {
    enemy.*Flag = true;
    enemy.SeeDist = Everywhere;
}

/// Lets the enemy see the hero nearby, instead of in a volume. The distance is in whole units.
void WatchNearby(Enemies_G& enemy, Line line) {
    if (line.Has(1)) enemy.SeeDist = f32(line.Int(1));
    enemy.SeeVol = enemy.SeeVolObject = false;
}

EnemySettings::Flight FlightOf(Line line, const EnemySettings::Flight& usual) {
    return {NumberOr(line, 1, usual.height), NumberOr(line, 2, usual.length), NumberOr(line, 3, usual.speed)};
}

void IgnoreDecor(Enemies_G& enemy, Line) {
    enemy.GetMover()->EventFlags |= CreatureEvent::NoDecor;
    enemy.SetRunningGravity(0);
}

template <CommandType Type>
void Stand(Enemies_G& enemy, Line) {
    enemy.PatrolCommand = {.type = Type, .radius = PatrolRadius};
}

template <CommandType Type>
void WalkFigure(Enemies_G& enemy, Line line) {
    enemy.PatrolCommand = {.type = Type,
                           .speed = NumberOr(line, 2, FullStick),
                           .radius = PatrolRadius,
                           .param = NumberOr(line, 1, UsualFigureSize)};
}

template <CommandType Type>
void KeepWatch(Enemies_G& enemy, Line line) {
    enemy.PatrolCommand = {.type = Type, .param = NumberOr(line, 1, 1)};
    IgnoreDecor(enemy, line);
}

void LieInWait(Enemies_G& enemy, Line line) {
    enemy.PatrolCommand = {.type = Hide};
    enemy.SeeDist = NumberOr(line, 1, enemy.SeeDist);
    enemy.AttackDist = NumberOr(line, 2, enemy.AttackDist);
}

/// Sets the order's type and spline. Leaves its radius alone, which says how far the enemy may stray from the spline.
void PutOnSpline(PCom_Z& order, CommandType type, Line line) {
    order.type = type;
    std::snprintf(order.name, sizeof order.name, "%.31s", line.Word(1));
}

void ChaseAlong(Enemies_G& enemy, Line line) {
    PutOnSpline(enemy.PatrolCommand, ChaseOnSpline, line);
    enemy.PatrolCommand.param = NumberOr(line, 2, UsualChaseParam);
    enemy.SeeDist = NumberOr(line, 3, UsualChaseSight);
}

void ComeInAlong(Enemies_G& enemy, Line line) {
    PutOnSpline(enemy.RespawnCommand, RespawnOnSpline, line);
    enemy.RespawnCommand.speed = NumberOr(line, 2, FullStick);
}

void GoFor(Enemies_G& enemy, Line line, CommandType type, f32 radius) {
    enemy.AttackCommand = {.type = type, .speed = NumberOr(line, 1, FullStick), .radius = radius};
}

void SetHome(Enemies_G& enemy, Line line) {
    CreaturesMove_G& mover = *enemy.GetMover();
    const World_Z* world = mover.GetWorld();
    const Node_Z* dummy = enemy.GetDummyNode();
    mover.MoveRef = world ? world->GetNodeByName(line.Name(1)) : Node_ZHdl();
    if (!mover.MoveRef.IsValid() && dummy) LogLine("Node %s: %s isn't a node", dummy->GetDebugName(), line.Word(1));
}

using E = Enemies_G;
constexpr Keyword<Enemies_G> EnemyWords[] = {
    // Its patrol
    {"DONTMOVE", Stand<DontMove>},
    {"DONOTHING", Stand<DoNothing>},
    {"ROUND", WalkFigure<GoRound>},
    {"LINE", WalkFigure<GoLine>},
    {"SQUARE", WalkFigure<GoSquare>},
    {"CHASEONSPLINE", ChaseAlong, Takes::Spline},
    {"HIDE", LieInWait},
    {"WANDERINGSPLINE", KeepWatch<WanderingSpline>},
    {"THROWINGGUARD", KeepWatch<ThrowingGuard>},
    {"TAPETTE", KeepWatch<Tapette>},
    {"RESPAWNONSPLINE", ComeInAlong, Takes::Spline},
    {"SETMOVEREF", SetHome, Takes::Node},

    // Its order once it has noticed the hero
    {"CHASE", [](E& e, Line l) { GoFor(e, l, Chase, AttackRadius); }},
    {"THIEF", [](E& e, Line l) { GoFor(e, l, Thief, PatrolRadius); }},
    {"STAY_ATTACK", [](E& e, Line) { e.AttackCommand = {.type = StayAttack, .radius = AttackRadius}; }},

    // Perceiving
    {"SEE_DIST", WatchNearby, Takes::WholeNumber},
    {"SEE_VOL", WatchVolume<&E::SeeVol>},
    {"SEE_VOL_OBJECT", WatchVolume<&E::SeeVolObject>},
    {"SEE_FRONT", SetFlag<&E::SeeFront>},
    {"SEE_GUARD", SetFlag<&E::SeeGuard>},
    {"ALARM", SetFlag<&E::Alarm>},

    // Attacking
    {"NEAR_ATTACK", AllowAttack<&E::NearAttack, &E::NearAttackDist>},
    {"BOUNCE_ATTACK", AllowAttack<&E::BounceAttack, &E::BounceAttackDist>},
    {"THIEF_ATTACK", AllowAttack<&E::ThiefAttack, &E::ThiefAttackDist>},
    {"CHARGE_ATTACK", SetFlag<&E::ChargeAttack>},
    {"THROW", [](E& e, Line l) { e.ThrowAttack = true, e.ThrowTime = NumberOr(l, 1, UsualThrowTime); }},
    {"ATTACK_DIST", SetNumber<&E::AttackDist>, Takes::Number},
    {"SLIDE_DIST", SetNumber<&E::SlideDist>, Takes::Number},
    {"WRATH", SetFlag<&E::Wrath>},
    {"NO_WRATH", SetFlag<&E::Wrath, false>},
    {"DANGER_SIDE", [](E& e, Line) { e.GetMover()->EventFlags |= CreatureEvent::DangerSide; }},

    // Being hit
    {"STICK_IMPACT", SetNumber<&E::StickImpact>, Takes::Number},
    {"PUNCH_IMPACT", SetNumber<&E::PunchImpact>, Takes::Number},
    {"BOMB_IMPACT", SetNumber<&E::BombImpact>, Takes::Number},
    {"NO_STICK_IMPACT", [](E& e, Line) { e.StickImpact = -1; }},
    {"NO_PUNCH_IMPACT", [](E& e, Line) { e.PunchImpact = -1; }},
    {"NO_TAPETTE_IMPACT", SetFlag<&E::NoTapetteImpact>},
    {"BALL_IMPACT", [](E& e, Line) { e.SetBallImpact(); }},
    {"STICK_EJECT", [](E& e, Line l) { e.StickEject = true, e.StickEjectParams = FlightOf(l, E::UsualStickFlight); }},
    {"PUNCH_EJECT", [](E& e, Line l) { e.PunchEject = true, e.PunchEjectParams = FlightOf(l, E::UsualPunchFlight); }},
    {"EJECT_FX", [](E& e, Line l) { e.EjectFx = l.Name(1); }, Takes::Name},
    {"DAZED", [](E& e, Line l) { e.DazedTime = NumberOr(l, 1, UsualDazedTime); }},
    {"DAZED_IMPACT", SetFlag<&E::DazedImpact>},

    // Its body
    {"SPEED", SetNumber<&E::Speed>, Takes::Number},
    {"HEIGHT", SetNumber<&E::PersoHeight>, Takes::Number},
    {"RUN_ANIM_SPEED", SetNumber<&E::RunAnimSpeed>, Takes::Number},
    {"WALK_ANIM_SPEED", SetNumber<&E::WalkAnimSpeed>, Takes::Number},
    {"NO_DECOR", IgnoreDecor},
    {"OPEN_SAS", SetFlag<&E::OpenSas>},
};

} // namespace

void Enemies_G::TellWords(WordList_G& words) {
    words = {}; // removes the words of Friends_G, because enemies don't know the orders of friends
    words.Add(DummyGen::Words);
    words.Add(EnemyWords);
    words.Add(EffectWords);
    words.Add(GuardAgent_G::WatcherWords);
    GuardLimits_G::TellWords(words);
}

void Enemies_G::GetCommandsFromUserdefine() {
    CreaturesMove_G* mover = GetMover();
    const Node_Z* body = GetNode().Get();
    if (!mover || !body) return;
    const EnemyDummyGen* dummy = GetDummy();
    if (!dummy) return LogLine("Node %s: Utiliser un générateur d'ennemis", body->GetDebugName());
    mover->MoveRef = dummy->GetNode();
    const Node_Z& place = mover->MoveRef.IsValid() ? *mover->MoveRef.Get() : *body;
    InterPretUserDefine(place, GetObjectText(body));
    InterPretUserDefine(place, body->GetUserDefine());
    CheckDefaultCommand();
}

void Enemies_G::InterPretUserDefine(const Node_Z& place, const UserDefine_Z* text) {
    ReadKeywords(place, text, EnemyWords, *this);
    GuardLimits.Read(place, text);
}
