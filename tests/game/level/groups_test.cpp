/*
 * Plays the GARDEN level and checks how groups of creatures react to Nib. The fixture's helpers go
 * from a zone's name to its members and on to their movers; Count is the loop beneath Shown,
 * AtLeast, Nearest and Stir. A typical test places or steers him, lets frames run until enough
 * members reach a state, and then compares positions, health or visibility. Some tests first call
 * Regroup to rebuild the PODS zone with another class and other numbers. The order of steps
 * matters, since health and positions carry over from one step to the next.
 */
#include "AntSwarmGroupTriggerZone_G.h"
#include "DVXGameMgr_G.h"
#include "GameParticleMgr_G.h"
#include "Groups.h"
#include "NibPlay.h"
#include "PigeonGroupTriggerZone_G.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "Strip.h"
#include "SwarmMeanGroupTriggerZone_G.h"

using testing::HasSubstr;

namespace {

using Member = CreaturesGroupMove_G;

struct Groups : NibPlay {
    Groups() : NibPlay("GARDEN") {}

    static Member& Of(const char* zone, s32 index) { return *ZoneOf(zone).GetMembers()[index].Get()->GetMover(); }
    // Adds up what the callback answers, so a bool counts matches. A callback that ends in ", 0"
    // adds nothing and turns this into a plain loop over the movers, as in Nearest and Stir.
    template <class Matches>
    static s32 Count(const char* zone, Matches matches) {
        s32 count = 0;
        for (const GroupAgent_GHdl& member : ZoneOf(zone).GetMembers()) count += matches(*member.Get()->GetMover());
        return count;
    }
    static s32 Count(const char* zone, MemberState state) {
        return Count(zone, [&](const Member& member) { return member.TestState(state); });
    }
    static s32 Shown(const char* zone) {
        return Count(zone, [](const Member& member) { return !member.IsNodeFlag(NodeFlag::Hidden); });
    }
    // Lets the game run until enough members are in the state, and answers false if the time runs
    // out first.
    bool AtLeast(s32 count, const char* zone, MemberState state, f32 seconds = 3) {
        return play.Until([&] { return Count(zone, state) >= count; }, Play::FramesIn(seconds));
    }
    // The search starts at 100, so that is also the answer for a zone without members.
    f32 Nearest(const char* zone) const {
        f32 nearest = 100;
        Count(zone, [&](const Member& member) { return nearest = Min(nearest, nib.DistanceTo(member.GetPos())), 0; });
        return nearest;
    }
    /// Whether any member moves, once the zone has had time to notice the player.
    bool Stir(const char* zone) {
        play.Seconds(1.1f);
        std::vector<Vec3f> before;
        // The positions are stored in the order of GetMembers(). The comparison below looks them
        // up by GetMemberIndex(), so both orders must agree.
        Count(zone, [&](const Member& member) { return before.push_back(member.GetPos()), 0; });
        play.Seconds(0.3f);
        // The comparison is exact, so the smallest step counts as moving. A member that merely
        // turns on the spot doesn't count.
        return Count(zone, [&](const Member& member) { return member.GetPos() != before[member.GetMemberIndex()]; }) >
               0;
    }
    /// Puts Nib in front of a member, facing it, on the side that is surely in its zone.
    void PutBefore(const Member& member, f32 distance) {
        // The front points from the zone's middle towards the member along z. Stepping back from
        // the member against it brings Nib nearer to the middle, not out over the border.
        const Vec3f front = member.GetPos().z > member.GetZone()->GetPosition().z ? VEC3F_FRONT : VEC3F_BACK;
        nib.PutAt(member.GetPos() - front * distance, front);
    }
    /// Waits until he is bitten. Answers how near the nearest member is then.
    f32 WaitForBite(const char* zone) {
        const auto bitten = [&] { return Mover()->HasEvent(CreatureEvent::Blow); };
        // If no bite comes within six seconds the test fails here but goes on, and the caller
        // still gets a distance.
        EXPECT_TRUE(play.Until(bitten, Play::FramesIn(6))) << nib;
        return Nearest(zone);
    }
    Game_Z& Game() const { return *nib.Agent().GetGame().Get(); }
};

/// Which of a figure's meshes are hidden, one bit for each.
u32 HiddenMeshes(const GroupAgent_GHdl& member) {
    const Skel_Z& body = *Skel_Z::Of(member.Get()->GetNode().Get());
    u32 hidden = 0;
    // The first mesh is bit 0, so a figure whose meshes 0 and 2 are hidden gives 5. The mask has
    // room for 32 meshes.
    for (s32 i = 0; i < body.GetNbOtherDatas(); ++i)
        hidden |= u32(body.GetOtherDatas(i)->HasFlag(ObjectDataFlag::Hidden)) << i;
    return hidden;
}

const Vec3f BeforeTheAnts(1.4f, 0, 2.55f);

TEST_F(Groups, CrawlersMoveNearTheHeroStandStillFartherAwayAndThenVanish) {
    Begin(BeforeTheAnts);
    EXPECT_TRUE(Stir("ANTS"));
    play.Look("ants");
    EXPECT_EQ(Count("ANTS", [](const Member& ant) { return ZoneOf("ANTS").GetBox().Inside(ant.GetPos()); }), 8);
    // At this distance the ants must stop but stay visible. The next place is farther off, and
    // there they must vanish.
    nib.PutAt({1.85f, 0, -0.4f});
    EXPECT_FALSE(Stir("ANTS"));
    EXPECT_EQ(Shown("ANTS"), 8);

    // The free ants aren't among GetMembers(), so Shown() doesn't count them. One of them is
    // therefore checked through its own node.
    const Node_Z& freeAnt = *ZoneOf<AntSwarmGroupTriggerZone_G>("ANTS").GetFreeAnts()[2].Get()->GetNode().Get();
    nib.PutAt({-4, 0, 0});
    play.Seconds(0.4f);
    EXPECT_EQ(Shown("ANTS"), 0);
    EXPECT_TRUE(freeAnt.HasFlag(NodeFlag::Hidden));

    // The mission that owns the zone can show the ants. If the hero is far away, they are soon hidden again. The
    // mission can also hide them. Then they stay hidden, even when he comes near.
    ZoneOf("ANTS").HideManagement(false);
    // No frame has run since the call, so the ants must be shown at once. The wait that follows
    // gives the zone time to hide them again, because Nib is still far away.
    EXPECT_FALSE(freeAnt.HasFlag(NodeFlag::Hidden));
    play.Seconds(1.1f);
    EXPECT_EQ(Shown("ANTS"), 0);
    ZoneOf("ANTS").HideManagement(true);
    nib.PutAt(BeforeTheAnts);
    EXPECT_FALSE(Stir("ANTS"));
    EXPECT_EQ(Shown("ANTS"), 0);
    // A reset must not undo what the mission has hidden. Only the later HideManagement(false) lets
    // the ants stir again.
    ASSERT_TRUE(play.Run("ResetGame 1"));
    EXPECT_EQ(Shown("ANTS"), 0);
    ZoneOf("ANTS").HideManagement(false);
    nib.PutAt(BeforeTheAnts);
    EXPECT_TRUE(Stir("ANTS"));
}

TEST_F(Groups, AntsCarryFoodAndBiteAHeroWhoComesOnFoot) {
    const auto& ants = ZoneOf<AntSwarmGroupTriggerZone_G>("ANTS");
    // A set bit is a hidden mesh, so ants with different loads have different masks. Ant 0 must
    // match ant 2, and a free ant hides whatever either of the two hides, so it carries neither
    // load.
    const u32 bread = HiddenMeshes(ants.GetMembers()[2]), bacon = HiddenMeshes(ants.GetMembers()[3]);
    EXPECT_TRUE(bread && bacon && bread != bacon);
    EXPECT_EQ(HiddenMeshes(ants.GetMembers()[0]), bread);
    EXPECT_EQ(HiddenMeshes(ants.GetFreeAnts()[0]), bread | bacon);

    Begin(BeforeTheAnts);
    const s32 health = Health();
    Strip film(play, "ants_bite", 8);
    nib.SteerTo("ANTS", 0.5f);
    ASSERT_TRUE(AtLeast(4, "ANTS", MemberState::Attacking));
    WaitForBite("ANTS");
    nib.LetGo();
    // The bite must cost exactly one point. The blow may be seen some frames before the health
    // drops, hence the short wait.
    EXPECT_TRUE(play.Until([&] { return Health() == health - 1; }, 20));
    nib.PutAt(BeforeTheAnts);
    // Once he is gone, all eight ants must have given up the attack, not just the four that were
    // waited for.
    EXPECT_TRUE(AtLeast(8, "ANTS", MemberState::Crawling));
}

TEST_F(Groups, TheBallCrushesTheAntsInItsWay) {
    Begin(Place("PICNIC_YARN") + VEC3F_BACK * 0.5f);
    nib.SteerTo("PICNIC_YARN");
    nib.Press(Pad::A);
    ASSERT_TRUE(Reaches(State::LANDBALL, 60)) << nib;
    const s32 health = Health();
    Strip film(play, "ants_ball", 6);
    const Member& ant = Of("ANTS", 3);
    // The ant may move, so the direction is set anew in each frame. The loop ends when the ant is
    // crushed or after 300 frames, and the assertion below tells the two apart.
    for (s32 frame = 0; frame < 300 && !ant.IsCrushed(); ++frame, play.Frame()) nib.SteerTo(ant.GetPos(), 0.6f);
    ASSERT_TRUE(ant.IsCrushed()) << nib;
    EXPECT_LT(nib.DistanceTo(ant.GetPos()), 0.22f);
    EXPECT_TRUE(ant.GetAgent().Get()->GetSoundIsPlaying(Sound::Dying));
    // The effect is looked up by its name together with the ant's node, so the same effect on
    // another ant wouldn't satisfy this.
    EXPECT_TRUE(ParticleMgr()->IsPlayingParticlesAgent(
        GameParticleMgr_G::Request(Name_Z("FX_BreakAnts"), ant.GetNode().Get())));
    nib.LetGo();
    play.Seconds(0.5f);
    // The crushed ant stays visible at first, for its sound and its effect, and must be hidden
    // half a second later.
    EXPECT_TRUE(ant.IsNodeFlag(NodeFlag::Hidden));
    EXPECT_EQ(Count("ANTS", MemberState::Attacking), 0);
    EXPECT_EQ(Health(), health);
}

TEST_F(Groups, AntsGoBackToWorkWhenTheyHaveBeatenTheHero) {
    Begin(BeforeTheAnts);
    // Health() gives access to the stored value itself. With one point left, the next bite beats
    // him.
    Health() = 1;
    nib.SteerTo("ANTS", 0.5f);
    WaitForBite("ANTS");
    nib.LetGo();
    ASSERT_TRUE(Reaches(State::CHECKPOINT, 600)) << nib;
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    // He didn't walk out of the zone but was taken to the checkpoint. The zone must still notice
    // that he has left, or the ants would go on attacking.
    EXPECT_FALSE(ZoneOf("ANTS").IsPlayerIn());
    Begin(BeforeTheAnts);
    EXPECT_TRUE(AtLeast(8, "ANTS", MemberState::Crawling));
}

TEST_F(Groups, MembersAndFiguresTakeTheLightOfThePlaceWhereTheyStart) {
    Begin({1.75f, 0, 5.1f});
    play.Seconds(1.1f);
    const LightData_Z* shade = FindNode("IN_THE_SHADE")->GetLight();
    // The pointers are compared, so the member must use the very light of the shaded node and not
    // merely an equal one.
    EXPECT_EQ(Of("EARWIGS", 4).GetNode().Get()->GetLight(), shade);
    // The same must hold for a figure that is created during play with the zone's node as its
    // place.
    const Agent_ZHdl figure = Game().CreateAgentForSystemObject(Name_Z("POD"), Name_Z("LightVolAnimatedAgent_Z"), 0,
                                                                ZoneOf("EARWIGS").GetNode());
    EXPECT_EQ(figure.Get()->GetNode().Get()->GetLight(), shade);
}

TEST_F(Groups, AntsDontChaseAnInvisibleHeroButStillBite) {
    Shop& shop = Profile().GetShop();
    shop.BuyAll();
    shop.SetActive(Cheat::Stealth, true);
    Begin(BeforeTheAnts);
    play.Seconds(1);
    // The ants won't come to him now, so he is put right in front of one. The bite must then
    // happen without a member in the attacking state, which the last line checks.
    PutBefore(Of("ANTS", 0), 0.2f);
    EXPECT_LT(WaitForBite("ANTS"), 0.25f);
    EXPECT_EQ(Count("ANTS", MemberState::Attacking), 0);
}

TEST_F(Groups, PodsStandAndSnapAndStayAwayUntilAResetOnceTheyAreCrushed) {
    // The first number is the count of members, so this zone has a single pod, and index 0 is the
    // whole group.
    Regroup("PODS", "SwarmClamsGroupTriggerZone_G", "FIRST_POD", {1}, {1.6f, 1.4f, 1.6f});
    Begin({-1.75f, 0, 4.4f});
    EXPECT_TRUE(Stir("PODS"));
    const Member& pod = Of("PODS", 0);
    PutBefore(pod, 0.2f);
    ASSERT_TRUE(AtLeast(1, "PODS", MemberState::Attacking));
    // Stir() compares positions only, so the pod may turn towards him here while it stands.
    EXPECT_FALSE(Stir("PODS"));
    // Both vectors have length one, so their product is the cosine of the angle between them.
    // Below -0.9 the two face each other to within about 26 degrees.
    EXPECT_LT((pod.GetRot() * VEC3F_FRONT) * nib.Front(), -0.9f) << "the pod has turned to him";
    // At a distance of 0.2 he hasn't been bitten yet. He has to come closer for that, as the next
    // lines show.
    EXPECT_EQ(nib.GetState(), State::WAIT);
    nib.SteerTo(pod.GetPos(), 0.4f);
    EXPECT_LT(WaitForBite("PODS"), 0.15f);

    // With this flag set, a pod as near as 0.1 gets crushed. It is cleared again below so that the
    // later steps run under normal conditions.
    ScriptMgr().DangerFlag = true;
    PutBefore(pod, 0.1f);
    ASSERT_TRUE(play.Until([&] { return Shown("PODS") == 0; }, 20));
    EXPECT_TRUE(pod.GetAgent().Get()->GetSoundIsPlaying(Sound::Dying));
    ScriptMgr().DangerFlag = false;
    // Both calls must report success, yet showing the group again must not bring back a crushed
    // pod. That takes the reset further down.
    EXPECT_TRUE(ZoneOf("PODS").HideGroupMove() && ZoneOf("PODS").UnHideGroupMove());
    EXPECT_EQ(Shown("PODS"), 0);

    Game().Reset();
    EXPECT_EQ(Shown("PODS"), 1);
    EXPECT_EQ(Count("PODS", MemberState::Crawling), 1);
}

TEST_F(Groups, AResetLeavesEveryGroupWhereItLivesAndMoving) {
    Game().Reset();
    // Counts the members outside their zone's box, so 0 means that none was left astray.
    for (const char* zone : {"ANTS", "PODS", "EARWIGS", "SPARROWS"})
        EXPECT_EQ(Count(zone, [&](const Member& member) { return !ZoneOf(zone).GetBox().Inside(member.GetPos()); }), 0);
    for (const char* zone : {"ANTS", "BEES", "SPARROWS"})
        for (const GroupAgent_GHdl& member : ZoneOf(zone).GetMembers())
            EXPECT_TRUE(member.Get()->GetPlayer().Get()->GetLayer(0).animation.IsValid()) << zone;
    play.Seconds(1);
    Begin({-1.75f, 0, 4.55f});
    EXPECT_TRUE(Stir("PODS"));
    play.Look("pods");
}

TEST_F(Groups, EarwigsAttackTheHeroButFleeFromTheLanternAsFarAsTheBrick) {
    Begin({1.75f, 0, 5.1f});
    play.Look("earwigs");
    nib.SteerTo("EARWIGS", 0.4f);
    ASSERT_TRUE(AtLeast(5, "EARWIGS", MemberState::Attacking));
    EXPECT_LT(WaitForBite("EARWIGS"), 0.15f);
    nib.LetGo();
    play.Frames(10);
    // He must have come to rest before his position is judged, as he may still be moving from the
    // blow.
    ASSERT_TRUE(nib.Rest());
    EXPECT_FALSE(ZoneOf("EARWIGS").GetBox().Inside(nib.Position())) << "he is thrown out of the shade " << nib;

    Begin(Place("LANTERN") + VEC3F_BACK * 0.17f);
    nib.Press(Pad::X);
    ASSERT_TRUE(Reaches(State::CARRYWAIT));
    const s32 health = Health();
    Strip film(play, "earwigs_flee", 16);
    ASSERT_TRUE(nib.WalkAlong({{2.3f, 0, 5}, {2.3f, 0, 5.8f}})) << nib;
    // Nib carries the lantern into the shade, and the whole group of ten must flee, not just those
    // nearest to him.
    EXPECT_EQ(Count("EARWIGS", MemberState::Fleeing), 10);
    f32 fastest = 0;
    const auto& zone = ZoneOf<SwarmMeanGroupTriggerZone_G>("EARWIGS");
    // Checks the earwigs in each frame for three seconds, since one that crosses the brick or
    // leaves the box for a moment would go unnoticed at the end.
    for (s32 frame = 0; frame < Play::FramesIn(3); ++frame, play.Frame())
        Count("EARWIGS", [&](const Member& earwig) {
            const Vec3f at = earwig.GetPos(), fromBrick = at - Place("GARDEN_BRICK").Where();
            EXPECT_TRUE(zone.GetDangerBox().Inside(at));
            // The brick's forbidden area is 0.2 wide and 0.6 deep around its centre. Height plays
            // no part.
            EXPECT_FALSE(std::abs(fromBrick.x) < 0.1f && std::abs(fromBrick.z) < 0.3f);
            // Keeps the highest speed seen by any earwig. The comma makes the callback answer 0.
            return fastest = Max(fastest, earwig.GetSpeed().GetNorm()), 0;
        });
    EXPECT_GT(fastest, 0.29f);
    EXPECT_GT(Nearest("EARWIGS"), 0.5f);
    EXPECT_EQ(Health(), health);
    // The step from x 0.9 to 0.7 leads into the brick and is barred. The step from 1.2 to 1.1
    // stays outside and is free.
    EXPECT_TRUE(zone.IsBarred({0.9f, 0, 6.4f}, {0.7f, 0, 6.4f}));
    EXPECT_FALSE(zone.IsBarred({0.7f, 0, 6.4f}, {0.7f, 0, 6.41f})) << "an earwig that is in there may walk on";
    EXPECT_FALSE(zone.IsBarred({1.2f, 0, 6.4f}, {1.1f, 0, 6.4f}));

    // When Nib puts the lantern down and takes it up again, the zone must not list it twice. Otherwise the earwigs
    // would still fear the lantern after he has carried it away.
    nib.Press(Pad::B);
    play.Seconds(1.5f);
    nib.Press(Pad::X);
    ASSERT_TRUE(Reaches(State::CARRYWAIT)) << nib;
    ASSERT_TRUE(nib.WalkTo({1.6f, 0, 4.7f})) << nib;
    // Nib has carried the lantern out of the zone, so neither the thing to flee from nor anybody
    // inside may be left on record.
    EXPECT_FALSE(zone.GetDangerFlee().IsValid());
    EXPECT_FALSE(zone.GetInside().HasAnybody());
}

TEST_F(Groups, BeesBuzzAroundTheHeroAndRestOnTheFlowers) {
    Begin({0, 0, 3.9f});
    Strip film(play, "bees", 20);
    ASSERT_TRUE(AtLeast(1, "BEES", MemberState::Hovering, 5));
    // The same bee must meet all three conditions: it hovers, is within 0.45 of him and is lower
    // than 0.35.
    const auto circles = [&](const Member& bee) {
        return bee.TestState(MemberState::Hovering) && nib.DistanceTo(bee.GetPos()) < 0.45f && bee.GetPos().y < 0.35f;
    };
    EXPECT_TRUE(play.Until([&] { return Count("BEES", circles) > 0; }));
    play.Look("bees_near");

    nib.PutAt({0, 0, 2.9f});
    ASSERT_TRUE(AtLeast(1, "BEES", MemberState::Perched, 15));
    play.Frames(3);
    EXPECT_EQ(Count("BEES", MemberState::Hovering), 0);
    const auto sips = [](const Member& bee) {
        // The distance covers height too, so a bee that flies above the flower doesn't count as
        // sipping.
        const auto at = [&](const char* flower) { return (Place(flower).Where() - bee.GetPos()).GetNorm() < 0.03f; };
        return at("NECTAR1") || at("NECTAR2") || at("NECTAR3") || at("NECTAR4");
    };
    EXPECT_GE(Count("BEES", sips), 1);
}

TEST_F(Groups, SparrowsWaitOnTheHedgeWhileTheHeroIsThere) {
    const auto& flock = ZoneOf<PigeonGroupTriggerZone_G>("SPARROWS");
    Begin({-0.35f, 0, 2.7f}, VEC3F_LEFT);
    EXPECT_EQ(Count("SPARROWS", MemberState::Eating), 4);
    play.Look("sparrows");
    Strip film(play, "sparrows_fly", 8);
    nib.WalkTo({-0.8f, 0, 2.7f});
    ASSERT_TRUE(AtLeast(4, "SPARROWS", MemberState::AtRefuge));
    // Members count from 0 and the twigs from 1, so sparrow 3 belongs on TWIG4.
    EXPECT_LT((Of("SPARROWS", 3).GetPos() - Place("TWIG4").Where()).GetNorm(), 0.05f);

    nib.PutAt({-0.35f, 0, 2.7f}, VEC3F_LEFT);
    ASSERT_TRUE(AtLeast(4, "SPARROWS", MemberState::FlyingBack));
    // He comes back while the sparrows are in the air. They must break off the return within five
    // frames instead of landing beside him.
    nib.PutAt({-0.8f, 0, 2.7f}, VEC3F_LEFT);
    EXPECT_TRUE(play.Until([&] { return Count("SPARROWS", MemberState::FlyingBack) == 0; }, 5));
    nib.PutAt({-0.35f, 0, 2.7f}, VEC3F_LEFT);
    ASSERT_TRUE(AtLeast(4, "SPARROWS", MemberState::Eating));
    EXPECT_LT((Of("SPARROWS", 1).GetPos() - flock.GetPerch(1)).GetNorm(), 0.05f);
}

TEST_F(Groups, NeighboursPushEachOtherApartButNotFromOnePoint) {
    // The count is cut to a whole number, so 3.7 gives three members.
    Regroup("PODS", "SwarmGroupTriggerZone_G", "FIRST_POD", {3.7f});
    auto& zone = ZoneOf<SwarmGroupTriggerZone_G>("PODS");
    ASSERT_EQ(zone.GetMembers().GetSize(), 3);
    const auto measure = [&](f32 apart, f32 dt) {
        // Member 0 stands at the origin, member 2 at the given distance from it along x, and
        // member 1 five units away, out of reach of both.
        for (s32 i = 0; i < 3; ++i) Of("PODS", i).ResetPosAndRot({i == 1 ? 5 : i == 2 ? apart : 0, 0, 0}, QUAT_NULL);
        zone.pairsUpdated = false;
        zone.UpdateLigne(dt);
    };
    // A step of 100 seconds makes the update due whatever time has gathered before.
    measure(0.15f, 100);
    EXPECT_EQ(zone.GetSeparation(0, 0.3f), Vec3f(-0.05f, 0, 0));
    // The second argument limits the push. Members 0 and 2 are pushed by 0.05 in opposite
    // directions, and here that is cut to 0.02.
    EXPECT_EQ(zone.GetSeparation(2, 0.02f), Vec3f(0.02f, 0, 0));
    EXPECT_EQ(zone.GetSeparation(1, 0.3f), VEC3F_NULL);
    measure(0, 0.15f);
    EXPECT_EQ(zone.GetSeparation(0, 0.3f), Vec3f(-0.05f, 0, 0)) << "the next update isn't due yet";
    // The earlier 0.15 wasn't enough, but with this 0.1 the update is due. Two members on one
    // point have no direction between them, so the push must be zero. NaN would fail the
    // comparison as well.
    measure(0, 0.1f);
    EXPECT_EQ(zone.GetSeparation(0, 0.3f).GetNorm2(), 0);
}

TEST_F(Groups, AZoneThatIsSetUpWronglyIsReported) {
    const struct {
        const char *cls, *link;
        f32 count;
        s32 members;
        const char* complaint;
    } cases[] = {
        {"AntSwarmGroupTriggerZone_G", "", 5, 0, "isn't a GroupAgent_G"},
        {"SwarmMeanGroupTriggerZone_G", "LANTERN", 5, 0, "isn't a GroupAgent_G"},
        {"HoveringGroupTriggerZone_G", "FIRST_ANT", 5, 0, "belongs to another group"},
        {"PigeonGroupTriggerZone_G", "FIRST_POD", 5, 0, "no perch"},
        {"GroupTriggerZone_G", "FIRST_POD", 1e30f, 1, "too many"},
    };
    Begin({-1.75f, 0, 5.2f});
    for (const auto& wrong : cases) {
        // The expected number is 0 where the group can't be built. For the huge count one member
        // remains.
        EXPECT_EQ(Regroup("PODS", wrong.cls, wrong.link, {wrong.count, 2}).GetMembers().GetSize(), wrong.members);
        play.Frames(3);
        const std::string log = play.TakeComplaints();
        EXPECT_THAT(log, testing::AllOf(HasSubstr(FindNode("PODS")->GetDebugName()), HasSubstr(wrong.complaint)));
        // Three frames have run, so exactly one line means that the complaint isn't repeated in
        // each frame. It also shows that nothing is left over from the case before.
        EXPECT_EQ(std::ranges::count(log, '\n'), 1) << log;
    }
}

TEST_F(Groups, AZoneThatIsRemovedDuringAnAttackRemovesItsMembers) {
    Begin(BeforeTheAnts);
    nib.SteerTo("ANTS", 0.5f);
    ASSERT_TRUE(AtLeast(1, "ANTS", MemberState::Attacking));
    const s32 agents = Game().GetNodeAgents().GetSize(), health = Health();
    Game().ReleaseAgent(FindNode("ANTS"));
    // The zone itself goes, with seven of its eight members and three further agents, which makes
    // 11.
    EXPECT_EQ(Game().GetNodeAgents().GetSize(), agents - 1 - 7 - 3);
    nib.LetGo();
    // The FIRST_ANT node must outlast the zone, since he is put there. Nothing may bite him any
    // more, and leaving the level must still work.
    nib.PutAt("FIRST_ANT");
    play.Seconds(0.8f);
    EXPECT_EQ(Health(), health);
    EXPECT_TRUE(play.GoTo("STUDY"));
}

} // namespace
