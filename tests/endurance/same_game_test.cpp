// Plays each level with a fixed sequence of random input, and checks that the level ends in the same state as in
// earlier versions of the program.
#include "Endurance.h"
#include "LevelData_G.h"
#include "Random_Z.h"
#include "ScriptManager_G.h"
#include "World_Z.h"
#include <bit>

namespace {

/// A checksum for the play of each level. If you change how the game behaves, or what is in a level, put the new
/// numbers here in the same commit. If the numbers differ although you didn't mean to change the game, your change has
/// a side effect: find it.
constexpr struct {
    const char* level;
    u32 end;
} Ends[] = {
    {"ATTIC", 3170831000},  {"DRAIN", 2490497138}, {"DREAM", 2690896629},
    {"GARDEN", 4204361932}, {"GUTTER", 163280663}, {"REGATTA", 2507884078},
    {"RIDGE", 2271598630},  {"SHED", 4240833950},  {"STUDY", 2578578588},
};

/// A checksum of the positions of everything in the level, the hero's state and health, and the missions.
u32 SumUp(const Hero& nib) {
    u32 sum = 0;
    const auto add = [&](auto value) { sum = (sum ^ std::bit_cast<u32>(value)) * 0x0100'0193; };
    Node_Z* top = FindNode("SUB_ROOT");
    for (Node_Z* node = top; node; node = node->GetFollowing(top)) {
        const Vec3f place = node->GetWorldTranslation();
        add(place.x), add(place.y), add(place.z), add(u32(node->HasFlag(NodeFlag::Hidden)));
    }
    if (nib.Exists()) add(s32(nib.GetState()));
    for (const MissionDef_G* mission : CurrentLevel()->Advancement.GetMissions())
        add(u32(mission->IsOpened() | mission->IsWon() << 1 | mission->IsRunning() << 2));
    add(ScriptMgr().PlayerSave.Health);
    return sum;
}

u32 PlayThrough(const std::string& level) {
    LevelPlay play(level, "CheckUnlock");
    InitRandom(1);
    Hero nib(play);
    Turn turn(1);
    u32 sum = 0;
    for (s32 visit = 0; visit < 8; ++visit) {
        turn.DropHimSomewhere(nib);
        EXPECT_TRUE(turn.Mash(play, Play::FramesIn(4)));
        sum = sum * 31 + SumUp(nib);
    }
    play.TakeComplaints();
    return sum;
}

TEST(SameGame, EndsAsBeforeInEachLevel) {
    // Start and end a play that doesn't count, so that each of the plays below follows another one.
    LevelPlay("MENU02");
    std::string ends;
    bool same = PlayedLevels().size() == std::size(Ends);
    for (const std::string& level : PlayedLevels()) {
        const u32 end = PlayThrough(level);
        const auto isIt = [&](const auto& row) { return row.level == level && row.end == end; };
        const bool isChanged = std::ranges::none_of(Ends, isIt);
        same &= !isChanged;
        ends += "    {\"" + level + "\", " + std::to_string(end) + (isChanged ? "}, // changed\n" : "},\n");
    }
    EXPECT_TRUE(same) << "The plays end differently than before. Their new checksums:\n" << ends;
}

} // namespace
