/*
 * Runs a matching game: the player sets switches until their positions equal a random set of
 * wanted ones. Set-up reads switches, places and rewards from the links of the volume and only
 * then draws the wanted positions, since the draw needs the number of switches and their common
 * limit. Update reads input, compares, counts a step and starts a short reveal that draws anew.
 * After the last step a short delay leads to success.
 */
#include "Mission_ControlPanel.h"
#include "AnimFrame_Z.h"
#include "AnimTools_G.h"
#include "EditorText_G.h"
#include "IT_Switch.h"
#include "InputPlatForm_Z.h"
#include "Material_Z.h"
#include "MissionNeeds_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "States_G.h"
#include "World_Z.h"

namespace {

constexpr Words_G PanelWords({{"START_AT_DUMMY", Takes::Node}});

using Nodes = MissionTemplate_G::Nodes;

constexpr const char *Switches = "DEFINITION_SWITCH", *Places = "DEFINITION_DUMMYPOS";
// Twelve steps hide 12 markers, and every third step hides one more: 12 + 4 = 16, so MaxMarkers
// covers the whole mission.
constexpr s32 MaxPlaces = 8, MaxRewards = 8, MaxMarkers = 16;
/// Indices of the volume's materials. LightOff is for a switch that must be in its first position, LightOn for one that
/// must be in another.
constexpr s32 LightOff = 2, LightOn = 3;

namespace PanelSound {
enum : s32 { Flicker = 100, Revealed = 102, Step = 108, Reward = 110 };
}

// A hand works the switch 2 * place + side: at place 2, the left hand has switch 4 and the right
// hand switch 5.
struct Hand {
    Action action;
    s32 side; ///< the switch that the hand works: 0 for the left one of the place, 1 for the right one
    /// The hero's animations for moving the switch: out of its first position, and out of any other.
    s32 fromFirst, fromOther;
};
constexpr s32 RightHandBack = 318, LeftHandBack = 320;
constexpr Hand Hands[] = {{Action::MiniGame5, 1, Anim::PanelActRight, RightHandBack},
                          {Action::MiniGame4, 0, Anim::PanelActLeft, LeftHandBack}};

IT_Switch* SwitchAt(const Nodes& nodes, s32 index) {
    return AgentOf<IT_Switch>(MissionTemplate_G::NodeAt(nodes, index));
}

// Nodes beyond `most` are left as they are and take no part in the mission. The handles within the
// limit must lead to live nodes.
Nodes ShowFirst(const Nodes& nodes, s32 most) {
    Nodes shown;
    for (s32 i = 0; i < Min(nodes.GetSize(), most); ++i) {
        nodes[i].Get()->UnHide(true);
        shown.Add(nodes[i]);
    }
    return shown;
}

} // namespace

// ---- Places, switches and lights

Node_Z* Mission_ControlPanel::GetPlace(s32 index) const { return NodeAt(places, index); }

IT_Switch* Mission_ControlPanel::GetSwitch(s32 index) const { return SwitchAt(switches, index); }

// The y part is 0 even between places at different heights. Places 2 apart along x and half a
// second give (4, 0, 0).
Vec3f Mission_ControlPanel::GetStrafSpeed(s32 place, f32 seconds) const {
    const Node_Z *from = GetPlace(CurrentPlace), *to = GetPlace(place);
    if (!from || !to || seconds <= 0) return VEC3F_NULL;
    const Vec3f way = to->GetWorldTranslation() - from->GetWorldTranslation();
    return {way.x / seconds, 0, way.z / seconds};
}

Handle_Z<Material_Z> Mission_ControlPanel::GetLight(s32 index) const {
    return GetMaterial(wanted[index] == 0 ? LightOff : LightOn);
}

void Mission_ControlPanel::TellWords(WordList_G& words) { words.Add(PanelWords); }

void Mission_ControlPanel::CheckNeeds(MissionNeeds_G& needs) {
    // There must be an even number of switches: the hero can't reach an odd last one, but it would have to be set, too.
    const s32 count = Min(needs.CountLinks(Switches), MaxSwitches);
    // Asks for an even number and at least 2: with 0 links it wants 2, with 3 it wants 4, and 4
    // are enough.
    needs.Links(Switches, Max(2, count + count % 2));
    needs.That(needs.CountLinks(Switches, Name_Z("IT_Switch")) >= count, "a switch at a link of", Switches);
    needs.Links(Places, count / 2);
    needs.Ornaments();
    needs.Camera();
    needs.That(needs.HasMaterial(LightOff) && needs.HasMaterial(LightOn), "material 2 or 3");
}

// ---- Starting and ending

void Mission_ControlPanel::SetUpMission(bool restart) {
    constexpr f32 SuccessDelay = 0.5f;
    MissionTemplate_G::SetUpMission(restart);
    stepsDone = 0;
    successDelay = SuccessDelay;
    revealTime = 0;
    ReadSwitches();
    ReadPlaces();
    ReadRewards();
    GenerateNextWantedPos();

    PutHeroToWork();
    if (const Node_Z* place = GetPlace(CurrentPlace); place && HeroMove())
        HeroMove()->SetMyFuturePosAndRot(place->GetWorldTranslation(), place->GetWorldRotation());
}

void Mission_ControlPanel::ReadSwitches() {
    switches = ShowFirst(GetLinksOf(Name_Z(Switches)), MaxSwitches);
    // One range serves all switches, so the switch with the lowest last position sets the limit.
    // Last positions of 1 and 3 give 1.
    highestPos = UINT8_MAX;
    for (s32 i = 0; i < GetNbSwitch(); ++i)
        if (const IT_Switch* lever = GetSwitch(i)) highestPos = Min(highestPos, lever->GetLastPosition());
}

void Mission_ControlPanel::ReadPlaces() {
    places = ShowFirst(GetLinksOf(Name_Z(Places)), MaxPlaces);
    CurrentPlace = 0;
    const std::optional<EditorLine> first = EXT_Getparameter(GetVolumeNode(), PanelWords["START_AT_DUMMY"]);
    for (s32 i = 0; first && i < places.GetSize(); ++i)
        if (GetPlace(i)->GetName() == first->Name(1)) CurrentPlace = i;
}

void Mission_ControlPanel::ReadRewards() {
    rewards.Flush();
    for (const Node_ZHdl& node : ShowFirst(GetLinksOf(Name_Z("DEFINITION_ANIMNODE")), MaxRewards)) {
        const AnimFrame_ZHdl animation = GetWorld()->GetAnimationOnNode(node);
        if (animation.IsValid()) animation.Get()->ResetAnim();
        // Added even if invalid, so that each link keeps its turn among the rewards. CountStep
        // then has nothing to start.
        rewards.Add(animation);
    }
    markers = ShowFirst(GetSonsOf(Name_Z("DEFINITION_BOUTONS")), MaxMarkers);
    rewardsPlayed = markersHidden = 0;
}

void Mission_ControlPanel::PutHeroToWork() {
    HoldHero(State::CONTROLPANEL_WAIT);
    SetFixCamera(0);
}

void Mission_ControlPanel::StartMission() {
    MissionTemplate_G::StartMission();
    PutHeroToWork();
    const auto [eye, target] = GetCameraSons(0);
    const Node_Z* place = GetPlace(CurrentPlace);
    if (PlayerMove_G* hero = HeroMove(); hero && place && eye && target) {
        const Vec3f& stand = place->GetWorldTranslation();
        hero->SetMyFuturePos(stand);
        // The way from the camera's eye to its target is added to his own place, so he faces
        // parallel to the line of sight and not towards the target itself.
        hero->SetMyPositionToFaceNow(stand + target->GetWorldTranslation() - eye->GetWorldTranslation());
    }
    CreateSoundAgentOnPlayer(SoundClass);
}

void Mission_ControlPanel::RegisterPlayer(Player_G&) {
    // Once success is under way, a player who registers isn't put back into the waiting state.
    if (!IsSuccessUnderWay()) PutHeroToWork();
}

void Mission_ControlPanel::CleanMission() {
    MissionTemplate_G::CleanMission();
    ReleaseHero();
}

// ---- Playing

void Mission_ControlPanel::Update(f32 dt, bool interactionsFrozen) {
    constexpr f32 RevealTime = 0.5f;
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (!HeroMove() || interactionsFrozen || IsSuccessUnderWay()) return;
    // Input waits until he is back in the waiting state. After the twelfth step it is closed, so
    // that he can't move a switch while `successDelay` runs down, which it only does as long as
    // the switches match.
    if (HeroMove()->CurrentState == State::CONTROLPANEL_WAIT && stepsDone != StepsNeeded) ReadInput();

    if (!IsRevealing() && CheckAllSwitchWantedPos()) {
        if (stepsDone < StepsNeeded) CountStep();
        // Asked again because CountStep may just have counted the twelfth step. Steps 1 to 11
        // start a reveal; the twelfth starts the delay in the same frame.
        if (stepsDone < StepsNeeded) {
            revealTime = RevealTime;
        } else if ((successDelay -= dt) <= 0) {
            AddTimeToHeist();
            MissionSuccess();
        }
    }
    if (IsRevealing()) Reveal(dt);
}

void Mission_ControlPanel::ReadInput() const {
    constexpr f32 FirmPush = 0.8f;
    PlayerMove_G* hero = HeroMove();
    // The last place is derived from the switches: 6 of them make 3 places, so he can go right
    // from 0 and 1 only.
    if (HeroAction(Action::Left).value > FirmPush && CurrentPlace > 0)
        hero->SetCurrentState(State::CONTROLPANEL_STRAF_LEFT);
    else if (HeroAction(Action::Right).value > FirmPush && CurrentPlace < GetNbSwitch() / 2 - 1)
        hero->SetCurrentState(State::CONTROLPANEL_STRAF_RIGHT);

    for (const Hand& hand : Hands) {
        IT_Switch* lever = GetSwitch(2 * CurrentPlace + hand.side);
        if (!lever || !HeroAction(hand.action).justPressed) continue;
        // Chosen before SwitchAction, because it depends on the position that the switch is about
        // to leave.
        PST_TOOLS_SetAnim(hero, lever->GetPosition() == 0 ? hand.fromFirst : hand.fromOther);
        lever->SwitchAction();
    }
}

void Mission_ControlPanel::GenerateNextWantedPos() {
    for (s32 i = 0; i < GetNbSwitch(); ++i) wanted[i] = Alea(0, highestPos);
}

bool Mission_ControlPanel::CheckAllSwitchWantedPos() const {
    for (s32 i = 0; i < GetNbSwitch(); ++i)
        if (const IT_Switch* lever = GetSwitch(i); lever && lever->GetPosition() != wanted[i]) return false;
    return true;
}

void Mission_ControlPanel::CountStep() {
    // The markers are the children of DEFINITION_BOUTONS. Each step hides one of them. Every third step also starts a
    // reward and hides a second marker, so that a group of four is gone.
    constexpr s32 Group = 4;
    ++stepsDone;
    // The first two steps bring the hidden markers to 1 and 2. The third brings them to 3, and 3 %
    // 4 is the remainder that earns a reward; the extra marker makes it 4, where the next group
    // starts. When no markers are left, a step only makes its sound.
    if (!HideNextMarker() || markersHidden % Group != Group - 1) return PlaySound(PanelSound::Step);
    if (rewardsPlayed < rewards.GetSize())
        if (AnimFrame_Z* reward = rewards[rewardsPlayed++].Get()) reward->DoStart(0, 0, -1);
    PlaySound(PanelSound::Reward);
    HideNextMarker();
}

// A marker whose node is gone still uses up its turn and gives true, so the groups of four stay in
// step.
bool Mission_ControlPanel::HideNextMarker() {
    if (markersHidden == markers.GetSize()) return false;
    if (Node_Z* marker = markers[markersHidden++].Get()) marker->Hide(true);
    return true;
}

// Draws new positions every frame, which makes the lights flicker. The draw in the frame that ends
// the reveal is the one that stands.
void Mission_ControlPanel::Reveal(f32 dt) {
    GenerateNextWantedPos();
    revealTime -= dt;
    if (!IsRevealing())
        PlaySound(PanelSound::Revealed);
    else if (!GetSoundIsPlaying(PanelSound::Flicker))
        PlaySound(PanelSound::Flicker);
}
