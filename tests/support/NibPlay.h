/// A level with Nib in it, and helpers for tests of what he does and what happens to him.
#pragma once

#include "Game_Z.h"
#include "Hero.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "StateTools_G.h"
#include <gmock/gmock.h>

struct NibPlay : testing::Test {
    explicit NibPlay(const char* level = "ATTIC") : play(level) { EXPECT_TRUE(play.Until(nib.Stands())); }

    static s32& Health() { return ScriptMgr().PlayerSave.Health; }
    PlayerMove_G* Mover() const { return &nib.Mover(); }
    bool Hears(s32 sound) const { return nib.Agent().GetSoundIsPlaying(sound); }
    bool Reaches(State state, s32 frames = Play::FramesIn(12)) { return play.Until(nib.IsIn(state), frames); }
    bool Plays(s32 anim, s32 frames = Play::FramesIn(12)) {
        return play.Until([&] { return Mover()->CurrentAnim == anim; }, frames);
    }

    /// Puts him there, and waits until he stands still. What he did before is forgotten.
    void Begin(const Place& place, const Vec3f& front = VEC3F_FRONT) {
        nib.LetGo();
        nib.PutAt(place, front);
        Mover()->StopFlashing();
        EXPECT_TRUE(nib.Rest()) << nib;
        nib.Forget();
    }

    /// Hits him from the front.
    void Hit(u64 event, s32 damage = 1) const {
        Mover()->EventFlags |= event;
        Mover()->ImpactDamage = damage;
        Mover()->ImpactVector = nib.Front();
    }

    /// Adds a creature of that class, which looks like Nib and faces along +Z.
    template <class Agent>
    Agent& Enter(const char* cls, const Vec3f& place) {
        Game_Z& game = *nib.Agent().GetGame().Get();
        Agent& agent = *AgentCast<Agent>(game.CreateAgentForSystemObject(Name_Z("NIB"), Name_Z(cls), 0).Get());
        agent.EnableFlag(AgentFlag::KeptBySuspend);
        agent.Restore();
        agent.GetMover()->SetMyFuturePosAndRot(place, QUAT_NULL);
        play.Frames(3);
        return agent;
    }

    LevelPlay play;
    Hero nib{play};
};

/// A place in the attic with three units of free floor along +X.
inline constexpr Vec3f OpenFloor(-1.5f, 0, -2.2f);
