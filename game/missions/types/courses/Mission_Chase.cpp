#include "Mission_Chase.h"
#include "CheckpointVolAgent_G.h"
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "EditorText_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include "LevelAgent_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "RtcScriptAgent_G.h"
#include <utility>

namespace {

constexpr const char* Gates = "DEF_CheckPoint";    // its children are the gates
constexpr f32 GraceAtGate = 0.3f, FadeTime = 0.2f; // seconds

/// The word that names a cutscene in the text of the mission's volume, and in the text of each gate.
constexpr Words_G ChaseWords({{"RTC", Takes::Cutscene}});

/// The cutscene that the node's text names; empty when it names none.
String_Z<64> CutsceneOf(const Node_Z* node) {
    return String_Z<64>(EXT_Getparameter(node, ChaseWords["RTC"]).value_or(EditorLine()).Word(1));
}

void Kill(PlayerMove_G& hero, const Vec3f& direction) {
    constexpr s32 Fatal = 1000;
    hero.ImpactDamage = Fatal;
    hero.ImpactVector = direction;
    hero.EventFlags |= CreatureEvent::CaughtInChase;
}

void PassNearestCheckPoint(Agent_Z& player) {
    const Node_Z* own = player.GetNode().Get();
    CheckpointVolAgent_G* nearest = nullptr;
    f32 least = 0;
    for (CheckpointVolAgent_G* checkpoint : CheckpointVolAgent_G::instances) {
        const Node_Z* node = checkpoint->GetNode().Get();
        if (!own || !node) continue;
        const f32 distance = (node->GetWorldTranslation() - own->GetWorldTranslation()).GetNorm2();
        if (!nearest || distance < least) nearest = checkpoint, least = distance;
    }
    if (nearest) nearest->Entering(Agent_ZHdl(player.GetHandle()));
}

} // namespace

// ---- Before it starts

DynArray_Z<Mission_Chase::Cutscene> Mission_Chase::GetCutscenes() const {
    DynArray_Z<Cutscene> named;
    const auto add = [&](const Node_Z* node) {
        if (const Cutscene name = CutsceneOf(node); !name.IsEmpty()) named.Add(name);
    };
    add(GetVolumeNode());
    for (const Handle_Z<Node_Z>& gate : GetSonsOf(Name_Z(Gates))) add(gate.Get());
    return named;
}

void Mission_Chase::TellWords(WordList_G& words) { words.Add(ChaseWords); }

void Mission_Chase::CheckNeeds(MissionNeeds_G& needs) {
    const auto check = [&](const UserDefine_Z* text) {
        const std::optional<EditorLine> line = FindLine(text, ChaseWords["RTC"]);
        if (line && line->Has(1)) needs.ActiveCutscene(line->Word(1));
    };
    check(needs.GetText());
    for (s32 gate = 0; gate < needs.CountSons(Gates); ++gate) check(needs.GetText(Gates, gate));
}

bool Mission_Chase::MissionCantBeStarted() const {
    if (!MissionTemplate_G::MissionCantBeStarted()) return false;
    // A heist may have left the screen black for this chase. Fade it in now, because the chase doesn't start.
    if (std::exchange(LevelAgent().keepBlackScreen, false)) PushLine("StartFadeFromBlack");
    return true;
}

// ---- Lifecycle

void Mission_Chase::SetUpMission(bool restart) {
    restartPending = fadedIn = fadedInAtCutscene = false;
    EndSection();
    section.Empty();
    Started = false; // otherwise, taking him from a gate back to the start would play the next section
    BlackOut();
    MissionTemplate_G::SetUpMission(restart);
    PreLoadAllChaseRTC();
    ShowBelow(GetVolumeNode());

    LevelAgent().keepBlackScreen = false;
    HeroDied = insideGate = inFirstSection = false;
    graceTime = 0;
    chaser = lastGateLeft = {};
    chaserAtGate.reset();
}

/// Loads the cutscenes, except those that are still loaded after a restart.
void Mission_Chase::PreLoadAllChaseRTC() {
    for (const Cutscene& name : GetCutscenes()) preloaded.Load(name);
    preloading = true;
}

void Mission_Chase::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (Won) return;
    if (preloading) WaitForPreloading();
    if (gData.Cons->NbPushedCommand() == 0 && !std::exchange(fadedIn, true)) FadeIn(FadeTime);
    if (interactionsFrozen) return;
    if (RtcScriptAgent_G::IsPlayingRtc && !std::exchange(fadedInAtCutscene, true)) FadeIn(FadeTime);

    if (!restartPending)
        Pursue(dt);
    else if (!RtcScriptAgent_G::IsPlayingRtc)
        RestartFirstSection();
}

void Mission_Chase::WaitForPreloading() {
    if (!preloaded.AreLoaded()) {
        if (PlayerMove_G* hero = HeroMove()) hero->SetTotalSpeed(VEC3F_NULL);
        return;
    }
    if (RtcScriptAgent_G::IsPlayingRtc) return; // the chase starts after the cutscene that opens the mission
    preloading = false;
    inFirstSection = true;
    // Without a START, his last checkpoint may be behind the chaser, who would catch him there again and again. He may
    // be jumping now, so he comes back where he last stood.
    if (Player_G* hero = Hero(); hero && !Volume->GetStartNode()) {
        const HeroPlace_G& firm = Profile().GetFirmPlace();
        hero->SetLastCheckPointPosAndRot(firm.position, firm.rotation);
    }
    AnnounceObjective();
    StartSection(CutsceneOf(GetVolumeNode()));
}

/// Shows the objective at the side of the screen: in the middle it would hide the chaser, and at the bottom the
/// obstacles. There is no time for a menu. The first time, a text that is still on the screen stays above the
/// objective. This is usually the praise for the heist that the player has just won.
void Mission_Chase::AnnounceObjective() {
    constexpr f32 Time = 4; // seconds for which the objective is shown
    GlobalInGameDatas_G* hud = Hud();
    if (!hud || !Volume || Volume->Options.ObjectiveText <= 0) return;
    const String_Z<128> praise(std::exchange(isAnnounced, true) ? "" : hud->GetAnnouncement());
    String_Z<256> text;
    text.Sprintf("%s%s%s", praise.Get(), praise.IsEmpty() ? "" : "~~", TT(Volume->Options.ObjectiveText));
    hud->Announce(text, Time, true);
}

void Mission_Chase::MissionSuccess() {
    MissionTemplate_G::MissionSuccess();
    EndPursuit();
}

void Mission_Chase::CleanMission() {
    EndPursuit();
    MissionTemplate_G::CleanMission();
}

void Mission_Chase::EndPursuit() {
    restartPending = false;
    EndSection();
    preloaded.ShutAll();
    PutLinksBack();
    if (Volume) Volume->HideLinksOf(MissionVolumeAgent_G::StateVolume::HideByRtc, false);
}

// ---- Sections

void Mission_Chase::StartSection(const Cutscene& cutscene) {
    const bool hasMadeRoom = EndSection(), isOtherPlaying = RtcScriptAgent_G::IsPlayingRtc;
    section = cutscene;
    if (section.IsEmpty() || (isOtherPlaying && !hasMadeRoom)) return;
    // Follow the last section at once: if this one waited for the console, the chaser would vanish meanwhile.
    RtcAgent_Z* next = hasMadeRoom && !isOtherPlaying ? PreloadedRtcs_G::FindAgent(section) : nullptr;
    if (!next) return PreloadedRtcs_G::Start(section);
    PreloadedRtcs_G::Keep(section);
    next->Start(0);
}

bool Mission_Chase::EndSection() {
    RtcAgent_Z* agent = PreloadedRtcs_G::FindAgent(section);
    if (agent) agent->End();
    return agent != nullptr;
}

void Mission_Chase::RestartFirstSection() {
    restartPending = false;
    RtcAgent_Z* agent = inFirstSection ? PreloadedRtcs_G::FindAgent(section) : nullptr;
    if (!agent) return;
    AnnounceObjective(); // a player who was caught may not know the keys yet
    agent->Start(0);
    PreloadedRtcs_G::Keep(section);
}

void Mission_Chase::RtcShut(const Name_Z&) {
    if (restartPending) RestartFirstSection();
}

// ---- The chaser

f32 Mission_Chase::GetCatchUpSpeed(f32 distance, f32 threshold) {
    constexpr f32 GainPerUnit = 0.75f, Fastest = 3;
    return Clamp(1 + GainPerUnit * (distance - threshold), 1.0f, Fastest);
}

void Mission_Chase::Pursue(f32 dt) {
    if (const Node_Z* found = chaser.IsValid() ? nullptr : FindNode(Name_Z("KILL")))
        chaser = Handle_Z<Node_Z>(found->GetHandle());
    if (!insideGate && graceTime > 0) graceTime -= dt;
    const Node_Z* node = chaser.Get();
    PlayerMove_G* hero = HeroMove();
    if (!node || !hero || graceTime > 0) return;

    Vec3f lead = hero->GetPos() - node->GetWorldTranslation();
    const f32 distance = lead.GetNorm();
    lead.CNormalize();
    if ((node->GetWorldRotation() * VEC3F_FRONT) * lead < 0 && !PlaysByItself()) Kill(*hero, -lead);
    if (RtcAgent_Z* agent = PreloadedRtcs_G::FindAgent(section))
        agent->SetSpeed(GetCatchUpSpeed(distance, Hero()->Tuning(Slot::ChaseSpeed)));
}

// ---- Gates

bool Mission_Chase::IsOfOtherMission(const EndMissionVolumeAgent_G& end) const {
    const MissionVolumeAgent_G* owner = MissionVolumeAgent_G::GetVolumeAbove(*end.GetNode().Get());
    return owner && owner->GetMissionDef() != MissionDef;
}

void Mission_Chase::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) {
    if (!Started || Won || IsOfOtherMission(end)) return;
    insideGate = true;
    graceTime = GraceAtGate;
    inFirstSection = false;

    if (end.GetNode() == lastGateLeft) {
        if (PlayerMove_G* hero = HeroMove()) Kill(*hero, hero->GetRot().Conjugate() * VEC3F_FRONT);
    } else if (const Node_Z* node = chaser.Get()) {
        chaserAtGate = Pose{node->GetWorldTranslation(), node->GetWorldRotation()};
    }
    PassNearestCheckPoint(player);

    if (IsGate(end.GetNode().Get())) return;
    BlackOut();
    MissionSuccess();
    // Going on to the next place fades the screen in. If there is none, do it here.
    if (!MovesHeroAtEnd()) PushLine("StartFadeFromBlack");
}

void Mission_Chase::ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    if (!Started || Won || IsOfOtherMission(end)) return;
    insideGate = false;
    graceTime = GraceAtGate;
    lastGateLeft = end.GetNode();
    if (const Cutscene next = CutsceneOf(lastGateLeft.Get()); IsGate(lastGateLeft.Get()) && !next.IsEmpty())
        StartSection(next);
}

// ---- Deaths

void Mission_Chase::PlayerToCheckPoint(Player_G&) {
    EndSection();
    if (Node_Z* node = chaser.Get(); node && chaserAtGate)
        node->SetFromWorldTransRot(chaserAtGate->position, chaserAtGate->rotation);
    lastGateLeft = {};
}

void Mission_Chase::DeathRTCWillStart() {
    HeroDied = true;
    Player_G* hero = Hero();
    if (!hero) return;
    LevelAgent().fadeAfterRtc = false;
    PlayerToCheckPoint(*hero);
}

// ---- Questions

MissionDef_G* Mission_Chase::MissionForAutoCompletion() {
    constexpr f32 LongEnough = 10; // seconds after which the automatic play-through wins the chase
    return RunningTime > LongEnough ? MissionDef : nullptr;
}

SplineInfo_G Mission_Chase::GetCameraSpline() const {
    return Volume ? Volume->GetSpline(Name_Z("CAMERA")) : SplineInfo_G{};
}
