/// Plays the hero as a person does: with the controller, by the camera, and by where things are. Nothing here counts
/// frames, so tuning a speed breaks no play.
///
///     LevelPlay play("ATTIC");
///     Hero nib(play);
///     ASSERT_TRUE(nib.WalkTo("RUG"));
///     nib.Press(Pad::A);
///     ASSERT_TRUE(play.Until(nib.IsIn(State::JUMP))) << nib;
///
/// - What he steers and holds lasts through all frames, whoever runs them, until LetGo.
/// - What can fail answers false when its time is up; `<< nib` then tells where he is and what he went through.
/// - He is whoever has the player's slot now, also after a change of level or character.
/// - While he is there, frames get no pixels: ask Play::Look for a picture, or film a Strip.
#pragma once

#include "Play.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "controllers.h"
#include <iosfwd>
#include <optional>
#include <vector>

namespace Pad = PadButton;

/// A point, or a node of the level by its name: wherever that is when it is asked. An unknown name fails the test.
class Place {
public:
    Place(const char* node) : name(node) {}
    Place(const Vec3f& at) : point(at) {}
    Place(f32 x, f32 y, f32 z) : point(x, y, z) {}
    /// So far from it.
    Place operator+(const Vec3f& offset) const;
    Vec3f Where() const;

private:
    std::string name;
    Vec3f point = VEC3F_NULL;
};

/// Of the level that is played; null when there is none.
Node_Z* FindNode(const char* name);

/// Gives a state its name in the messages of tests.
void PrintTo(State state, std::ostream* out);

class Hero : private Play::Watcher {
public:
    static constexpr f32 Near = 0.08f; ///< less than half his height

    explicit Hero(Play& play, s32 slot = 0);
    ~Hero() override;

    // ---- How he is. Between levels there is nobody to ask.
    bool Exists() const;
    Player_G& Agent() const;
    PlayerMove_G& Mover() const { return *Agent().GetPlayerMove(); }
    State GetState() const { return Mover().CurrentState; }
    Vec3f Position() const { return Mover().GetPos(); }
    /// Level, and 1 long.
    Vec3f Front() const;
    /// Level, as measured.
    f32 Speed() const { return Mover().EffectiveSpeed.HGetNorm(); }
    /// Level.
    f32 DistanceTo(const Place& place) const { return (place.Where() - Position()).HGetNorm(); }
    /// The node through which he is seen.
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
    /// He waits, at rest, and would obey.
    auto Stands() const {
        return [this] { return IsStanding(); };
    }
    auto Carries(const char* node) const {
        return [=, this] { return Exists() && ObjectMove_Z::NodeOf(Mover().GetCarried()) == Required(node); };
    }

    // ---- What he has done since he came, or since Forget
    /// Each state in which a frame ended, once for each stay.
    const std::vector<State>& States() const { return states; }
    /// In this order, with whatever else between them.
    bool WentThrough(std::initializer_list<State> wanted) const;
    f32 Highest() const { return highest; }
    void Forget();

    // ---- The controller. The game feels a change two frames later.
    /// Pad bits; L and R are pulled all the way.
    void Hold(u16 buttons);
    void Release(u16 buttons);
    /// Runs frames until the game has felt the press. The buttons are up again then.
    void Press(u16 buttons);
    /// Right and up, from -1 to 1 as the game reads them. It ends any steering.
    void Stick(f32 x, f32 y);
    void CStick(f32 x, f32 y);
    /// Keeps the stick towards that direction of the world, however the camera turns. `pace` 1 is a full stick.
    void Steer(const Vec3f& direction, f32 pace = 1);
    /// The same towards a place, also one that moves.
    void SteerTo(const Place& place, f32 pace = 1);
    /// Of sticks and buttons.
    void LetGo();

    // ---- Going somewhere, in a straight line; each runs frames
    /// He slows down in time, and the stick is free afterwards. Heights don't count.
    bool WalkTo(const Place& place, f32 within = Near);
    /// From one to the next without a stop.
    bool WalkAlong(std::initializer_list<Place> way);
    /// Jumps from where he is, steers in the air and lands. True when that is near the place, and as high.
    bool JumpTo(const Place& place, f32 within = 2 * Near);
    /// With a second jump from the top of the first.
    bool DoubleJumpTo(const Place& place, f32 within = 2 * Near);
    /// Turns him with as few steps as that takes.
    bool Face(const Place& place);
    /// Lets go, and waits until he stands.
    bool Rest();

    /// To begin a play: he is there at once, looking that way, with the camera behind him. One frame is run.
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
        std::optional<Place> target; ///< else the direction counts
        Vec3f direction = VEC3F_NULL;
        f32 pace = 1;
        f32 brakingWay = 0; ///< before the target
    };
    std::optional<Course> course;
    std::vector<State> states;
    f32 highest = 0;
};
