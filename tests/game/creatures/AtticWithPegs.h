/// The attic, with Nib and with two small creatures, the pegs. For tests of how creatures move.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"
#include "Skel_Z.h"
#include "VectorMatchers.h"

struct AtticWithPegs : testing::Test {
    static constexpr f32 Dt = 1 / 60.0f; ///< the length of a frame
    static constexpr Vec3f OpenFloor = {0, 0, -1.5f};
    static constexpr Vec3f FootOfBoard = {-3.2f, 0, -2.55f}, MiddleOfBoard = {-3.2f, 0.15f, -2.012f};
    static constexpr Vec3f OnBasket = {-3.2f, 0.3f, -1.2f};

    static CreaturesMove_G& Peg(const char* name) {
        return *AgentCast<Creatures_G>(FindNode(name)->GetAgent().Get())->GetMover();
    }
    static const BoneNode_Z& BoneOf(const CreaturesMove_G& creature, s32 id) {
        return *Skel_Z::Of(creature.Node)->GetBoneNode(id);
    }
    /// Runs frames, and calls `check` after each.
    template <class Check>
    void During(f32 seconds, Check check) {
        for (s32 i = Play::FramesIn(seconds); i > 0 && play.Frame() && !HasFailure(); --i) check();
    }

    LevelPlay play{"ATTIC"};
    Hero nib{play};
    PlayerMove_G& mover = nib.Mover();
};
