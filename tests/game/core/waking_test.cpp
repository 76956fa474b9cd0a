// Where the hero continues after the player has quit. The test builds its own level: a floor on which he starts, and
// behind it a row of other kinds of ground. If he quits on a lift or on thorns, for example, he continues where he
// stood before.
#include "DVXGameMgr_G.h"
#include "Hero.h"
#include "IT_Break.h"
#include "LevelData_G.h"
#include "MenuPlayer.h"
#include "OwnShed.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"

namespace {

constexpr f32 Apart = 1.5f; ///< from each ground to the next, along +X

/// A kind of ground; `%x` in its lines becomes its place.
struct Ground {
    const char* name;
    // Needs one `%x`: the fixture replaces the first that it finds, and without one, `replace`
    // would throw.
    const char* lines;
    /// Where he continues:
    /// - Here: where he quit
    /// - Before: where he stood before that
    /// - Start: at the start of the level
    /// - Aside: beside the place where he quit, because an object stands there when he comes back
    enum Expected { Here, Before, Start, Aside } wakes = Here;
    // How high the top of the ground is above the floor; the hero is dropped from 0.02 above it. A
    // box with its middle at 0.1 and a height of 0.2 has its top at 0.1 + 0.1 = 0.2.
    f32 height = 0.2f;
};

// The row at index i stands at x = i * Apart: the board at 0, the ice at 1.5, the honey at 3. The
// fixture and the test both go through this table in its order.
constexpr Ground Grounds[] = {
    {"a board through which the camera sees", "box BOARD at %x 0.1 3 size 1 0.2 1 picture CARD collision 0x3"},
    {"ice", "box ICE at %x 0.1 3 size 1 0.2 1 picture ICE"},
    {"honey", "box HONEY at %x 0.1 3 size 1 0.2 1 picture HONEY"},
    {"a thing that counts as scenery", "thing STOOL is STOOL at %x 0 3"},
    {"a box under a flickering light", "light LAMP towards 0 1 0 color #FFFFFF\n"
                                       "    animation 2 running\n"
                                       "      key 0 color #808080\n"
                                       "      key 1 color #FFFFFF\n"
                                       "    box LIT at %x 0.1 3 size 1 0.2 1 picture CARD"},
    {"shallow water", "floor FORD at %x 0.05 3 size 1 1 picture SHALLOWS", Ground::Here, 0},
    {"a bridge that was won", "box BRIDGE at %x 0.1 3 size 1 0.2 1 picture CARD\n"
                              "    text CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_M_WON MISSION_SWITCH1"},
    {"a slide", "ramp SLIDE at %x 0.4 3 size 1 0.8 1 picture CHUTE", Ground::Before, 0.5f},
    {"thorns", "box THORNS at %x 0.1 3 size 1 0.2 1 picture CARD collision 0x11C00007", Ground::Before},
    {"a lift",
     "box LIFT at %x 0.1 3 size 1 0.2 1 picture CARD\n"
     "    animation 9 running\n"
     "      key 4 moved 0 0.5 0",
     Ground::Before},
    {"a box on a lift",
     "node HOIST at %x 0 3\n"
     "    animation 9 running\n"
     "      key 4 moved 0 0.5 0\n"
     "    box LOAD at 0 0.1 0 size 1 0.2 1 picture CARD",
     Ground::Before},
    {"a thing that breaks", "thing VASE1 is VASE at %x 0 3", Ground::Before},
    {"the shards of a broken thing", "thing VASE2 is VASE at %x 0 3", Ground::Aside, 0},
    {"the place where a lift starts",
     "box HOIST2 at %x 0.06 3 size 1 0.12 1 picture CARD\n"
     "    animation 0.5 once running\n"
     "      key 0.5 moved 0 1 0",
     Ground::Aside, 0},
    {"a place that burns", "volume HEAT at %x 0.1 3 size 1 0.4 1 agent ImpactVolumeAgent_G", Ground::Before, 0},
    {"a volume that is over when he comes back",
     "volume CALL at %x 0.2 3 size 1 1 1 agent EvenementVolAgent_G starts FLAG after 0\n"
     "    text CONDITION_OBJECT;HIDE_M_WON MISSION_SWITCH1\n"
     "  box FLAG at 0 1 -1.5 size 0.1 0.1 0.1 picture CARD\n"
     "    animation 0.1 single\n"
     "      key 0.1 moved 0 0.5 0",
     Ground::Here, 0},
    {"a thing that rolls", "thing BLOCK1 is BLOCK at %x 0.1 3", Ground::Before},
    {"a platform that is gone when he comes back",
     "box PASSING at %x 0.1 3 size 1 0.2 1 picture CARD\n"
     "    text CONDITION_OBJECT;HIDE_M_WON MISSION_COLLECT1",
     Ground::Start},
    {"a basin that is full when he comes back",
     "surface BASIN at %x 0.9 3 picture DEPTHS\n"
     "    text CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_M_WON MISSION_COLLECT1\n"
     "    patch corners 0.7 0 0.7  -0.7 0 0.7  -0.7 0 -0.7  0.7 0 -0.7",
     Ground::Start, 0},
};

// Writes the pictures, the things and the level, and then builds them. The words after a picture's
// size, such as `is icy`, make the kind of ground: the ice and the honey are equal boxes with
// different pictures.
struct Grounded : OwnShed {
    Grounded() {
        Write("sample/pictures/all.txt", "picture CARD 4 4\n  fill #D2A268\n"
                                         "picture ICE 4 4 is icy\n  fill #FFFFFF\n"
                                         "picture HONEY 4 4 is sticky\n  fill #FFC040\n"
                                         "picture CHUTE 4 4 is chute\n  fill #C0C0C0\n"
                                         "picture SHALLOWS 4 4 is liquid\n  fill #4080C0\n"
                                         "picture DEPTHS 4 4 is liquid is deep\n  fill #4080C0\n");
        const std::string top = "block BODY at 0 0.1 0 size 1 0.2 1 solid\nbox at 0 0.1 0 size 1 0.2 1 picture CARD\n";
        Write("sample/things/stool.model", "model STOOL\nscenery\n" + top);
        Write("sample/things/vase.model", "model VASE\ntext PUNCH;HIDE\n" + top);
        // This body lies around its own origin, from -0.1 to 0.1. That's why its row puts it at a
        // height of 0.1, where the other things have 0.
        Write("sample/things/block.model", "model BLOCK\ntext MASSEVOLUMIQUE 500\n"
                                           "block BODY at 0 0 0 size 1 0.2 1 solid\n"
                                           "box size 1 0.2 1 picture CARD\n");
        // Each floor is 31 long around x = 14, so it reaches from -1.5 to 29.5. The last of the 19
        // grounds is at 18 * 1.5 = 27. FLOOR covers z from -2 to 2 and BOTTOM from 2 to 6, so the
        // grounds at z = 3 stand over BOTTOM.
        std::string level = "level SHED\n"
                            "light SUN towards 0 1 0\n"
                            "  node SUB_ROOT\n"
                            "    floor FLOOR at 14 0 0 size 31 4 picture CARD\n"
                            "      solid box size 31 1 4 at 0 -0.5 0\n"
                            "    floor BOTTOM at 14 0 4 size 31 4 picture CARD\n"
                            "      solid box size 31 1 4 at 0 -0.5 0\n"
                            "    node Plot1 at 0 0 -1\n"
                            "    node Start_Base at 0 0.5 0\n";
        f32 x = 0;
        for (const Ground& ground : Grounds) {
            std::string lines = ground.lines;
            lines.replace(lines.find("%x"), 2, std::to_string(x));
            // The two spaces indent just the first line. The later lines of a row bring their
            // whole indentation with them, and it decides what they belong to: LIT with four
            // spaces hangs under LAMP, but FLAG with two stands beside CALL.
            level += "  " + lines + "\n";
            x += Apart;
        }
        Build(level);
    }
};

TEST(Waking, PutsTheHeroWhereHeLastStoodOnGroundThatStays) {
    const Grounded shed;
    LevelPlay play("MENU02", "CheatNoRtc ON");
    shed.Replace();
    Hero nib(play);
    MenuPlayer menu(play);
    // These references are used across all the changes of level below, so the missions have to
    // outlive a level.
    bool &isBridgeWon = ScriptMgr().GetMission("SHED", "MISSION_SWITCH1")->Story.Won,
         &isPlatformGone = ScriptMgr().GetMission("SHED", "MISSION_COLLECT1")->Story.Won;
    // Won before the level is first entered: this shows BRIDGE and switches off the volume CALL,
    // so FLAG has to stay at its height of 1 in every pass.
    isBridgeWon = true;
    ASSERT_TRUE(play.GoTo("SHED"));

    Vec3f place = {0, 0, 3};
    for (const Ground& ground : Grounds) {
        SCOPED_TRACE(ground.name);
        // On the plain floor at z = 1, in front of this ground. He rests there in each pass, so
        // `Before` can't be confused with the place of an earlier row.
        const Vec3f before = place + VEC3F_BACK * 2;
        nib.PutAt(before);
        ASSERT_TRUE(nib.Rest()) << nib;
        // The vase is whole again when the level is loaded anew, so it stands where he quit. The
        // row of the starting lift breaks it too, but there it is 1.5 away from him.
        if (ground.wakes == Ground::Aside) static_cast<IT_Break*>(FindNode("VASE2")->GetAgent().Get())->Break(false);
        nib.PutAt(place + VEC3F_UP * (ground.height + 0.02f));
        ASSERT_TRUE(play.Until(nib.IsOnGround()) && play.Frames(5)) << nib;
        const Vec3f there = nib.Position();
        ASSERT_TRUE(play.GoTo("MENU02") && menu.UntilOpen()) << nib;
        // Set while he is in the menu, so PASSING vanishes and BASIN fills between his leaving and
        // his return. It is taken back below, so that the next pass finds them as they were.
        isPlatformGone = true;
        ASSERT_TRUE(menu.Choose("Continue") && play.UntilIn("SHED"));
        isPlatformGone = false;
        EXPECT_NEAR(Place("FLAG").Where().y, 1, 0.01f) << "the volume that is over must not raise the flag";
        // Which side he comes out on is left open, so the distance alone is tested. The edge of
        // these objects is 0.5 from their middle.
        if (ground.wakes == Ground::Aside) {
            EXPECT_LT((nib.Position() - there).GetNorm(), 0.7f) << nib;
            // `continue` skips the step at the end of the loop. Without this one, all later rows
            // would be tested one place too early.
            place.x += Apart;
            continue;
        }
        const Vec3f expected = ground.wakes == Ground::Here     ? there
                               : ground.wakes == Ground::Before ? before
                                                                : Place("Plot1").Where();
        EXPECT_LT((nib.Position() - expected).GetNorm(), 0.05f) << nib << " from " << there.x << " " << there.y;
        place.x += Apart;
    }
    play.TakeComplaints();
}

} // namespace
