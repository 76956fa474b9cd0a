/*
 * Runs the gallery from its setup to its success, and shows its progress on the HUD. SetUpMission
 * resets the counters, goes to the first board, draws a type for each wave and starts the first
 * one. In each frame Update then moves the falling targets, the hero and the sight, feeds the HUD
 * and lets the hero throw. ChooseNextTarget counts finished waves in `wavesDone`; when that
 * reaches NbWaves, IsOver ends this work and the success is reported. NextCamera changes
 * `currentSet`, which the camera, the walk and the aiming share.
 */
#include "Mission_ShootTarget.h"
#include "AnimTools_G.h"
#include "InGamePlayer_G.h"
#include "MaterialAnim_Z.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "Random_Z.h"
#include "States_G.h"
#include <algorithm>

// ---- Lifecycle

void Mission_ShootTarget::CheckNeeds(MissionNeeds_G& needs) {
    needs.Sons("DEF_OBJ_TARGET", NbTypes * PerType);
    needs.Sons("DEF_PERSO_POS", NbSets);
    for (s32 set = 0; set < NbSets; ++set) {
        needs.Camera(set); // the player aims through it
        needs.Links(NameInSet("DEF_TARGETPOS", set), NbPlaces);
    }
    // The count of breakable sons must equal the count of all sons, so a single son of another
    // kind fails the check.
    needs.That(needs.CountSons("DEF_OBJ_TARGET", Name_Z("IT_Break")) == needs.CountSons("DEF_OBJ_TARGET"),
               "a thing to break in place of a node directly below", "DEF_OBJ_TARGET");
    needs.That(needs.IsDeclared(Stone), "the class", Stone);
    needs.Ornaments();
    needs.Materials(FirstTypeMaterial + NbTypes);
    needs.Sons("DEF_OBJ_BACK", NbTypes * PerType);
    for (s32 set = 0; set < NbSets; ++set) {
        needs.Links(NameInSet("DEF_BACK", set), NbPlaces);
        // One point for each row: 9 places in 3 columns make 3 points.
        needs.Links(NameInSet("DEF_FALLPOS", set), NbPlaces / NbColumns);
    }
}

void Mission_ShootTarget::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    HoldHero(State::SHOOTTARGETINIT);
    SetSoundNode("SOUND_NODE");
    CreateSoundAgent(SoundClass);
    totalTime = GetTimeLimit();
    ShowBelow(GetVolumeNode());
    HideNodesLinkedBy("START_HIDE");
    ReadLayout();

    reloadTime = rouletteTime = 0;
    cursorSpeed = VEC2F_NULL;
    wavesDone = currentSet = 0;
    // NextCamera takes a step before it shows anything, so the setup ends on board 1, counted from
    // 0. Further calls give 2, 1, 0 and 1.
    setStep = 1;
    falls = {};
    NextCamera(true);
    DrawWaveTypes();
    ChooseNextTarget(false);
}

void Mission_ShootTarget::StartMission() {
    cursor = Middle;
    MissionTemplate_G::StartMission();
}

void Mission_ShootTarget::Update(f32 dt, bool interactionsFrozen) {
    if (MissionDef && !MissionDef->IsOpened()) return;
    MissionTemplate_G::Update(dt, interactionsFrozen);
    PlayerMove_G* hero = HeroMove();
    // The base class is updated even while interactions are frozen; the gallery's own clocks,
    // sight and throws stand still.
    if (interactionsFrozen || IsOver() || !hero || !hero->UpdateFastPtrs()) return;
    UpdateFallingTarget(dt);
    UpdatePersoPos(dt);
    MoveCursor(dt);
    FeedHud(dt);
    AimAndThrow(*hero, dt);
}

void Mission_ShootTarget::CleanMission() {
    MissionTemplate_G::CleanMission();
    ReleaseHero();
    ClearBoards();
    HideNodesLinkedBy("STOP_UNHIDE");
}

void Mission_ShootTarget::HideNodesLinkedBy(const char* volume) const {
    for (const Node_ZHdl& link : GetLinksOf(Name_Z(volume))) link.Get()->Hide(false);
}

// ---- The waves

void Mission_ShootTarget::DrawWaveTypes() {
    // Gives each wave a different type. The search covers the waves drawn so far and answers
    // `wave` itself if the type is new: after 4 and 7, another 4 is found at the first wave and
    // drawn again. This ends because there are 9 types for 5 waves.
    for (auto wave = waveTypes.begin(); wave != waveTypes.end(); ++wave) {
        do *wave = Alea(0, NbTypes - 1);
        while (std::find(waveTypes.begin(), wave, *wave) != wave);
    }
}

void Mission_ShootTarget::ChooseNextTarget(bool advance) {
    constexpr f32 WaveTimes[NbWaves] = {13, 13, 13, 12, 12};
    places = {};
    if (advance) ++wavesDone;
    // Must come before WaveTimes is read, since after the last wave `wavesDone` is 5 and would lie
    // past the end of the array.
    if (IsOver()) {
        AddTimeToHeist();
        return MissionSuccess();
    }
    FillBoard();
    waveTime = WaveTimes[wavesDone];
}

/// Moves the hero and the camera to the next board. After the last board they go back through the boards in reverse
/// order, and after the first one forwards again.
void Mission_ShootTarget::NextCamera(bool atOnce) {
    constexpr f32 CameraSmooth = 1.05f;
    // Kept because UpdatePersoPos measures the walk from the previous board to the new one.
    previousSet = currentSet;
    if (currentSet + setStep < 0 || currentSet + setStep >= NbSets) setStep = -setStep;
    currentSet += setStep;
    atOnce ? SetFixCamera(currentSet) : SetFixCamera(currentSet, CameraSmooth, CameraSmooth);

    // At first, texts are shown. They would stop a blend in mid-step.
    if (PlayerMove_G* hero = HeroMove(); hero && hero->UpdateFastPtrs())
        atOnce ? PST_TOOLS_SwitchAnimNoSmooth(hero, Anim::Idle) : PST_TOOLS_SetAnim(hero, Anim::Run);
    isWalking = true;
    walkTime = 0;
    // With the largest possible time step the walk is over in this one call, and the hero stands
    // at his new place. `walkTime` and `isWalking` must be set before.
    if (atOnce) UpdatePersoPos(std::numeric_limits<f32>::max());
}

void Mission_ShootTarget::UpdatePersoPos(f32 dt) {
    constexpr f32 WalkSpeed = 0.3f;
    const Node_Z *from = sets[previousSet].firingPlace.Get(), *to = sets[currentSet].firingPlace.Get();
    PlayerMove_G* hero = HeroMove();
    if (!isWalking || !from || !to || !hero) return;
    const Vec3f way = to->GetWorldTranslation() - from->GetWorldTranslation();
    // A way of 1.5 units takes 5 seconds, and after 2 of them the hero has covered 40% of it. The
    // position is worked out from the start each time, so he ends exactly at the new place. If
    // both places are the same, the duration is 0, `isWalking` becomes false and nothing is
    // divided.
    const f32 duration = way.HGetNorm() / WalkSpeed;
    walkTime += dt;
    isWalking = walkTime < duration;
    hero->SetMyFuturePos(from->GetWorldTranslation() + way * (isWalking ? walkTime / duration : 1));
}

// ---- The HUD

Material_ZHdl Mission_ShootTarget::GetListTargetMatByIndex(s32 wave) const {
    return wave >= 0 && wave < NbWaves ? GetMaterial(FirstTypeMaterial + waveTypes[wave]) : Material_ZHdl();
}

void Mission_ShootTarget::FeedHud(f32 dt) {
    constexpr f32 HalfSight = 0.05f, RoulettePeriod = 0.08f;
    InGamePlayer_G* hud = HeroHud();
    if (!hud) return;
    PageShootTarget& page = hud->shootTarget;
    page.sight = GetMaterial(SightMaterial);
    page.sightRect = {cursor.x - HalfSight, cursor.y - HalfSight, cursor.x + HalfSight, cursor.y + HalfSight};

    // While targets are wanted, their type and number are shown. Once none is left, the icon
    // switches every 0.08 seconds between the neutral one and a random type, until the next board
    // is filled.
    if (const s32 left = GetNbWanted(); left > 0) {
        page.wanted = {GetListTargetMatByIndex(wavesDone), u8(left)};
    } else {
        rouletteTime -= dt;
        if (rouletteTime <= 0) {
            const bool wasNeutral = rouletteMaterial == NeutralMaterial;
            rouletteMaterial = wasNeutral ? FirstTypeMaterial + Alea(0, NbTypes - 1) : NeutralMaterial;
            rouletteTime = RoulettePeriod;
        }
        page.wanted = {.icon = GetMaterial(rouletteMaterial)};
    }

    // Counts down for display; nothing here ends the wave when it falls below zero.
    waveTime -= dt;
    page.timeLeft = totalTime - RunningTime;
    page.waveTimeLeft = waveTime;
    page.wavesDone = wavesDone;
    page.wavesNeeded = NbWaves;
}
