/*
 * Leads the player through a list of cutscenes, several passes long, by switching between waiting
 * for a signal and playing a step. Update waits until the cutscenes are loaded, then reads the
 * signal; a correct one calls PlayStep, and the end of the cutscene reaches NextStep through
 * RtcShut. The place in the mission is the pair of step and passes, and the mission is over once
 * passes has reached NbPasses. Nodes that are moved on the way are remembered during setup and put
 * back by CleanMission.
 */
#include "Mission_Semaphore.h"
#include "Anim_G.h"
#include "AnimatedAgent_Z.h"
#include "EditorText_G.h"
#include "InGamePlayer_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "States_G.h"

// ---- The text of its volume

static constexpr Words_G SemaphoreWords({
    {"POS_RTC", Takes::Node},
    {"RTC", Takes::Cutscene},
    {"LASTRTC", Takes::Cutscene},
    {"RTC_PERSO", Takes::Name},
    {"ENEMY", Takes::Name},
    {"NB_RATS", Takes::Number},
    {"SEMA_DOG"},
});

void Mission_Semaphore::TellWords(WordList_G& words) { words.Add(SemaphoreWords); }

// Used by both CheckNeeds and SetUpMission, so the check sees the same limits as the game. Steps
// beyond 32 and watchers beyond 5 are dropped.
Mission_Semaphore::Settings Mission_Semaphore::ReadSettings(const UserDefine_Z* text) {
    Settings read;
    for (const EditorLine& line : EditorLines(text)) {
        const auto is = [&](const Word_G& word) { return line.Is(word); };
        const String_Z<32> value(line.Word(1));
        if (is(SemaphoreWords["POS_RTC"])) read.stage = value;
        if (is(SemaphoreWords["RTC"]) && read.steps.GetSize() < MaxSteps) read.steps.Add(value);
        if (is(SemaphoreWords["LASTRTC"])) read.lastCutscene = value;
        if (is(SemaphoreWords["RTC_PERSO"])) read.runner = value;
        if (is(SemaphoreWords["ENEMY"]) && read.watchers.GetSize() < MaxWatchers) read.watchers.Add(value);
        if (is(SemaphoreWords["NB_RATS"])) read.firstStep = line.Int(1);
        if (is(SemaphoreWords["SEMA_DOG"])) read.watchersHide = true;
    }
    // Keeps the first step inside the list: with 5 steps, 9 becomes 4. For an empty list, the
    // inner result is -1 and Max makes it 0.
    read.firstStep = Max(Min(read.firstStep, read.steps.GetSize() - 1), 0);
    return read;
}

void Mission_Semaphore::CheckNeeds(MissionNeeds_G& needs) {
    const Settings read = ReadSettings(needs.GetText());
    needs.That(read.steps.GetSize() > 0, "a cutscene");
    for (const char* cutscene : read.steps) needs.ActiveCutscene(cutscene);
    if (!read.lastCutscene.IsEmpty()) needs.ActiveCutscene(read.lastCutscene);
    needs.Ornaments();
    needs.Camera();
    // Five postures for each of the two arms: ten materials.
    needs.Materials(2 * s32(Posture::Count));
    if (needs.That(!read.stage.IsEmpty(), "the line", "POS_RTC")) needs.Node(read.stage);
    needs.That(read.watchers.GetSize() > 0, "the line", "ENEMY");
    for (const char* name : read.watchers) needs.That(needs.HasFigure(name), "the animated watcher", name);
}

// Remembering null clears the entry, so a later PutBack does nothing instead of moving an old
// node.
void Mission_Semaphore::Moved::Remember(const Node_Z* found) {
    *this = found ? Moved{Node_ZHdl(found->GetHandle()), found->GetWorldTranslation()} : Moved{};
}

void Mission_Semaphore::Moved::PutBack() const {
    if (!node.IsValid()) return;
    node.Get()->SetFromWorldTrans(home);
    node.Get()->Update();
}

// ---- Lifecycle

void Mission_Semaphore::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    Node_Z* own = GetVolumeNode();
    ShowBelow(own);
    if (restart) ReinitParcours();

    // Has to come before the calls below that look for the watchers and load the cutscenes, since
    // both lists come from these settings.
    settings = ReadSettings(own ? own->GetUserDefine() : nullptr);
    if (Volume) fov = Volume->Options.CameraFocal;
    totalTime = GetTimeLimit();
    // Only the first pass starts here. NextStep begins the later ones at step 0, so they include
    // the steps left out.
    step = settings.firstStep;
    passes = currentWatcher = 0;
    cutscenePlaying = watcherBusy = calmSoundPlayed = false;
    reactionTime = CalmTime;

    FindWatchers();
    cameraPos.Remember(GetCameraSons(0).eye);
    cameraTarget.Remember(GetCameraSons(0).target);
    HoldHero(State::SEMAPHORE_INIT);
    FindObjects();
    SetFirstEnemyAtStart();
    RequestCutscenes();
    if (AnimatedAgent_Z* watcher = GetWatcher(); watcher && restart) watcher->SetAnim(Anim::Idle, 0);
}

/// Loads the cutscenes. After a restart, those that are still loaded aren't read again.
void Mission_Semaphore::RequestCutscenes() {
    // Makes Update wait again, and choose a new first signal when the loading is done.
    loaded = false;
    cutscenes = {};
    for (const char* cutscene : settings.steps) cutscenes.Load(cutscene);
    cutscenes.Load(settings.lastCutscene);
}

void Mission_Semaphore::StartMission() {
    MissionTemplate_G::StartMission();
    HoldHero(State::SEMAPHORE_INIT);
    SetFixCamera(0);
    CreateSoundAgentOnPlayer(SoundClass);
}

void Mission_Semaphore::Update(f32 dt, bool interactionsFrozen) {
    PlayerMove_G* hero = HeroMove();
    // Done before the early returns, so the hero stands still during loading too.
    if (hero) hero->SetTotalSpeed(VEC3F_NULL);
    if (MissionDef && !MissionDef->IsOpened()) return;
    // Until the cutscenes are there, the base class isn't updated either. The block below the test
    // runs once for each setup.
    if (!loaded) {
        if (!cutscenes.AreLoaded()) return;
        loaded = true;
        CalcNextSemaPosition();
        if (InGamePlayer_G* hud = HeroHud()) hud->UpdateNeedToBeDrawn();
    }
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (interactionsFrozen || IsOver() || !hero) return;

    // The watcher's calm time runs only while the player could signal, not during a cutscene or
    // while the watcher is busy.
    if (!cutscenePlaying && !watcherBusy) reactionTime -= dt;
    UpdateWatcher();
    hero->SetPositionToFace(faceTarget);
    if (cutscenePlaying) {
        FollowCutscene();
    } else if (!watcherBusy) {
        if (ReadSignal()) PlayStep();
        // With the greatest possible reach, the object follows the waiting runner from any
        // distance.
        if (runner.IsValid()) HandObjectTo(runner.Get()->GetNode().Get(), std::numeric_limits<f32>::max());
    }
    FeedHud();
    TintActors();
}

void Mission_Semaphore::CleanMission() {
    MissionTemplate_G::CleanMission();
    // The carried object may be hidden at this moment, so it is shown again before it goes back to
    // its place.
    if (Node_Z* carried = objects[currentObject].node.Get()) carried->Hide(false);
    objects[currentObject].PutBack();
    cameraPos.PutBack();
    cameraTarget.PutBack();
    RemoveRunner();
    ReleaseHero();
    cutscenes.ShutAll();
}

// ---- The steps

const char* Mission_Semaphore::GetCutscene() const {
    // After the last pass, step stays one past the end of the list. An empty list also ends up
    // here.
    if (step >= settings.steps.GetSize()) return "";
    // With 5 steps, this is step 4 while passes is 2, in the third pass.
    const bool isVeryLast = passes == NbPasses - 1 && step == settings.steps.GetSize() - 1;
    return isVeryLast && !settings.lastCutscene.IsEmpty() ? settings.lastCutscene : settings.steps[step];
}

void Mission_Semaphore::PlayStep() {
    const char* cutscene = GetCutscene();
    // This compares addresses, not letters. It works because GetCutscene hands out the text inside
    // settings itself, so a copy there would break the choice of sound.
    PlaySound(cutscene == settings.lastCutscene.Get() ? LastSound : StepSound);
    Pose(SignalPose);
    // If the cutscene isn't loaded, no RtcShut will come to start the next step. So start it here.
    if (!PreloadedRtcs_G::FindAgent(cutscene)) return NextStep();
    PreloadedRtcs_G::Start(cutscene, settings.stage);
    cutscenePlaying = true;
}

void Mission_Semaphore::RtcStarted(const Name_Z& cutscene) {
    MissionTemplate_G::RtcStarted(cutscene);
    if (!cutscenePlaying) return; // this cutscene doesn't belong to a step
    if (settings.watchersHide) HideWatchers();
    TintActors();
    FeedHud();
    // From here on, a figure in the cutscene plays the runner, and both would be seen if he
    // stayed.
    RemoveRunner();
}

void Mission_Semaphore::RtcShut(const Name_Z& cutscene) {
    MissionTemplate_G::RtcShut(cutscene);
    // The end of a cutscene that belongs to no step must not move the mission on.
    if (cutscenePlaying && !IsOver()) NextStep();
}

void Mission_Semaphore::NextStep() {
    cutscenePlaying = false;
    reactionTime = CalmTime;
    ForceHeroCamera(cameraPos.node, cameraTarget.node, fov);

    // Taken before the indices change, to tell below whether another watcher takes over.
    const AnimatedAgent_Z* lastWatcher = GetWatcher();
    if (++step < settings.steps.GetSize()) {
        // The last watcher stays when there are more steps than watchers: two watchers and five
        // steps give 0, 1, 1, 1, 1. Without watchers, the index stays 0.
        currentWatcher = Min(currentWatcher + 1, Max(watchers.GetSize() - 1, 0));
    } else if (++passes < NbPasses) {
        step = currentWatcher = 0;
        watcherBusy = false;
    }
    AnimatedAgent_Z* watcher = GetWatcher();
    // The test for step 0 covers a new pass with a single watcher: he is the same as before, but
    // still has to return to his idle animation.
    if (watcher && (watcher != lastWatcher || step == 0)) watcher->SetAnim(Anim::Idle, 0);
    // Hidden watchers have to be shown again even when the current one hasn't changed.
    if (settings.watchersHide || watcher != lastWatcher) ShowWatcher();

    // The count of passes may have reached its end just above. Leaving here keeps a won mission
    // from asking for another signal.
    if (IsOver()) {
        HoldHero(State::SEMAPHORE_CORE);
        PlaySound(LastSound);
        return MissionSuccess();
    }
    CalcNextSemaPosition();
    Pose(ReadyPose);
}
