/// A lever or a button with a number of positions, each shown by an animation. When the hero jumps onto it, it moves to
/// the next position. Its texts say how many there are (SETMAXPOS n) and at which it begins (SETACTPOS n).
#pragma once

#include "AnimatedAgent_Z.h"
#include "InstanceList.h"
#include "Segment_Z.h"

/// What can move it to the next position.
namespace SwitchBy {
enum : u32 { Landing = 0x1 };
}

class WordList_G;

class IT_Switch : public AnimatedAgent_Z {
    AGENT_Z(IT_Switch, AnimatedAgent_Z);

public:
    static void TellWords(WordList_G& words);

    /// When a part of the level is unloaded, its switches lose their nodes, but stay in the list until they are
    /// deleted.
    static inline constinit InstanceList<IT_Switch> instances;
    /// Moves the switches that an action of the first player hits: those on the line from his feet to his feet plus
    /// `offset`.
    static void CollisionWithPlayer(u32 action, const Vec3f& offset);
    static void ResetAll();

    ~IT_Switch() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    /// It keeps its position.
    void Reset() override {}

    void TestSwitchCollision(u32 action, const Segment_Z& line);
    /// Moves it to the next position, or from the last to the first, even while it is hidden.
    void SwitchAction() { SetSwitchActPosition(position < lastPosition ? position + 1 : 0); }
    /// Moves it to that position, or to the nearest one that it has.
    void SetSwitchActPosition(s32 wanted);
    s32 GetPosition() const { return position; }
    s32 GetLastPosition() const { return lastPosition; }

private:
    struct TextWords;

    void InitFromUserDefined(const Node_Z& own);

    u32 mode = 0; ///< what can move it: bits of SwitchBy
    s32 lastPosition = 0;
    s32 position = 0;
    Sphere_Z actionSphere = {VEC3F_NULL, 0.0f}; ///< in the world, where it was at the start
};
