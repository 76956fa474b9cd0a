/*
 * Checks that loading a level records its sign once, with node, text, colour and axes, and that
 * the record goes when its part of the level is removed.
 */
#include "Hero.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "TextGameDraw_G.h"
#include <gtest/gtest.h>

TEST(Signs, AreKnownOnceAndGoWithTheirPartOfTheLevel) {
    LevelPlay play("SHED");
    TextGameDraw_G& signs = ScriptMgr().GetTextGameDraw();
    ASSERT_EQ(signs.GetRecords().GetSize(), 1);
    const ObjTextDraw_G sign = signs.GetRecords()[0];
    EXPECT_EQ(sign.node.Get(), FindNode("SEED_SIGN"));
    EXPECT_EQ(sign.text, 102);
    EXPECT_EQ(Vec3f(sign.color), Vec3f(255 / 256.0f, 0.5f, 0));
    EXPECT_EQ(sign.xAxis, Vec3f(0.22f, 0, 0));
    EXPECT_EQ(sign.yAxis, Vec3f(0, -0.1f, 0));
    EXPECT_EQ(sign.visibleFraction, 1);

    // Announcing SUB_ROOT again must not add a second record, and removing another node must not
    // take this one.
    signs.StreamDone({}, *FindNode("SUB_ROOT"));
    signs.StreamRemoving({}, *FindNode("Plot1"));
    EXPECT_EQ(signs.GetRecords().GetSize(), 1);
    signs.StreamRemoving({}, *FindNode("SUB_ROOT"));
    EXPECT_EQ(signs.GetRecords().GetSize(), 0);
}
