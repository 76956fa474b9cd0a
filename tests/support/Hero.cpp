/*
 * Turns directions, places and button names into controller input, and checks what became of them.
 * A Hero joins the watchers of its Play: BeforeFrame turns the current course into a stick
 * position, and AfterFrame records his state and height. The functions that go somewhere set a
 * course, run frames until a condition holds or time is up, and then let go of the stick. A course
 * stays in force until another replaces it or Stick ends it.
 */
#include "Hero.h"
#include "CameraAgent_Z.h"
#include "Exact_Z.h"
#include "GameManager_Z.h"
#include "Game_Z.h"
#include "LevelAgent_G.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "StateTable_G.h"
#include <gtest/gtest.h>

namespace {
constexpr s32 PadDelay = 2; ///< frames until the game reacts to the controller
constexpr f32 SlowestPace = 0.5f, BrakingWay = 0.5f;

/// The position of a stick's axis at which the game reads `value`, from -1 to 1. From the position `Full` * `end` on,
/// the stick counts as fully pushed.
s32 AxisFor(f32 value, f32 end) {
    // The result skips the dead zone: with `end` 46.4, a value of 1 gives 0.9 * 46.4 * 1.01,
    // rounded to 42, and 0.5 gives 0.55 * 46.4 * 1.01, rounded to 26.
    constexpr f32 DeadZone = 0.2f, Full = 0.9f;
    // Without this, a value of 0 would still give the edge of the dead zone, 9 instead of 0.
    if (Abs(value) < 0.01f) return 0;
    return s32(std::lround(std::copysign(DeadZone + (Full - DeadZone) * Abs(value), value) * end * 1.01f));
}

// Works on its own copy of `way`. The null vector stands for "no horizontal direction", such as
// that to a place straight above, and leads to a centred stick.
Vec3f LevelDirection(Vec3f way) { return way.CHNormalize() ? way : VEC3F_NULL; }
} // namespace

// Also null while there is no game or world, so it can be asked between levels.
Node_Z* FindNode(const char* name) {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    const World_Z* world = game ? game->GetWorld().Get() : nullptr;
    return world ? world->GetNodeByName(Name_Z(name)).Get() : nullptr;
}

// A named place keeps its name, so the result still follows the node. The offset is along the axes
// of the world and doesn't turn with the node.
Place Place::operator+(const Vec3f& offset) const {
    Place beside = *this;
    beside.point += offset;
    return beside;
}

// With a name, `point` is the offset from the node. An unknown name fails the test, but the test
// goes on with the offset alone.
Vec3f Place::Where() const {
    if (name.empty()) return point;
    const Node_Z* node = FindNode(name.c_str());
    EXPECT_TRUE(node) << "the level has no " << name;
    return node ? node->GetWorldTranslation() + point : point;
}

void PrintTo(State state, std::ostream* out) { *out << GetStateInfos(state).name; }

Hero::Hero(Play& newPlay, s32 newSlot) : play(newPlay), slot(newSlot) {
    play.watchers.push_back(this);
    Forget();
}

Hero::~Hero() {
    // The cast is needed because the base class is private: std::erase couldn't convert the
    // pointer itself. Play must not keep a pointer to a hero that is gone.
    std::erase(play.watchers, static_cast<Play::Watcher*>(this));
    LetGo();
}

// ---- His state

bool Hero::Exists() const {
    const Player_G* player = MainPlayer(slot);
    return player && player->GetPlayerMove();
}

Player_G& Hero::Agent() const {
    // A reference can't say "none", so this ends the whole test program, not just one test.
    // Conditions therefore ask Exists first.
    if (Exists()) return *MainPlayer(slot);
    ADD_FAILURE() << "there is no hero\n" << play.complaints;
    std::abort();
}

Vec3f Hero::Front() const { return LevelDirection(Mover().GetRot() * VEC3F_FRONT); }

const Node_Z& Hero::Camera() const {
    return *gData.MainRdr->GetViewport(Max(Agent().GetViewportId(), 0)).GetCamera().Get();
}

bool Hero::IsStanding() const {
    return Exists() && GetState() == State::WAIT && Mover().EffectiveSpeed.GetNorm() < 0.02f &&
           !LevelAgent().PlayerInteractionsFreezed();
}

// A misspelt name fails the test here, so that Carries doesn't quietly compare with null.
const Node_Z* Hero::Required(const char* node) {
    const Node_Z* found = FindNode(node);
    EXPECT_TRUE(found) << "the level has no " << node;
    return found;
}

std::ostream& operator<<(std::ostream& out, const Hero& hero) {
    if (!hero.Exists()) return out << "there is no hero";
    const Vec3f at = hero.Position();
    out << "he is at " << at.x << " " << at.y << " " << at.z << ", after";
    // Only the last 20 states are shown. Min is needed because `last` must not ask for more than
    // there are.
    for (State state : std::span(hero.states).last(Min<size_t>(hero.states.size(), 20)))
        out << " " << GetStateInfos(state).name;
    return out;
}

// ---- What he has done

void Hero::Forget() {
    states.clear();
    highest = -std::numeric_limits<f32>::infinity();
    // Records the present state and height at once, so they count even before the next frame.
    AfterFrame();
}

void Hero::AfterFrame() {
    if (!Exists()) return;
    if (states.empty() || states.back() != GetState()) states.push_back(GetState());
    highest = Max(highest, Position().y);
}

bool Hero::WentThrough(std::initializer_list<State> wanted) const {
    // One pass is enough: each state that matches moves `next` on. After WAIT, JUMP, WAIT, the
    // wish {JUMP, WAIT} is met, but {JUMP, JUMP} isn't. An empty wish is always met.
    const State* next = wanted.begin();
    for (State state : states)
        if (next != wanted.end() && state == *next) ++next;
    return next == wanted.end();
}

// ---- The controller

void Hero::Hold(u16 buttons) {
    held |= buttons;
    pressPadButtons(u32(slot), buttons);
    // Computed from all held buttons, not just the new ones, so that pressing A doesn't let go of
    // L.
    pullPadTriggers(u32(slot), held & Pad::L ? 255 : 0, held & Pad::R ? 255 : 0);
}

void Hero::Release(u16 buttons) {
    held &= u16(~buttons);
    releasePadButtons(u32(slot), buttons);
    // Presses nothing, but sets the triggers again from what is still held.
    Hold(0);
}

void Hero::Press(u16 buttons) {
    Hold(buttons);
    play.Frame();
    Release(buttons);
    // With the frame above, this makes the two frames that the game needs to react.
    play.Frames(PadDelay - 1);
}

// Leaves the course alone, since BeforeFrame calls it to follow one.
void Hero::MoveStick(f32 x, f32 y) const {
    constexpr f32 End = 255 / 5.5f;
    movePadStick(u32(slot), AxisFor(x, End), AxisFor(y, End));
}

void Hero::Stick(f32 x, f32 y) {
    // Otherwise BeforeFrame would overwrite these values in the next frame.
    course.reset();
    MoveStick(x, y);
}

void Hero::CStick(f32 x, f32 y) {
    constexpr f32 End = 255 / 6.5f;
    movePadCStick(u32(slot), AxisFor(x, End), AxisFor(y, End));
}

void Hero::Steer(const Vec3f& direction, f32 pace) { course = Course{.direction = direction, .pace = pace}; }

void Hero::SteerTo(const Place& place, f32 pace) { course = Course{.target = place, .pace = pace}; }

void Hero::LetGo() {
    Stick(0, 0);
    CStick(0, 0);
    Release(held);
}

void Hero::BeforeFrame() {
    // Computed anew before each frame, because the target, the hero and the camera may all move.
    if (!course || !Exists()) return;
    const Vec3f way = course->target ? course->target->Where() - Position() : course->direction;
    f32 pace = course->pace;
    // With a braking way of 0.5, he has pace 0.6 at a distance of 0.3. At 0.1 it would be 0.2, but
    // SlowestPace keeps it at 0.5, so that he still arrives.
    if (course->brakingWay > 0) pace *= Clamp(way.HGetNorm() / course->brakingWay, SlowestPace, 1.0f);

    const Vec3f push = LevelDirection(way) * pace;
    // Levelled, so that a camera that looks down doesn't weaken the push. The products below split
    // the push into the camera's sideways and forward parts.
    const Vec3f ahead = LevelDirection(Camera().GetWorldMatrix().MulWithoutTrans(VEC3F_FRONT));
    MoveStick(push * (ahead ^ VEC3F_UP), push * ahead);
}

// ---- Going somewhere

bool Hero::Approach(const Place& place, f32 within, f32 brakingWay) {
    // Time enough for a slow walk, and for turning round first.
    const s32 limit = Play::FramesIn(3 + 3 * DistanceTo(place));
    // The course outlasts this function, so that WalkAlong can go on without a stop. The caller
    // must let go of the stick.
    course = Course{.target = place, .brakingWay = brakingWay};
    return play.Until(IsNear(place, within), limit);
}

bool Hero::WalkTo(const Place& place, f32 within) {
    const bool arrived = Approach(place, within, BrakingWay);
    Stick(0, 0);
    return arrived;
}

bool Hero::WalkAlong(std::initializer_list<Place> way) {
    for (const Place& place : way) {
        // Comparing addresses finds the last place, even if the same place is listed twice. Only
        // there does he brake; the others count as reached within 0.16.
        if (&place == way.end() - 1) return WalkTo(place);
        if (!Approach(place, 2 * Near, 0)) break;
    }
    Stick(0, 0);
    // Reached when a place was missed, or when the list is empty, which counts as success.
    return way.size() == 0;
}

bool Hero::JumpTo(const Place& place, f32 within) { return Leap(place, within, false); }

bool Hero::DoubleJumpTo(const Place& place, f32 within) { return Leap(place, within, true); }

bool Hero::Leap(const Place& place, f32 within, bool twice) {
    course = Course{.target = place, .brakingWay = BrakingWay};
    Hold(Pad::A);
    const bool left = play.Until([this] { return !IsOnGround()(); }, Play::FramesIn(0.5f));
    if (twice) {
        Release(Pad::A);
        // The game must notice the release first, or it would see one long press instead of a
        // second one.
        play.Frames(PadDelay);
        Hold(Pad::A);
    }
    const bool landed = left && play.Until(IsOnGround());
    Release(Pad::A);
    Stick(0, 0);
    // DistanceTo ignores heights, so the height is checked too: landing on the floor below a shelf
    // is a failure.
    return landed && DistanceTo(place) <= within && Abs(Position().y - place.Where().y) <= Near;
}

bool Hero::Face(const Place& place) {
    SteerTo(place, SlowestPace);
    // A product of 0.99 means within about 8 degrees. When he is exactly at the place there is no
    // direction, the product is 0, and the time runs out.
    const bool turned =
        play.Until([&] { return Front() * LevelDirection(place.Where() - Position()) > 0.99f; }, Play::FramesIn(2));
    Stick(0, 0);
    return turned;
}

bool Hero::Rest() {
    LetGo();
    // Input from before still acts for two frames, so he might seem to stand too early.
    return play.Frames(PadDelay) && play.Until(Stands());
}

void Hero::PutAt(const Place& place, const Vec3f& front) {
    PlayerMove_G& mover = Mover();
    mover.ForceCurrentState(State::INIT);
    mover.SetRunForce(VEC3F_NULL);
    mover.SetTotalSpeed(VEC3F_NULL);
    mover.SetWatchTotalSpeed(front);
    // The angle is measured from +Z: a front of +Z gives 0, and +X gives a quarter turn.
    mover.SetMyFuturePosAndRot(place.Where(), Quat(ExactAtan2(front.x, front.z), VEC3F_UP));
    mover.JumpTopHeight = Position().y; // so that a move to a lower place doesn't count as a fall
    if (const CameraAgent_Z* camera = Agent().GetGame().Get()->GetCameraAgent(slot).Get())
        camera->GetCameraManipulator().Get()->Reset();
    play.Frame();
    // After the frame, so that the forced state and the old height don't count as something he
    // did.
    Forget();
}
