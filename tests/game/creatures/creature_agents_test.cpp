// What all creatures have: a class, orders, sleep, and things that are attached to their bones.
#include "Bones_G.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Hero.h"
#include "Language_Z.h"
#include "Records.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "States_G.h"
#include "TextWriter.h"
#include "UserDefine_Z.h"
#include <gtest/gtest.h>

namespace {
struct Creatures : testing::Test {
    static Friends_G& Peg(const char* name) { return *AgentCast<Friends_G>(FindNode(name)->GetAgent().Get()); }
    static bool IsHidden(const Agent_Z& agent) { return agent.GetNode().Get()->HasFlag(NodeFlag::Hidden); }

    LevelPlay play{"ATTIC"};
    Hero nib{play};
};

/// Letters for what the character can do.
std::string AbilitiesOf(const Player_G& player) {
    // The letter m stands for six abilities at once, so a class that lacks one of them shows no m
    // at all. The letters come in the order of this table, and the rows of the test have to write
    // them so: `mdhr`, not `rmdh`.
    const std::pair<bool, char> all[] = {{player.HasJump() && player.HasDoubleJump() && player.HasBumper() &&
                                              player.HasRope() && player.HasPelo() && player.HasSticky(),
                                          'm'},
                                         {player.HasDash(), 'd'},
                                         {player.HasActionHelpers(), 'h'},
                                         {player.HasChaseAnim(), 'c'},
                                         {player.HasFennimar(), 'p'},
                                         {player.HasFishing(), 'f'},
                                         {player.IsIAControlled(), 'r'}};
    std::string letters;
    for (const auto& [has, letter] : all)
        if (has) letters += letter;
    return letters;
}

TEST_F(Creatures, EachCharacterHasItsClass) {
    const char* const names[] = {"hero", "first", "second", "third"};
    // Gives the strings from 5750 to 5753 names that can be told apart. The rows that expect
    // `NAME` are classes that use none of these.
    for (s32 i = 0; i < 4; ++i) AddString(5750 + i, names[i]);
    const struct {
        std::vector<const char*> classes;
        const char *parent, *abilities, *name;
        State start = State::WAIT;
    } rows[] = {
        {{"P_PELO", "P_PELO_R"}, "Player_G", "mdh", "hero"},
        {{"P_PELO_C"}, "Player_G", "mdc", "NAME"},
        {{"P_PELO_S", "P_PELO_T", "P_P_BUT", "P_P_SWMK", "P_P_SWKN", "P_P_WCCT"}, "Player_G", "d", "NAME"},
        {{"P_P_BKD", "P_P_SOUP"}, "Player_G", "d", "NAME", State::STATIC_WAIT},
        {{"P_FISH"}, "Player_G", "df", "NAME", State::FISHING_WAIT},
        {{"P_TOVAL"}, "P_PELO", "mdh", "first"},
        {{"P_BUNO_M"}, "P_PELO", "mdh", "second"},
        {{"P_AITOVA"}, "P_TOVAL", "mdhr", "first"},
        {{"P_AIBUNO"}, "P_AITOVA", "mdhr", "second"},
        {{"P_AIGAMP"}, "P_AITOVA", "mdhr", "third"},
        {{"P_FENNIM"}, "Player_G", "p", "NAME"},
        {{"P_F_PELO"}, "P_FENNIM", "p", "NAME"},
        {{"P_F_CAKE", "P_F_WASH", "P_F_CREP", "P_F_POTA", "P_PLAT01", "P_SOUP01", "P_P_COL"},
         "P_FENNIM",
         "p",
         "NAME",
         State::STATIC_WAIT},
        {{"P_F_WASH2"}, "P_F_WASH", "p", "NAME", State::STATIC_WAIT},
    };
    for (const auto& row : rows)
        for (const char* cls : row.classes) {
            SCOPED_TRACE(cls);
            const Player_G* player = ScriptMgr().NewAgentOf<Player_G>(Name_Z(cls)).Get();
            ASSERT_TRUE(player);
            // The direct parent, not just any ancestor: P_AIBUNO has P_AITOVA here, and that one
            // has P_TOVAL.
            EXPECT_STREQ(player->GetAgentClass().parent->name, row.parent);
            EXPECT_EQ(AbilitiesOf(*player), row.abilities);
            EXPECT_STREQ(player->namePerso(), row.name);
            EXPECT_EQ(player->GetStartingState(), row.start);
        }
}

TEST_F(Creatures, AFriendTakesItsOrdersFromItsTextUntilItIsReset) {
    Friends_G& peg = Peg("PEG2");
    const Handle_Z<UserDefine_Z> text(gData.ClassMgr->NewObject("UserDefine_Z"));
    LoadRecord(*text.Get(), TextWriter{"GOTONODE BOX 50;WAITFOR 3;GOTONODERAND RUG 0 0.5;AVOIDNODE JUG 80 2;"
                                       "FOLLOWSPLINE ORBIT 80 2.5;FS_CONST ORBIT;RESTART;"});
    peg.GetNode().Get()->SetUserDefine(text.Get()); // as a dummy does when it sends out a creature
    peg.GetCommandsFromUserdefine();
    // The text is gone before an order is looked at, so the orders must already be on the
    // creature's own stack.
    peg.GetNode().Get()->SetUserDefine(nullptr);
    // A reference, so the check after `Reset` sees the same stack emptied.
    const auto& orders = peg.GetMover()->CommandStack;
    using enum CommandType;
    // Some speeds are hundredths in the text: the 50 of GOTONODE becomes 0.5, and the 80 of
    // AVOIDNODE becomes 0.8. WAITFOR keeps its 3 as it is, in the same field. Orders whose text
    // gives no speed get 0.4, and so does FOLLOWSPLINE despite its two numbers.
    const std::pair<CommandType, f32> wanted[] = {{GotoNode, 0.5f},     {WaitFor, 3},
                                                  {GotoAbsPos, 0.4f},   {AvoidNode, 0.8f},
                                                  {FollowSpline, 0.4f}, {FollowSplineConstraint, 0.4f}};
    ASSERT_EQ(orders.GetSize(), 7);
    for (s32 i = 0; i < 6; ++i) EXPECT_EQ(std::pair(orders[i].type, orders[i].speed), wanted[i]) << i;
    EXPECT_EQ(orders[6].type, Restart);
    EXPECT_STREQ(orders[0].name, "BOX");
    const f32 scattered = (orders[2].pos - Place("RUG").Where()).GetNorm();
    // More than 0 shows that the place was scattered at all. In a square with sides of 0.5 around
    // the rug, the corners are 0.25 * 1.414 = 0.354 from the middle, which the limit just admits.
    EXPECT_TRUE(scattered > 0 && scattered < 0.36f) << scattered;

    peg.Reset();
    EXPECT_EQ(orders.GetSize(), 0);
}

TEST_F(Creatures, AFriendGoesInTheOrderedDirectionAndLandsOnItsFeet) {
    CreaturesMove_G& peg = *Peg("PEG1").GetMover();
    const Vec3f start = peg.GetPos();
    nib.PutAt(Place("PEG1") + Vec3f(0.4f, 0, 0), VEC3F_LEFT);
    peg.PCom_AddCommand(true, {.type = CommandType::GotoRelDir, .pos = VEC3F_FRONT, .speed = 0.5f});
    EXPECT_TRUE(play.Until([&] { return peg.GetPos().z > start.z + 0.1f; }));

    peg.PCom_AddCommand(true, {.type = CommandType::Say});
    peg.ForceCurrentState(State::JUMP);
    // It has to be seen in the air first. Otherwise the next wait could end with a creature that
    // never left the floor.
    EXPECT_TRUE(play.Until([&] { return peg.GetPos().y > start.y + 0.1f; }));
    EXPECT_TRUE(play.Until([&] { return peg.CurrentState == State::WAIT; }));
    EXPECT_NEAR(peg.GetPos().y, start.y, 0.01f);
}

TEST_F(Creatures, ASleepingCreatureIsHiddenAndWakesAsNew) {
    Friends_G& peg = Peg("PEG1");
    const s32 awake = Creatures_G::instances.GetSize();
    // Lowered so that a life of 1 after waking shows a fresh start and not a life that was kept.
    peg.Life = 0.5f;
    peg.Sleep();
    nib.PutAt(Place("PEG1") + Vec3f(0.4f, 0, 0), VEC3F_LEFT);
    play.Seconds(0.2f);
    EXPECT_TRUE(IsHidden(peg));
    EXPECT_FALSE(peg.GetMover()->IsActive()) << "even where the hero looks";
    EXPECT_EQ(Creatures_G::instances.GetSize(), awake - 1);

    // With `true`, this function hides all creatures except players. With `false`, it shows only those that it has
    // hidden.
    Creatures_G::HideAllCreaturesForRtc(true);
    EXPECT_TRUE(IsHidden(Peg("PEG2")));
    EXPECT_FALSE(IsHidden(nib.Agent()));
    Creatures_G::HideAllCreaturesForRtc(false);
    EXPECT_FALSE(IsHidden(Peg("PEG2")));
    // It was already hidden when the others were hidden, so showing them again leaves it alone.
    // The lines below repeat this with a creature that is awake but hidden by `HideCreature`.
    EXPECT_TRUE(IsHidden(peg));
    Peg("PEG2").HideCreature();
    Creatures_G::HideAllCreaturesForRtc(true);
    Creatures_G::HideAllCreaturesForRtc(false);
    EXPECT_TRUE(IsHidden(Peg("PEG2"))) << "it was hidden before";

    peg.WakeUp();
    play.Frames(5);
    EXPECT_FALSE(IsHidden(peg));
    EXPECT_EQ(peg.GetMover()->CurrentState, State::WAIT);
    EXPECT_EQ(peg.Life, 1);
    EXPECT_EQ(Creatures_G::instances.GetSize(), awake);
}

TEST_F(Creatures, AThingOnABoneFollowsItAndHidesWithItsCreature) {
    Player_G& hero = nib.Agent();
    const Name_Z chip("CHIP");
    // Each of these two calls has one half that works further down: the chip as the object, and
    // Link as the bone. So it is the other half that gets them refused.
    hero.AddLinkedObject(Bone::Tongue, chip);
    hero.AddLinkedObject(BoneId::Link, Name_Z("NOTHING"));
    EXPECT_EQ(hero.LinkedObjects.GetSize(), 0);
    play.TakeComplaints();

    hero.AddLinkedObject(BoneId::Link, chip);
    ASSERT_EQ(hero.LinkedObjects.GetSize(), 1);
    ASSERT_TRUE(nib.WalkTo({0.6f, 0, -1.5f}));
    EXPECT_FALSE(hero.IsLinkedObjectHidden(chip));
    // Measured after a walk, so a chip that had stayed at its first place would be far off. It has
    // to be about 0.07 ahead of him, along his front, and 0.13 up.
    const Vec3f offset = hero.LinkedObjects[0].Node.Get()->GetWorldTranslation() - nib.Position();
    EXPECT_NEAR(offset * nib.Front(), 0.07f, 0.03f);
    EXPECT_NEAR(offset.y, 0.13f, 0.03f);

    // Showing the creature again doesn't bring the chip back. It has to be added once more, and
    // this shows the one that is there instead of making a second.
    hero.HideCreature();
    hero.UnHideCreature();
    play.Frames(2);
    EXPECT_TRUE(hero.IsLinkedObjectHidden(chip));
    hero.AddLinkedObject(BoneId::Link, chip);
    EXPECT_FALSE(hero.IsLinkedObjectHidden(chip));
    EXPECT_EQ(hero.LinkedObjects.GetSize(), 1);
}

// Lower than the 0.3 from which the hero is dropped below, so that he comes down on top of it.
class SmallOne : public Friends_G {
    AGENT_Z(SmallOne, Friends_G);
    f32 GetPersoHeight() const override { return 0.2f; }
};

TEST_F(Creatures, TheHeroSlidesOffASmallCreatureThatHeLandsOn) {
    // The class has to be known before an agent can be created by its name.
    RegisterAgents<SmallOne>();
    const Agent_ZHdl created =
        nib.Agent().GetGame().Get()->CreateAgentForSystemObject(Name_Z("NIB"), Name_Z("SmallOne"), 0);
    const SmallOne* small = AgentCast<SmallOne>(created.Get());
    ASSERT_TRUE(small);
    const Vec3f place(0, 0, -1);
    small->GetMover()->SetMyFuturePos(place);

    // The 0.01 to the side gives the slide a direction: he has to end further along +X, on the
    // floor, and still close by.
    nib.PutAt(place + Vec3f(0.01f, 0.3f, 0));
    ASSERT_TRUE(play.Until([&] { return nib.Mover().RepulsedTime > 0; }, 25)) << nib;
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_NEAR(nib.Position().y, 0, 0.01f);
    EXPECT_GT(nib.Position().x, 0.09f);
    EXPECT_LT(nib.DistanceTo(place), 0.4f);
}
} // namespace
