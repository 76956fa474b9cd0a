/*
 * Drives a guard's watch with a message that it sends to itself: each msg_tick runs Watch, whose
 * answer is the delay until the next tick. A look is stopped first by the blind flag or the detect
 * volume, then by distance and cone, and last by the collision test from the eyes. The result goes
 * both to the player's Stealth and to the GuardMove_G object, whose state in turn decides how far
 * and how wide the guard sees. Registration has to create that object before the watch begins,
 * because CheckSight does nothing without it.
 */
#include "GuardAgent_G.h"
#include "ClassManager_Z.h"
#include "GuardMove_G.h"
#include "Keywords_G.h"
#include "LightVolAnimatedAgent_Z.h"
#include "Message_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"

namespace {
// Seconds until the guard looks again:
// - Watchful: as a rule
// - CantLook: when it can't look for the hero now, but he is near
// - WithoutHero: when there is no hero, or he is the apprentice, whom guards ignore
// - WhileHidden: when the guard itself is hidden
constexpr f32 Watchful = 0.1f, CantLook = 0.2f, WithoutHero = 3, WhileHidden = 5;
} // namespace

// ---- Lifecycle

void GuardAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    AnimatedAgent_Z::RegisterWithGame(newGame);
    const Node_Z* own = GetNode().Get();
    if (!own) return;
    instances.Add(this);
    ReadText(*own);
    gaze = {own->GetWorldTranslation(), own->GetWorldRotation() * VEC3F_FRONT};
    move = Handle_Z<GuardMove_G>(gData.ClassMgr->NewObject("GuardMove_G"));
    if (GuardMove_G* reactions = move.Get()) reactions->SetGuard(*this);
    BeginWatch();
}

struct GuardAgent_G::TextWords {
    using Line = const EditorLine&;
    static constexpr Keyword<Text> All[] = {
        {"SEE_DIST", [](Text& t, Line l) { t.seeDistance = l.Number(1); }, Takes::Number},
        {"DONT_CATCH", [](Text& t, Line) { t.catches = false; }},
        {"KILLS", [](Text& t, Line l) { t.kills = true, t.killTime = l.Has(1) ? l.Number(1) : t.killTime; }},
    };
};

void GuardAgent_G::TellWords(WordList_G& words) {
    words.Add(TextWords::All);
    words.Add(WatcherWords);
    GuardLimits_G::TellWords(words);
}

void GuardAgent_G::ReadText(const Node_Z& own) {
    // Starts again from the defaults, so that a new registration keeps nothing from an earlier
    // reading.
    text = {};
    ReadAllKeywords(own, TextWords::All, text);
    // The node's own text is read last, so a limit that stands in both texts keeps the node's
    // value.
    text.limits.Read(own, GetObjectText(&own));
    text.limits.Read(own, own.GetUserDefine());
}

void GuardAgent_G::BeginWatch() {
    blind = false;
    ActivateBehavior(&GuardAgent_G::CheckSight);
    ActivateBehavior(&GuardAgent_G::CheckBlind);
    // Removes a tick that is still waiting. Otherwise each Reset would add a second chain of
    // ticks, since every handled tick sends the next one.
    ScriptMgr().FlushTimedMessagesTo(this, msg_tick);
    Send(msg_tick, this);
}

void GuardAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    // Emptying the handle also ends the watch: a tick that still arrives finds no reactions and
    // sends no successor.
    if (GuardMove_G* reactions = std::exchange(move, {}).Get()) reactions->Deactivate();
    AnimatedAgent_Z::UnRegisterFromGame(oldGame);
}

void GuardAgent_G::Reset() {
    AnimatedAgent_Z::Reset();
    GuardMove_G* reactions = move.Get();
    if (!reactions) return;
    reactions->Abandon();
    BeginWatch();
}

bool GuardAgent_G::MarkHandles() {
    if (!AnimatedAgent_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(move);
    return true;
}

void GuardAgent_G::CatchRunner() {
    if (GuardMove_G* reactions = move.Get()) reactions->CatchPlayer();
}

s32 GuardAgent_G::GetAnimationPart() const {
    constexpr s32 NbParts = 4;
    const PlayAnim_Z* playing = GetPlayer().Get();
    const Animation_Z* round = playing ? playing->GetLayer(0).animation.Get() : nullptr;
    if (!round) return 0;
    s32 part = 0;
    f32 latest = -1;
    const auto consider = [&](const Message_Z& message, f32 time) {
        // A mark with the id msg_anim_round_part + 2 stands for part 2; ids outside the four parts
        // are ignored. The latest mark wins, whichever bone carries it, and `latest` starts at -1
        // so that a mark at time 0 counts too.
        const s32 marked = s32(message.id) - msg_anim_round_part;
        if (marked >= 0 && marked < NbParts && time > latest) part = marked, latest = time;
    };
    const AnimSpan_Z passed{0, playing->GetLayer(0).time, round->GetDuration()};
    for (const AnimationConcatNode_Z& bone : round->GetNodes().items)
        round->GetNodes().data.CctMessage(passed, bone, consider);
    return part;
}

// ---- Its watch

void GuardAgent_G::CheckBlind() {
    if (Message(msg_anim_blind)) blind = true;
    if (Message(msg_anim_blind_ends)) blind = false;
}

void GuardAgent_G::CheckSight() {
    Node_Z* own = GetNode().Get();
    GuardMove_G* reactions = move.Get();
    if (Message(msg_tick) && own && reactions) SendTimed(msg_tick, this, Watch(*own, *reactions));
}

f32 GuardAgent_G::Watch(Node_Z& own, GuardMove_G& reactions) {
    constexpr f32 Nearby = 3;
    if (own.HasFlag(NodeFlag::Hidden)) {
        reactions.Abandon();
        return WhileHidden;
    }
    SetAnimPeriodByCamera(*this);
    const Player_G* hero = Player_G::GetIndAgent(0);
    PlayerMove_G* player = hero ? hero->GetPlayerMove() : nullptr;
    if (!player || hero->HasFennimar()) return WithoutHero;

    gaze = GetGaze(own).value_or(gaze);
    // While the guard is calm, its reach goes back to the value from its text; Look extends it
    // only after the guard has noticed the hero.
    if (!reactions.IsNoticing()) sightDistance = text.seeDistance;
    const bool looks = !blind && CanSee(&own);
    // Without a look, the empty Sighting is still reported below, so that Stealth learns that this
    // guard no longer sees the hero.
    const Sighting sighting = looks ? Look(own, reactions, *player) : Sighting();
    if (text.catches) player->Stealth.OnSightGuard(sighting.sees, *this);
    player->Stealth.OnDangerGuard(sighting.inCone, *this);

    if (sighting.sees)
        reactions.SeesPlayer();
    else if (!player->Stealth.IsOnSightInterface())
        reactions.End();
    return !looks && (player->GetPos() - own.GetWorldTranslation()).GetNorm2() < Nearby * Nearby ? CantLook : Watchful;
}

GuardAgent_G::Sighting GuardAgent_G::Look(Node_Z& own, const GuardMove_G& reactions, const PlayerMove_G& player) {
    // How far to the side the guard sees, as the cosine of the angle: before and after it has noticed the hero.
    constexpr f32 CalmCone = 0.98f, AlertCone = 0.93f;
    // Added at each look. At ten looks a second, a reach of 2 becomes 5 after one second of
    // noticing.
    constexpr f32 Growth = 0.3f;
    if (reactions.IsCatching()) return {};
    // Skips cone, distance and collision test, and leaves `inCone` false. Watch has still applied
    // the blind flag and the detect volume before this.
    if (text.kills) return {.sees = player.Stealth.UnseenTime <= 0};

    if (reactions.IsNoticing()) sightDistance += Growth;
    const f32 cosine = InSight(player.GetPos(), own.GetWorldTranslation(), gaze.direction, sightDistance);
    // The cosines allow about 11 degrees to each side when calm and 22 when alert. InSight answers
    // 0 for a target behind or too far away, which fails both.
    if (cosine <= (reactions.IsNoticing() ? AlertCone : CalmCone)) return {};
    return {.sees = player.CanBeSeen() && TestEyeCollision(own, gaze.eye, player), .inCone = true};
}
