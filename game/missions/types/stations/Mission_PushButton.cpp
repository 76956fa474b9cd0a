/*
 * Runs the three presses as a state machine that Update steps once a frame: Ready, Rising,
 * Falling, Pushed, then Ready again. The second press fixes the power and the third the precision;
 * Push combines them into a score, which Judge turns into a gain for the progress. The progress
 * decides where the rope stands, what the dial shows and when the mission is won. A miss while the
 * cursor rises or falls costs a little progress and leads straight back to Ready.
 */
#include "Mission_PushButton.h"
#include "AnimTools_G.h"
#include "EditorText_G.h"
#include "Exact_Z.h"
#include "InGamePlayer_G.h"
#include "InputPlatForm_Z.h"
#include "MissionNeeds_G.h"
#include "MissionVolumeAgent_G.h"
#include "Parameters_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "VibrationManager_C.h"

namespace {

constexpr Words_G ButtonWords({{"DEF_ROPE", Takes::Node}});

/// Indices of the disc's parameters.
namespace Tuning {
enum : s32 {
    StartSpeed = 100,
    Acceleration = 101,
    FallFactor = 102, ///< the second press multiplies the cursor's speed by this
    PowerExponent = 103,
    PrecisionExponent = 104,
    // Grade 2, for example, has its gain in parameter 109 and its threshold in 110. The five
    // grades take up 105 to 114, so a new parameter must not use these indices.
    Grades = 105, ///< the first of two parameters for each grade: its gain, and the score that a push must exceed
};
}
namespace HeroAnim {
enum : s32 { Ready = 323, FeeblePush = 324, GreatPush = 325, Miss = 326, FairPush = 327, GoodPush = 328 };
}
namespace RopeAnim {
enum : s32 { Pull = 323, SlideBack = 324 }; // each animation moves the rope all the way
}
namespace DialSound {
enum : s32 { Start = 102, Rising = 106, Falling = 107, Turn = 108, Miss = 109, Push = 110 };
}

// What the hero plays and how fast the rope moves after a push of this grade.
struct Grade {
    s32 anim;
    f32 ropeSpeed;
};
/// The best first.
constexpr Grade Grades[] = {{HeroAnim::GreatPush, 2},
                            {HeroAnim::GreatPush, 2},
                            {HeroAnim::GoodPush, 1.45f},
                            {HeroAnim::FairPush, 1.3f},
                            {HeroAnim::FeeblePush, 1}};
// Eight is the size of Materials: the gauge's top, six segments and the meter. SetUpMission reads
// them by index, so the two must change together.
constexpr s32 NbGrades = s32(std::size(Grades)), NbMaterials = 8;

f32 GainOf(s32 grade) { return GetParameter(Tuning::Grades + 2 * grade); }
f32 ThresholdOf(s32 grade) { return GetParameter(Tuning::Grades + 2 * grade + 1); }

/// Shows on the dial how good the push was, and answers its gain. If the push reaches no grade, or a grade that has no
/// gain of its own, it gets the gain of the lowest grade.
f32 Judge(f32 score, PagePushButton& dial) {
    // The first threshold below the score decides, so the thresholds have to fall from grade 0 to
    // grade 4. A score equal to a threshold doesn't reach that grade.
    for (s32 grade = 0; grade < NbGrades; ++grade) {
        if (!(ThresholdOf(grade) < score)) continue;
        // The verdict is set before the gain is looked at, so a grade without a gain of its own
        // still shows its own text.
        dial.SetTextState(PagePushButton::FirstVerdict + grade);
        if (GainOf(grade) != 0) return GainOf(grade);
        break;
    }
    return GainOf(NbGrades - 1);
}

// Finds the way back from a gain to its grade, by stopping at the first grade whose gain isn't
// greater. With gains of 0.3, 0.2 and 0.1, a gain of 0.2 passes grade 0 and stops at grade 1. This
// relies on gains that fall from the best grade to the lowest.
const Grade& GradeForGain(f32 gain) {
    s32 grade = 0;
    while (grade < NbGrades - 1 && GainOf(grade) > gain) ++grade;
    return Grades[grade];
}

} // namespace

// ---- Starting

void Mission_PushButton::TellWords(WordList_G& words) { words.Add(ButtonWords); }

void Mission_PushButton::CheckNeeds(MissionNeeds_G& needs) {
    // One of the two is enough, because the acceleration also gets a cursor going that starts at
    // speed 0. With neither, it would stay at 0 and no push could be made.
    needs.That(needs.GetParameter(Tuning::StartSpeed) > 0 || needs.GetParameter(Tuning::Acceleration) > 0,
               "a speed for its cursor");
    needs.Ornaments();
    needs.Camera();
    needs.Materials(NbMaterials);
    // The rope is optional: a text without the line DEF_ROPE passes.
    for (const EditorLine& line : EditorLines(needs.GetText()))
        if (line.Is(ButtonWords["DEF_ROPE"]))
            needs.That(needs.CountSons(line.Word(1)) >= 0, "the node that DEF_ROPE names");
}

void Mission_PushButton::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    if (const Player_G* hero = Hero()) VibrationMgr().StopVibration(hero->GetPlayerPad());
    state = BUTTON_STATE::Ready;
    timeInState = readyWait = cursor = progress = 0;
    cursorSpeed = GetParameter(Tuning::StartSpeed);
    // A negative stop time tells StopRopeWhenThere that there is no movement to end.
    power = ropeStopTime = -1;
    zoneAlpha = DimZone;

    // The order of these reads is the order of the materials in the volume: 0 is the top, 1 to 6
    // are the segments, 7 is the meter.
    s32 index = 0;
    materials.gaugeTop = GetMaterial(index++);
    for (Handle_Z<Material_Z>& segment : materials.gaugeSegments) segment = GetMaterial(index++);
    materials.meter = GetMaterial(index++);

    // Find the rope, and stop it at the start of its animation Pull.
    Node_Z* node = nullptr;
    // If the text has several such lines, the last one counts.
    for (const EditorLine& line : EditorLines(GetVolumeNode()->GetUserDefine()))
        if (line.Is(ButtonWords["DEF_ROPE"])) node = FindNode(line.Name(1));
    rope = node ? Node_ZHdl(node->GetHandle()) : Node_ZHdl();
    if (node) node->UnHide(false);
    if (AnimatedAgent_Z* agent = GetRope()) {
        agent->SetAnimNoSmooth(RopeAnim::Pull);
        agent->GetPlayer().Get()->SetSpeed(0);
    }
}

void Mission_PushButton::StartMission() {
    MissionTemplate_G::StartMission();
    CreateSoundAgentOnPlayer(SoundClass);
}

// ---- The dial

void Mission_PushButton::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    InGamePlayer_G* hud = HeroHud();
    // A press that falls into a frame skipped here isn't kept for later.
    if (interactionsFrozen || IsSuccessUnderWay() || !hud) return;
    PagePushButton& dial = hud->pushButton;
    StopRopeWhenThere();
    dial.Progress = progress;
    // Asked in each frame, because the gauge on the screen may reach the full value some time
    // after the push that filled it.
    CheckSuccess();

    constexpr f32 PushLasts = 1;
    const bool pressed = HeroButton(0).justPressed;
    timeInState += dt;
    switch (state) {
    case BUTTON_STATE::Ready: return Wait(dt, pressed, dial);
    case BUTTON_STATE::Rising: return Rise(dt, pressed, dial);
    case BUTTON_STATE::Falling: return Fall(dt, pressed, dial);
    case BUTTON_STATE::Pushed:
        // Only the mission's own cursor goes back to 0. The dial's cursor isn't touched until
        // Wait, so it goes on showing where the push landed.
        cursor = 0;
        if (timeInState <= PushLasts) return;
        // Clears the delay that an earlier miss may have left. After a good push, the next press
        // counts at once.
        readyWait = 0;
        return ChangeState(BUTTON_STATE::Ready);
    }
}

void Mission_PushButton::Perform(s32 anim) {
    Act(anim);
    if (PlayerMove_G* hero = HeroMove()) PST_TOOLS_SetAnimSpeed(hero, 1);
}

// Only Rising brings its animation with it. Push and Miss choose theirs themselves, because it
// depends on the result.
void Mission_PushButton::ChangeState(BUTTON_STATE newState) {
    if (newState == BUTTON_STATE::Rising) Perform(HeroAnim::Ready);
    state = newState;
    timeInState = 0;
}

// The zone takes about 0.27 seconds from dim to bright: (1 - 0.2) / 3.
static constexpr f32 ZoneFadeRate = 3; // per second

void Mission_PushButton::Wait(f32 dt, bool pressed, PagePushButton& dial) {
    zoneAlpha = Max(zoneAlpha - ZoneFadeRate * dt, DimZone);
    dial.SetColorZoneValid({1, 1, 1, zoneAlpha});
    cursor = dial.Cursor = dial.PowerMark = 0;
    // Rise and Fall work on the same speed and leave it changed, so each round has to start from
    // the parameter again.
    cursorSpeed = GetParameter(Tuning::StartSpeed);
    if (timeInState < readyWait || !pressed) return;
    ChangeState(BUTTON_STATE::Rising);
    PlaySound(DialSound::Start);
    PlaySound(DialSound::Rising);
}

void Mission_PushButton::Rise(f32 dt, bool pressed, PagePushButton& dial) {
    constexpr f32 LeastPower = 0.2f;
    // A press at 0.2 or lower is ignored, and the cursor goes on rising. This also keeps the
    // stored power above 0.2.
    if (pressed && cursor > LeastPower) {
        power = dial.PowerMark = cursor;
        // The factor applies to the speed reached so far, acceleration included. With a positive
        // acceleration, a later press thus gives more power but also a faster way back.
        cursorSpeed *= GetParameter(Tuning::FallFactor);
        ChangeState(BUTTON_STATE::Falling);
        StopSound(DialSound::Rising);
        PlaySound(DialSound::Turn);
        PlaySound(DialSound::Falling);
        return;
    }
    cursorSpeed += GetParameter(Tuning::Acceleration) * dt;
    cursor += cursorSpeed * dt;
    if (cursor > 1) return Miss(dial);
    dial.Cursor = cursor;
}

void Mission_PushButton::Fall(f32 dt, bool pressed, PagePushButton& dial) {
    zoneAlpha = Min(zoneAlpha + ZoneFadeRate * dt, 1.0f);
    dial.SetColorZoneValid({1, 1, 1, zoneAlpha});
    cursor -= cursorSpeed * dt;
    // The cursor has left the dial without a third press.
    if (cursor < 0) return Miss(dial);
    dial.Cursor = cursor;
    if (!pressed) return;
    // Precision is 1 at the zone's centre and falls evenly to 0 at its edges, about 0.084 and
    // 0.330. A cursor at 0.268 is half the half-width away and gets about 0.5. Outside the zone
    // the value is negative, which counts as a miss.
    const f32 precision = 1 - Abs(cursor - ZoneCentre) / ZoneHalfWidth;
    precision > 0 ? Push(precision, dial) : Miss(dial);
}

void Mission_PushButton::Push(f32 precision, PagePushButton& dial) {
    StopSound(DialSound::Falling);
    PlaySound(DialSound::Push);
    ChangeState(BUTTON_STATE::Pushed);
    // Because the two are multiplied, a strong push can't make up for a poor catch. With exponents
    // of 1 and 2, a power of 0.8 and a precision of 0.5 give 0.8 * 0.25 = 0.2.
    const f32 score = ExactPow(power, GetParameter(Tuning::PowerExponent)) *
                      ExactPow(precision, GetParameter(Tuning::PrecisionExponent));
    // The old progress is kept because the rope's movement starts from it, after progress itself
    // has changed.
    const f32 gain = Judge(score, dial), before = GetReussitePercent();
    dial.SetColorjauge(COLOR_WHITE);
    progress = Min(before + gain, 1.0f);
    CheckSuccess();

    const Grade& grade = GradeForGain(gain);
    Perform(grade.anim);
    MoveRope(RopeAnim::Pull, before, progress, grade.ropeSpeed);
}

void Mission_PushButton::Miss(PagePushButton& dial) {
    constexpr f32 Keeps = 0.95f, Recovery = 0.5f;
    // Needs the progress from before the loss, so it comes before the next line. At 0.6, the rope
    // slides from 0.6 to 0.57.
    PlayAnimMiss(progress, Keeps * progress);
    progress *= Keeps;
    Perform(HeroAnim::Miss);
    readyWait = Recovery;
    dial.SetColorjauge(COLOR_RED);
    // The state still tells which of the two sounds is running, so this must come before
    // ChangeState.
    StopSound(state == BUTTON_STATE::Rising ? DialSound::Rising : DialSound::Falling);
    PlaySound(DialSound::Miss);
    ChangeState(BUTTON_STATE::Ready);
}

/// Wins the mission, but not before the player has seen the gauge full.
void Mission_PushButton::CheckSuccess() {
    constexpr f32 Full = 0.99f;
    // The first test keeps the heist from getting its extra time twice: Update can win here and
    // still run the current state in the same frame. The HUD exists, because Update returns early
    // without one.
    if (IsSuccessUnderWay() || progress < Full || HeroHud()->pushButtonJauge.GetShownValue() < Full) return;
    AddTimeToHeist();
    MissionSuccess();
}

// ---- The rope

AnimatedAgent_Z* Mission_PushButton::GetRope() const {
    AnimatedAgent_Z* agent = AgentOf<AnimatedAgent_Z>(rope.Get());
    return agent && agent->GetPlayer().IsValid() ? agent : nullptr;
}

void Mission_PushButton::MoveRope(s32 anim, f32 from, f32 to, f32 speed) {
    const AnimatedAgent_Z* agent = GetRope();
    const Animation_ZHdl animation = agent ? agent->GetAnimation(anim) : Animation_ZHdl();
    if (!animation.IsValid()) return;
    const f32 duration = animation.Get()->GetDuration();
    // In an animation of 4 seconds, a move from 0.25 to 0.5 starts at second 1 and stops at second
    // 2. At speed 2 this takes half a second.
    ropeStopTime = to * duration;
    agent->GetPlayer().Get()->SetAnim({.animation = animation, .startTime = from * duration, .speed = speed}, 0);
}

void Mission_PushButton::PlayAnimMiss(f32 from, f32 to) {
    // SlideBack begins with the rope fully pulled, so a progress p lies at 1 - p of its length. A
    // loss from 0.6 to 0.57 plays the part from 0.4 to 0.43. At 0 there is nothing to lose, and
    // the rope stays still.
    if (from != 0) MoveRope(RopeAnim::SlideBack, 1 - Min(from, 1.0f), 1 - Clamp(to, 0.0f, 1.0f), 1);
}

void Mission_PushButton::StopRopeWhenThere() {
    const AnimatedAgent_Z* agent = ropeStopTime >= 0 ? GetRope() : nullptr;
    PlayAnim_Z* player = agent ? agent->GetPlayer().Get() : nullptr;
    // Frames rarely hit the stop time exactly, hence the test for reaching or passing it.
    if (player && player->GetLayer(0).time >= ropeStopTime) player->SetSpeed(0);
}
