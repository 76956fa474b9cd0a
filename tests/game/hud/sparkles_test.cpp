#include "ActionHelper_G.h"
#include "MissionDef_G.h"
#include "NibPlay.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "Strip.h"

struct Sparkles : NibPlay {
    /// Names the dial's marker, because the level has several nodes called ACTIONHELPER.
    Sparkles() : NibPlay("SHED") { FindNode("AT_THE_DIAL")->GetNext()->SetName(Name_Z(Sign), false); }

    static ActionHelperInfos& Marker() { return *ActionHelper().GetActionHelper(FindNode(Sign)); }
    /// Puts the sparkling thing `distance` ahead of the camera, a little above the middle of the screen.
    void PutAhead(f32 distance) {
        MoveNode(Sign, nib.Camera().GetWorldMatrix() * Vec3f(0, 0.2f * distance, 0.98f * distance));
        play.Frames(2);
    }

    static constexpr char Sign[] = "DIAL_MARKER";
};

TEST_F(Sparkles, MarkThingsThatAreNearInViewAndStillToBeDone) {
    for (const auto& [distance, shows] : {std::pair{2.9f, true}, {3.1f, false}, {-1.0f, false}, {2.0f, true}}) {
        PutAhead(distance);
        EXPECT_EQ(Marker().started, shows) << distance;
    }

    ASSERT_TRUE(play.Run("AddMISSION SHED MISSION_CHECK7"));
    MissionDef_G& mission = *ScriptMgr().GetMission("SHED", "MISSION_CHECK7");
    Marker().mission = &mission;
    for (const auto& [opened, won] : {std::pair{false, false}, {true, false}, {true, true}}) {
        mission.Now() = {.Opened = opened, .Won = won};
        play.Frame();
        EXPECT_EQ(Marker().started, opened && !won);
    }
    Marker().mission = nullptr;

    FindNode("AT_THE_DIAL")->Hide(false); // the dial has been turned
    play.Frames(2);
    EXPECT_FALSE(Marker().started);
}

TEST_F(Sparkles, ShowTheButtonWhenTheHeroLingers) {
    // Counts the pale pixels above the hero's head. The sign of the action button has many of them; the sparkles are
    // bluer.
    const auto paleness = [&](const char* name) {
        const Picture picture = play.Look(name);
        s32 count = 0;
        for (u32 y = 60; y < 200; ++y)
            for (u32 x = 290; x < 350; ++x)
                count += picture.At(x, y)[0] > 150 && picture.At(x, y)[2] > 150 && picture.At(x, y)[2] < 240;
        return count;
    };
    Begin({0.95f, 0, -1.9f}, {0, 0, -1}); // in front of bare boards
    PutAhead(1);
    {
        Strip film(play, "sparkles", 4);
        play.Seconds(3.2f);
    }
    const s32 before = paleness("sparkles_only");
    play.Seconds(0.4f);
    EXPECT_GT(paleness("button"), before + 50);

    PutAhead(1.5f);
    EXPECT_LT(paleness(""), before + 30);
    PutAhead(1);
    EXPECT_GT(paleness(""), before + 50) << "the button is back at once";
    PutAhead(-1);
    PutAhead(1);
    EXPECT_LT(paleness(""), before + 30) << "unless he has looked away";
}
