/*
 * These tests check which manipulators run in a frame, and in what order, while manipulators
 * start, stop, move, pause or get collected. Each task adds its letter to one string when it is
 * updated, so a whole pass can be compared as a word. A task may also carry an action, which
 * changes the manager or the world in the middle of the pass.
 */
#include "Manipulator_Z.h"
#include "World.h"
#include <functional>
#include <gtest/gtest.h>
#include <string>

namespace {
struct Manipulators : testing::Test {
    struct Task : Manipulator_Z {
        Task(Manipulators& t, char l, ActivableGroup_Z g) : Manipulator_Z(g), test(t), letter(l) {}
        void Update(f32) override {
            // The letter is noted before the action runs, so a task that ends itself still shows
            // up in that frame.
            test.ran += letter;
            if (then) then();
        }
        Manipulators& test;
        char letter;
        std::function<void()> then;
    };
    World world;
    std::string ran; ///< the letters of the manipulators that were updated, in order

    Handle_Z<Task> Start(char letter, ActivableGroup_Z group = GroupDefault) {
        // Entering the world does not make a task run; it takes its place in the order when it is
        // activated.
        auto task = world.Enter(new Task(*this, letter, group), "TASK");
        task.Get()->Activate();
        return task;
    }
    std::string Frame() {
        ran.clear();
        gData.ManipulatorMgr->Update(0.1f);
        return ran;
    }
};
} // namespace

TEST_F(Manipulators, RunByGroupAndInTheOrderOfTheirStart) {
    // The player's group runs before the default one and the movie's comes last. Within a group
    // the order of activation counts, so 'i', activated late, comes after 'b'.
    Start('m', GroupMovie), Start('a'), Start('p', GroupPlayer), Start('b');
    auto idle = Start('i');
    idle.Get()->Deactivate();
    EXPECT_EQ(Frame(), "pabm");
    idle.Get()->Activate();
    EXPECT_EQ(Frame(), "pabim");
    // The frame in which it was inactive does not count towards its time.
    EXPECT_FLOAT_EQ(idle.Get()->GetLocalTime(), 0.1f);
}

TEST_F(Manipulators, MayChangeAnythingDuringTheirOwnPass) {
    // 'a', 'b' and 'c' are in one group, 'z' in a later one. In the first frame, 'a' does something to one or more of
    // them.
    struct Case {
        // `first` is the record of the frame in which 'a' acts, `second` that of the next one. A
        // manipulator that is ended or stopped before its turn is left out at once. One that is
        // restarted or moved still has one turn in the current pass, and its new place shows in
        // the next.
        const char* what;
        std::function<void(Manipulators&, Handle_Z<Task> (&)[4])> action;
        const char *first, *second;
    } cases[] = {
        {"ends itself", [](auto& t, auto& task) { t.world.Delete(task[0]); }, "abcz", "bcz"},
        {"ends the next", [](auto& t, auto& task) { t.world.Delete(task[1]); }, "acz", "acz"},
        {"ends all others",
         [](auto& t, auto& task) {
             for (s32 i : {1, 2, 3}) t.world.Delete(task[i]);
         },
         "a", "a"},
        {"stops the next", [](auto&, auto& task) { task[1].Get()->Deactivate(); }, "acz", "acz"},
        {"stops and ends the next",
         [](auto& t, auto& task) {
             task[1].Get()->Deactivate();
             t.world.Delete(task[1]);
         },
         "acz", "acz"},
        {"restarts the next",
         [](auto&, auto& task) {
             task[1].Get()->Deactivate();
             task[1].Get()->Activate();
         },
         "abcz", "acbz"},
        {"moves the next", [](auto&, auto& task) { task[1].Get()->SetGroup(GroupMovie); }, "abcz", "aczb"},
        {"moves itself back in the order", [](auto&, auto& task) { task[0].Get()->SetGroup(GroupMenu); }, "abcz",
         "abcz"},
        {"brings a later one in", [](auto&, auto& task) { task[3].Get()->SetGroup(GroupPlayer); }, "abcz", "abcz"},
        {"stops a later one", [](auto&, auto& task) { task[3].Get()->Deactivate(); }, "abc", "abc"},
    };
    for (Case& c : cases) {
        SCOPED_TRACE(c.what);
        Handle_Z<Task> task[] = {Start('a', GroupPlayer), Start('b', GroupPlayer), Start('c', GroupPlayer), Start('z')};
        // The flag belongs to the lambda, which must be mutable to clear it. The action therefore
        // runs in the first frame only, and the second shows its lasting effect.
        task[0].Get()->then = [&, once = true]() mutable {
            if (std::exchange(once, false)) c.action(*this, task);
        };
        EXPECT_EQ(Frame(), c.first);
        EXPECT_EQ(Frame(), c.second);
        // The next case starts the same letters again, so none may be left over. Some of these
        // handles were already ended by the action.
        for (auto& t : task) world.Delete(t);
    }
}

TEST_F(Manipulators, PausingEndsThePassAfterTheGroup) {
    // The letters go on past 'Z' in character order: group 26 is '[' and group 27 the backslash.
    // The movie thus runs last during a pause although its number is lower.
    for (s32 group = 0; group < NbActivableGroups; ++group) Start(char('A' + group), ActivableGroup_Z(group));
    auto pauses = Start('!', GroupCreature);
    // 'i' is in the same group and still runs after the pause begins; the groups from 'J' on do
    // not.
    pauses.Get()->then = [] { gData.ManipulatorMgr->SetPaused(true); };
    Start('i', GroupCreature);
    EXPECT_EQ(Frame(), "ABCDEFGHI!i");
    // During the pause, only these groups run: menus, the system, scripts, streams, the global HUD, the loading screen,
    // the overlay and, at the end, the movie: '['.
    EXPECT_EQ(Frame(), "ABCDUWY\\[");
}

TEST_F(Manipulators, OnlyScriptsMayCollectDuringThePass) {
    auto dust = Start('d', GroupPlayer);
    s32 nbCollected[2] = {};
    auto script = Start('s', GroupScript), player = Start('p', GroupPlayer);
    // Keeping these two protects them from the collection. 'd' is not kept, so the script's
    // collection removes it before its turn.
    world.Keep(script), world.Keep(player);
    script.Get()->then = [&] { nbCollected[0] = world.Collect(); };
    // Clearing the script's action matters for the second frame: otherwise the script would
    // collect 'm' before its turn, and the record would be "sp".
    player.Get()->then = [&] { nbCollected[1] = world.Collect(), script.Get()->then = nullptr; };
    EXPECT_EQ(Frame(), "sp");
    EXPECT_EQ(nbCollected[0], 1);
    EXPECT_FALSE(dust.IsValid());
    auto more = Start('m', GroupMovie);
    EXPECT_EQ(Frame(), "spm");
    EXPECT_EQ(nbCollected[1], 0);
    EXPECT_FALSE(more.IsValid()) << "the player asked for a collection, which ran after the pass";
}
