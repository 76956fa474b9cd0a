// Tests the characters' lights and footprints, the ribbon behind a punch, the ranking of the creatures around the hero,
// and his companion.
#include "CreaturesMgr_G.h"
#include "DebugSwitches_G.h"
#include "FootPrints_G.h"
#include "Hero.h"
#include "InGameCreatures_G.h"
#include "MavironMove.h"
#include "Omni_Z.h"
#include "PersoLight_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "Strip.h"
#include "World_Z.h"
#include <gtest/gtest.h>

namespace {

s32 NbLitSlots() {
    s32 count = 0;
    for (s32 slot = 0; slot < PersoLight_G::NbSlots; ++slot) {
        const Node_Z* light = PersoLight().GetOmniNode(slot, PersoLight_G::BackLight);
        count += light->GetObject()->HasFlag(ObjectFlag::SwitchedOn);
    }
    return count;
}

FootPrintsPart PrintAt(f32 x, f32 alpha) {
    return {.Position = {x, 0, 0}, .BaseAlpha = alpha, .Size = 0.016f, .Lifetime = 2};
}

} // namespace

TEST(FigureLights, StandBehindTheHeroAndTheActorsThatWantThem) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    PersoLight_G& lights = PersoLight();
    const Game_ZHdl game = nib.Agent().GetGame();
    const World_Z& world = *nib.Agent().GetNode().Get()->GetWorld();

    // Activating the game a second time doesn't add lights to the level.
    NodeArray all;
    const s32 nbLights = world.GetNodesByObjectType(all, OMNI_Z);
    lights.GameActivated(game);
    EXPECT_EQ(world.GetNodesByObjectType(all, OMNI_Z), nbLights);

    play.Frame();
    EXPECT_EQ(NbLitSlots(), 1);
    Vec3f view = nib.Position() - nib.Camera().GetWorldTranslation();
    view.Normalize();
    const Vec3f back = lights.GetOmniNode(0, PersoLight_G::BackLight)->GetWorldTranslation() - nib.Position();
    EXPECT_NEAR(back * view, 1.5f, 0.02f);
    EXPECT_NEAR(back.GetNorm(), Vec3f(3, 1.8f, 1.5f).GetNorm(), 0.01f);
    EXPECT_GT(back.y, 1);
    EXPECT_NEAR(lights.GetOmniNode(0, PersoLight_G::TopLight)->GetWorldTranslation().y, nib.Position().y + 6, 0.01f);
    EXPECT_EQ(static_cast<Omni_Z*>(lights.GetOmniNode(0, PersoLight_G::BackLight)->GetObject())->GetStart(), 1);

    // The hero's lights don't fall on the room or the things in it. Otherwise, a patch of light would move along the
    // walls with him, and things would grow brighter as he passes.
    const u32 first = lights.GetOmniNode(0, PersoLight_G::BackLight)->GetObject()->GetFlag() & ObjectFlag::LightGroups;
    for (const char* part : {"FLOOR", "ROOF", "WALL_AHEAD", "JUG", "PEG1"})
        EXPECT_TRUE(FindNode(part)->GetObject()->HasFlag(first)) << part;

    // The doll gets two lights of its own, which don't fall on the hero. The splinter gets none, because its model says
    // NOPERSOLIGHT.
    play.Run("DPlayRtc INTRO");
    ASSERT_TRUE(play.Until([] { return NbLitSlots() > 1; }));
    EXPECT_EQ(NbLitSlots(), 2);
    const u32 second = lights.GetOmniNode(1, PersoLight_G::BackLight)->GetObject()->GetFlag() & ObjectFlag::LightGroups;
    EXPECT_TRUE(nib.Agent().GetNode().Get()->GetObject()->HasFlag(second));

    play.Run("NoBackOmniInRtc");
    play.Frame();
    EXPECT_EQ(NbLitSlots(), 0);
    gDebug.NoBackOmniInRtc = false;
}

TEST(FootPrints, FadeAndMakeRoomForOthers) {
    LevelPlay play("SHED");
    FootPrints_G& prints = FootPrints();
    prints.AddFootPrintsPart(PrintAt(0, 0.8f));
    prints.AddFootPrintsPart(PrintAt(0.04f, 1));
    EXPECT_EQ(prints.GetPrints().GetSize(), 1) << "a fresh print gets no second one beside it";
    prints.Update(1);
    EXPECT_FLOAT_EQ(prints.GetPrints()[0].Alpha, 0.4f);
    for (s32 i = 0; i < 200; ++i) prints.AddFootPrintsPart(PrintAt(0.04f + f32(i), 1));
    EXPECT_EQ(prints.GetPrints().GetSize(), 128);
    prints.Update(1.1f);
    EXPECT_EQ(prints.GetPrints().GetSize(), 127);
    prints.Update(1);
    EXPECT_EQ(prints.GetPrints().GetSize(), 0);

    // A print on a slope lies flat on the ground. This one points uphill.
    FootPrintsPart print = PrintAt(0, 1);
    print.Calc3DParams({0, 0.8f, -0.6f}, {0, -5, 2});
    EXPECT_LT((print.Forward - Vec3f(0, 0.6f, 0.8f) * print.Size).GetNorm(), 1e-6f);
    EXPECT_NEAR(Abs(print.Side.x), print.Size, 1e-6f);
}

TEST(FootPrints, AppearInTheDust) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    const FootPrints_G::Prints& prints = FootPrints().GetPrints();
    ASSERT_TRUE(nib.WalkTo({0, 0, -1}));
    EXPECT_EQ(prints.GetSize(), 0);

    nib.PutAt(Place("DUST") + Vec3f(0.6f, 0, -0.1f), VEC3F_LEFT);
    ASSERT_TRUE(nib.WalkAlong({Place("DUST") + Vec3f(-0.3f, 0, 0.2f), Place("DUST") + Vec3f(0.2f, 0, 0)})) << nib;
    EXPECT_GE(prints.GetSize(), 4);
    play.Look("prints");
    nib.Rest();
    play.Seconds(4.1f);
    EXPECT_EQ(prints.GetSize(), 0);
}

TEST(FootPrints, AreLeftByOneFootAtATimeWhenTheHeroStopsAndStarts) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    const FootPrints_G::Prints& prints = FootPrints().GetPrints();
    nib.PutAt(Place("DUST") + Vec3f(0.9f, 0, 0), VEC3F_LEFT);
    s32 before = 0;
    for (s32 i = 0; i < Play::FramesIn(4); ++i) {
        i % Play::FramesIn(0.8f) < Play::FramesIn(0.48f) ? nib.Steer(VEC3F_LEFT) : nib.LetGo();
        play.Frame();
        EXPECT_LE(prints.GetSize(), before + 1);
        before = prints.GetSize();
    }
    EXPECT_GE(before, 2);
}

TEST(Ribbon, FollowsThePunch) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    DynArray_Z<InGameCreatures_G::Rung> curve;
    nib.CStick(1, 0); // turns the camera to his side
    play.Seconds(0.5f);
    nib.LetGo();
    Strip film(play, "punch", 1);
    nib.Press(Pad::X);
    ASSERT_TRUE(play.Until(
        [&] {
            if (const InGameCreatures_G* ribbon = nib.Agent().GetWeaponTrail()) ribbon->BuildCurve(curve);
            return curve.GetSize() >= 8;
        },
        Play::FramesIn(1)))
        << nib;
    // The ribbon's new end is in front of its old end, and the whole ribbon is near the hero.
    EXPECT_GT((curve.Last().first - curve[0].first) * nib.Front(), 0.02f);
    for (const auto& rung : curve) EXPECT_LT((rung.first - nib.Position()).GetNorm(), 0.3f);
    EXPECT_TRUE(nib.Rest());
}

TEST(Ranks, ACreatureOnTheScreenComesFirst) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    Node_Z *first = FindNode("PEG1"), *second = FindNode("PEG2");
    const auto moverOf = [](Node_Z* peg) { return AgentCast<Creatures_G>(peg->GetAgent().Get())->GetMover(); };
    moverOf(first)->SetMyPos({0, 0, 2.6f});
    moverOf(second)->SetMyPos({0, 0, -2.4f});
    for (const auto& [front, seen, unseen] : {std::tuple(VEC3F_FRONT, first, second), {VEC3F_BACK, second, first}}) {
        nib.PutAt({0, 0, 0}, front);
        play.Seconds(0.3f);
        EXPECT_LT(moverOf(seen)->CloseEnemyNb, moverOf(unseen)->CloseEnemyNb);
        EXPECT_EQ(moverOf(seen)->CloseEnemyNb, 1);
    }
}

TEST(Companion, GlidesFromTheCameraToTheHeroWhileTheGameIsPausedAndFadesAway) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    ASSERT_NE(ScriptMgr().GetMavironMove(), nullptr);
    MavironMove& companion = *ScriptMgr().GetMavironMove();
    const Node_Z& ghost = *companion.GetNode().Get();
    const auto alpha = [&] { return ghost.GetObjectDatas()->GetDfltColor().a; };
    EXPECT_TRUE(ghost.HasFlag(NodeFlag::Hidden));

    Strip film(play, "companion", 6);
    ASSERT_TRUE(play.Run("AddTextInfos 0 102"));
    play.Frame();
    EXPECT_FALSE(ghost.HasFlag(NodeFlag::Hidden));
    EXPECT_LT((ghost.GetWorldTranslation() - nib.Camera().GetWorldTranslation()).GetNorm(), 0.01f);
    EXPECT_LT(alpha(), 0.01f);

    play.Frames(100);
    play.Look("companion_near");
    // The companion follows a point that circles around the hero with a radius of 0.15. It lags behind that point, so
    // its own circle is smaller.
    EXPECT_NEAR(nib.DistanceTo(ghost.GetWorldTranslation()), 0.12f, 0.03f);
    EXPECT_GT(alpha(), 0.4f);

    EXPECT_TRUE(gData.ManipulatorMgr->IsPaused());

    nib.Press(Pad::A);
    play.Seconds(0.5f);
    EXPECT_NEAR(alpha(), 0.25f, 0.05f);
    play.Seconds(0.6f);
    EXPECT_EQ(alpha(), 0);
    EXPECT_TRUE(ghost.HasFlag(NodeFlag::Hidden));
    EXPECT_FALSE(companion.IsMavironActive());
}
