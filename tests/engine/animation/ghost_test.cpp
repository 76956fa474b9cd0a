/*
 * Records a runner, saves the best run and lets a second node follow it from the file. RecordRun
 * yields the bytes for both tests: one plays them as they are, the other damages them first.
 * Sample n lies at n eighths of a second with the runner at x = n, so a position in the replay
 * tells which time was reached.
 */
#include "File_Z.h"
#include "Ghost_Z.h"
#include "TestDisc.h"
#include "VectorMatchers.h"
#include "World.h"

namespace {

struct Ghosts : testing::Test {
    Ghost_Z& NewGhost() { return *Handle_Z<Ghost_Z>(world.Create("Ghost_Z", "GHOST")).Get(); }
    static bool Load(Ghost_Z& ghost, const std::string& bytes) {
        File_Z file;
        return file.Init(s32(bytes.size()), bytes.data()) && ghost.LoadFromFile(file);
    }
    /// Records 100 frames of an eighth of a second. The runner moves by one unit in each. Answers the saved file.
    std::string RecordRun() {
        Ghost_Z& ghost = NewGhost();
        EXPECT_TRUE(ghost.StartSave(Node_ZHdl(runner.GetHandle())));
        for (s32 frame = 1; frame <= 100; ++frame) {
            runner.SetTranslation({f32(frame), 0, 0});
            runner.SetRotation(Quat(f32(frame) * 0.2f, VEC3F_UP));
            runner.InitNode();
            world.Run(1, 0.125f);
        }
        ghost.UpdateBestGhost();
        ghost.Reset();
        File_Z file;
        EXPECT_TRUE(file.Open("BEST.RUN", FileMode::Write) && ghost.SaveToFile(file) && file.Close());
        return disc.ReadWritten("BEST.RUN");
    }

    World world;
    TestDisc disc{{"USER.TSC", ""}};
    Node_Z& root = world.AddNode("ROOT");
    Node_Z& runner = world.AddNode("RUNNER", &root);
    Node_Z& shade = world.AddNode("SHADE", &root);
};

} // namespace

TEST_F(Ghosts, FollowASavedRun) {
    const std::string bytes = RecordRun();
    // A count of 4 bytes and 100 samples of 32 bytes each make 3204.
    EXPECT_EQ(bytes.size(), 3204u);
    EXPECT_EQ(bytes.substr(0, 8), std::string("\0\0\0\x64\x3E\0\0\0", 8));

    Ghost_Z& ghost = NewGhost();
    ASSERT_TRUE(Load(ghost, bytes));
    ghost.StartPlay(Node_ZHdl(shade.GetHandle()));
    world.Run(1, 0.0625f); // before the first sample
    EXPECT_THAT(shade.GetWorldTranslation(), IsAt(1, 0, 0));
    world.Run(10, 0.125f);
    // The time is now 1.3125, which is 10.5 eighths. Place and angle both lie halfway between
    // samples 10 and 11, the angle at 10.5 times 0.2, or 2.1.
    EXPECT_THAT(shade.GetWorldTranslation(), IsAt(10.5f, 0, 0));
    EXPECT_THAT(shade.GetWorldRotation() * VEC3F_FRONT, IsAt(std::sin(2.1f), 0, std::cos(2.1f)));
    world.Run(90, 0.125f);
    // This is half a step after the last sample, and the ghost keeps moving as it did between the
    // last two.
    EXPECT_THAT(shade.GetWorldTranslation(), IsAt(100.5f, 0, 0));
    ghost.Reset();
    EXPECT_EQ(shade.GetParent(), nullptr);
}

TEST_F(Ghosts, KeepTheIntactPartOfADamagedFile) {
    // The count, two whole samples and five bytes of a third are left, while the changed first
    // byte announces far more samples than that.
    std::string bytes = RecordRun().substr(0, 4 + 2 * 32 + 5);
    bytes[0] = '\x7F';
    bytes.replace(4 + 32, 4, bytes.substr(4, 4)); // two samples with the same time
    Ghost_Z& ghost = NewGhost();
    ghost.StartPlay(Node_ZHdl(shade.GetHandle()));
    world.Run(1); // nothing to play yet
    EXPECT_FALSE(Load(ghost, bytes));
    world.Run(2, 0.125f);
    // Load reports the failure but keeps the two whole samples. With equal times there is no span
    // to divide by, and the ghost stands at the second.
    EXPECT_THAT(shade.GetWorldTranslation(), IsAt(2, 0, 0));
}
