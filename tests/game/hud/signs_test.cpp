#include "BaseInGameDatas_G.h"
#include "Hero.h"
#include "SampleDisc.h"
#include "TextGameDraw_G.h"
#include <gtest/gtest.h>

TEST(Signs, AreListedOnceAndRemovedWithTheirPartOfTheLevel) {
    LevelPlay play("SHED");
    TextGameDraw_G& signs = TextGameDraw();
    ASSERT_EQ(signs.GetRecords().GetSize(), 1);
    const ObjTextDraw_G sign = signs.GetRecords()[0];
    EXPECT_EQ(sign.node.Get(), FindNode("SEED_SIGN"));
    EXPECT_EQ(sign.text, 102);
    EXPECT_EQ(Vec3f(sign.color), Vec3f(255 / 256.0f, 0.5f, 0));
    EXPECT_EQ(sign.xAxis, Vec3f(0.22f, 0, 0));
    EXPECT_EQ(sign.yAxis, Vec3f(0, -0.1f, 0));
    EXPECT_EQ(sign.visibleFraction, 1);
    signs.Update(sign.scrollPeriod * 1.5f);
    EXPECT_FLOAT_EQ(signs.GetRecords()[0].scrollPosition, sign.scrollPosition + 1.5f);
    signs.Update(sign.scrollPeriod);
    EXPECT_EQ(signs.GetRecords()[0].scrollPosition, 0);

    signs.StreamDone({}, *FindNode("SUB_ROOT"));
    signs.StreamRemoving({}, *FindNode("Plot1"));
    EXPECT_EQ(signs.GetRecords().GetSize(), 1);
    signs.StreamRemoving({}, *FindNode("SUB_ROOT"));
    EXPECT_EQ(signs.GetRecords().GetSize(), 0);

    // The sign's text is measured only when the game has a small font. With the big font in its place, the text is too
    // long for its frame.
    const u8 before = std::exchange(BaseInGameDatas_G::SmallFontID, BaseInGameDatas_G::BigFontID);
    signs.StreamDone({}, *FindNode("SUB_ROOT"));
    BaseInGameDatas_G::SmallFontID = before;
    EXPECT_GT(signs.GetRecords()[0].visibleFraction, 0);
    EXPECT_LT(signs.GetRecords()[0].visibleFraction, 1);
}
