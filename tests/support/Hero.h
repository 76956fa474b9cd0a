/// Plays the hero with the controller, guided by the camera's direction and by where things are. A test needn't count
/// frames, so it still works when somebody changes a speed.
///
///     LevelPlay play("ATTIC");
///     Hero nib(play);
///     ASSERT_TRUE(nib.WalkTo("RUG"));
///     nib.Press(Pad::A);
///     ASSERT_TRUE(play.Until(nib.IsIn(State::JUMP))) << nib;
///
/// - Sticks and buttons stay as they are, whoever runs the frames, until a function of Hero changes them.
/// - A function that can fail answers false when its time is up; `<< nib` then tells where he is and which states he
///   was in.
/// - The hero is whoever has the player's slot now, even after a change of level or character.
#pragma once

#include "Play.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "controllers.h"
#include <iosfwd>
#include <optional>
#include <vector>

namespace Pad = PadButton;

/// A point, or the name of a node in the level. A node may move: its position is looked up each time. An unknown name
/// fails the test.
class Place {
public:
    Place(const char* node) : name(node) {}
    Place(const Vec3f& at) : point(at) {}
    Place(f32 x, f32 y, f32 z) : point(x, y, z) {}
    /// The place that is `offset` away from this one.
    Place operator+(const Vec3f& offset) const;
    Vec3f Where() const;

private:
    std::string name;
    Vec3f point = VEC3F_NULL;
};

/// Finds a node of the current level; null when there is none.
Node_Z* FindNode(const char* name);

/// Gives a state its name in the messages of tests.
void PrintTo(State state, std::ostream* out);

class Hero : private Play::Watcher {
public:
    static constexpr f32 Near = 0.08f; ///< how close he must get to a place, in units; less than half his height

    explicit Hero(Play& play, s32 slot = 0);
    ~Hero() override;

    // ---- His state. Ask Exists first between levels: there is no hero then.
    bool Exists() const;
    Player_G& Agent() const;
    PlayerMove_G& Mover() const { return *Agent().GetPlayerMove(); }
    State GetState() const { return Mover().CurrentState; }
    Vec3f Position() const { return Mover().GetPos(); }
    /// Where he faces: a horizontal direction of length 1.
    Vec3f Front() const;
    /// His measured horizontal speed.
    f32 Speed() const { return Mover().EffectiveSpeed.HGetNorm(); }
    /// The horizontal distance.
    f32 DistanceTo(const Place& place) const { return (place.Where() - Position()).HGetNorm(); }
    /// The node of the camera that shows him.
    const Node_Z& Camera() const;

    // ---- Conditions for Play::Until
    auto IsIn(State state) const {
        return [=, this] { return Exists() && GetState() == state; };
    }
    auto IsNear(const Place& place, f32 within = Near) const {
        return [=, this] { return Exists() && DistanceTo(place) <= within; };
    }
    auto IsOnGround() const {
        return [this] { return Exists() && Mover().IsOnGround(); };
    }
    /// Whether he stands still and obeys the controller.
    auto Stands() const {
        return [this] { return IsStanding(); };
    }
    auto Carries(const char* node) const {
        return [=, this] { return Exists() && ObjectMove_Z::NodeOf(Mover().GetCarried()) == Required(node); };
    }

    // ---- What he has done since the start, or since Forget
    /// The states that he was in at the end of a frame, in order. A state that lasts for several frames is listed once.
    const std::vector<State>& States() const { return states; }
    /// Whether he was in these states in this order; there may be others between them.
    bool WentThrough(std::initializer_list<State> wanted) const;
    f32 Highest() const { return highest; }
    void Forget();

    // ---- The controller. The game reacts to a change two frames later.
    /// Presses these buttons (Pad bits), and keeps them down. L and R are pulled all the way.
    void Hold(u16 buttons);
    void Release(u16 buttons);
    /// Presses the buttons, lets them go, and runs frames until the game has noticed the press.
    void Press(u16 buttons);
    /// Moves the stick so that the game reads these values: `x` from -1 (left) to 1 (right), `y` from -1 (down) to 1
    /// (up). This ends Steer and SteerTo.
    void Stick(f32 x, f32 y);
    void CStick(f32 x, f32 y);
    /// Keeps the stick in that direction of the world, however the camera turns. `pace` 1 is a full stick.
    void Steer(const Vec3f& direction, f32 pace = 1);
    /// The same towards a place, which may move.
    void SteerTo(const Place& place, f32 pace = 1);
    /// Lets go of all sticks and buttons.
    void LetGo();

    // ---- Going somewhere, in a straight line. Each function runs frames.
    /// Slows down near the place, and lets go of the stick there. Heights don't count.
    bool WalkTo(const Place& place, f32 within = Near);
    /// Walks from one place to the next without a stop.
    bool WalkAlong(std::initializer_list<Place> way);
    /// Jumps from where he is, and steers in the air. True when he lands near the place and at its height.
    bool JumpTo(const Place& place, f32 within = 2 * Near);
    /// The same with a second jump in the air.
    bool DoubleJumpTo(const Place& place, f32 within = 2 * Near);
    /// Turns him towards the place, with slow steps.
    bool Face(const Place& place);
    /// Lets go, and waits until he stands.
    bool Rest();

    /// Puts him at a place at once, facing `front`, with the camera behind him. Runs one frame.
    void PutAt(const Place& place, const Vec3f& front = VEC3F_FRONT);

    friend std::ostream& operator<<(std::ostream& out, const Hero& hero);

private:
    void BeforeFrame() override;
    void AfterFrame() override;
    bool IsStanding() const;
    static const Node_Z* Required(const char* node);
    void MoveStick(f32 x, f32 y) const;
    bool Approach(const Place& place, f32 within, f32 brakingWay);
    bool Leap(const Place& place, f32 within, bool twice);

    Play& play;
    const s32 slot;
    u16 held = 0;
    struct Course {
        std::optional<Place> target; ///< without one, `direction` counts
        Vec3f direction = VEC3F_NULL;
        f32 pace = 1;
        f32 brakingWay = 0; ///< how far before the target he slows down
    };
    std::optional<Course> course;
    std::vector<State> states;
    f32 highest = 0;
};
