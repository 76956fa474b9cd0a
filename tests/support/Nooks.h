/// The level STUDY with its enemies. A test names an enemy by its dummy, the node that marks where it lives.
#pragma once

#include "Enemies_G.h"
#include "EnemyGenerator_G.h"
#include "NibPlay.h"
#include "Restage.h"
#include "Strip.h"

struct Nooks : NibPlay {
    Nooks() : NibPlay("STUDY") {}

    static EnemyGenerator_G& Generator() { return *EnemyGenerator(); }
    static EnemyDummyGen& Dummy(const char* name) {
        return *Generator().GetDummyForNode(Node_ZHdl(FindNode(name)->GetHandle()));
    }
    /// The dummy's enemy; null while it has none in the level.
    static CreaturesMove_G* Of(const char* dummy) { return Dummy(dummy).GetMover(); }
    static Vec3f Where(const char* dummy) { return Of(dummy)->GetPos(); }

    bool Comes(const char* dummy, f32 seconds = 1) {
        return play.Until([&] { return Of(dummy) != nullptr; }, Play::FramesIn(seconds));
    }
    bool Goes(const char* dummy, f32 seconds = 3) {
        return play.Until([&] { return Of(dummy) == nullptr; }, Play::FramesIn(seconds));
    }
    bool Gets(const char* dummy, State state, f32 seconds = 4) {
        return play.Until([&] { return Of(dummy) && Of(dummy)->CurrentState == state; }, Play::FramesIn(seconds));
    }
    bool Obeys(const char* dummy, CommandType order, f32 seconds = 4) {
        return play.Until([&] { return Of(dummy) && Of(dummy)->GetCommandType() == order; }, Play::FramesIn(seconds));
    }

    /// The smallest box around an enemy's path.
    struct Range {
        Vec3f least, most;
        Vec3f Size() const { return most - least; }
    };
    Range Roams(const char* dummy, f32 seconds) {
        Range range = {Where(dummy), Where(dummy)};
        for (s32 left = Play::FramesIn(seconds); left > 0 && play.Frame() && Of(dummy); --left)
            range = {Min(range.least, Where(dummy)), Max(range.most, Where(dummy))};
        return range;
    }

    /// Reads the level's dummies again, for example after a Rewrite, and hides all but these. Hidden ones have no
    /// enemies.
    void KeepOnly(std::initializer_list<const char*> kept) {
        Generator().Enabled = false;
        play.Frame();
        Generator().Enabled = true;
        for (s32 i = 0; EnemyDummyGen* dummy = Generator().GetDummy(i); ++i)
            if (Node_Z* node = dummy->GetNode().Get()) node->Hide(false);
        for (const char* name : kept) FindNode(name)->UnHide(false);
        Generator().Flush();
        Generator().ParseHierarchy(FindNode("SUB_ROOT"));
    }
};

/// A place between the nooks of the moth and the thrower, where no enemy notices the hero.
inline constexpr Vec3f Aisle(6, 0, 4.225f);
