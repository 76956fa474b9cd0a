// Skeletons, skins and levels of detail, without drawing them.
#include "AnimationManager_Z.h"
#include "DrawInfo_Z.h"
#include "ExpectInvariant.h"
#include "Figure.h"
#include "Lod_Z.h"
#include "Records.h"
#include "SkinGC_Z.h"
#include "VectorMatchers.h"
#include "World.h"

using testing::HasSubstr;

namespace {

const Quat QuarterAboutZ(0, 0, 0.70710678f, 0.70710678f); // up turns to -x
constexpr ColMasks Bones{ColKind::Lod | ColKind::BoneBoxes | ColKind::BoneSpheres | PrimitiveFlag::Solid};
constexpr ColMasks OwnShapes{ColKind::Lod | PrimitiveFlag::Solid};

// `arm` describes the figure and Show puts it on a node, so a test changes `arm` first. Each call
// makes one more node, with a pose of its own.
struct Figures : testing::Test {
    World world;
    Figure arm;

    Node_Z& Show(const Vec3f& place = VEC3F_NULL) { return arm.Show(world.AddNode("ARM", nullptr, place)); }
    // The name has to exist: FindNodeByName gives null for a bone that the skeleton lacks, and
    // that isn't checked here.
    static BoneNode_Z& Bone(const Node_Z& node, const char* name) {
        return *Skel_Z::Of(&node)->FindNodeByName(Name_Z(name));
    }
    // Sets the rotation instead of adding to it, so bending a bone twice still gives a quarter
    // turn. The update is needed because the bones below get their world places from this one.
    static void Bend(const Node_Z& node, const char* bone) {
        Bone(node, bone).SetRotation(QuarterAboutZ);
        Skel_Z::Of(&node)->Update();
    }
    /// The vertices of the bent skin; empty when it can't be bent.
    static std::vector<Vec3f> Vertices(const Node_Z& node) {
        auto& skin = static_cast<SkinGC_Z&>(*Lod_Z::Of(&node)->GetLevel(0));
        auto& skeleton = static_cast<SkelGC_Z&>(*Skel_Z::Of(&node));
        const auto& mesh = static_cast<MeshGC_Z&>(*skin.GetMesh(0));
        std::vector<Vec3f_S16_Z> packed(size_t(mesh.GetColVertices().GetSize()));
        s8 normal[3];
        // Has to come before CalcSkin, which bends the vertices by the bones' matrices.
        skeleton.UpdateMatrices();
        std::vector<Vec3f> vertices;
        // The skin's vertices are 16-bit numbers on a scale that is Finer times larger, so they
        // are scaled back here.
        if (skin.CalcSkin(skeleton, 0, mesh, packed.data(), normal))
            for (const Vec3f_S16_Z& vertex : packed) vertices.push_back(vertex.Get() / SkinWriter::Finer);
        return vertices;
    }
    static ColLineResult_Z Cast(Node_Z& node, const Vec3f& from, const Vec3f& to, ColMasks masks) {
        ColLineResult_Z hit;
        node.GetObject()->GetCollisionLines(&node, node.GetObjectDatas(), Segment_Z(from, to), hit, masks);
        return hit;
    }
    Node_Z& AddGround(const char* name, const LightValues_Z& light) {
        Node_Z& ground = world.AddNode(name);
        ground.SetLight(LightData_ZHdl(world.Create("LightData_Z", name)).Get());
        ground.GetLight()->Values = light;
        return ground;
    }
};

} // namespace

TEST_F(Figures, EachHasItsOwnPoseUntilItIsReset) {
    Node_Z &waving = Show(), &still = Show();
    Bend(waving, "ELBOW");
    // ELBOW lies at the origin. HAND rests at 0 1 0 and swings to -1 0 0; THUMB rests at 1 0 0 and
    // swings to where HAND was.
    EXPECT_THAT(Bone(waving, "HAND").GetWorldTranslation(), IsAt(-1, 0, 0));
    EXPECT_THAT(Bone(waving, "THUMB").GetWorldTranslation(), IsAt(0, 1, 0));
    EXPECT_THAT(Bone(still, "HAND").GetWorldTranslation(), IsAt(0, 1, 0));
    const s32 sleeve = gData.AnimMgr->GetMaterialByName(Name_Z("SLEEVE"));
    EXPECT_NE(Skel_Z::Of(&waving)->GetMaterial(sleeve), Skel_Z::Of(&still)->GetMaterial(sleeve));

    Skel_Z& skeleton = *Skel_Z::Of(&waving);
    const s32 fist = gData.AnimMgr->GetMeshByName(Name_Z("FIST"));
    skeleton.SetMorphWeight(fist, 1);
    EXPECT_EQ(skeleton.GetMorphTargetObject(fist).Weight, 1);
    // A collection in between shows that Reset still has the rest pose to go back to.
    world.Collect();
    skeleton.Reset();
    skeleton.Update();
    EXPECT_THAT(Bone(waving, "HAND").GetWorldTranslation(), IsAt(0, 1, 0));
    EXPECT_EQ(skeleton.GetMorphTargetObject(fist).Weight, 0);
}

TEST_F(Figures, ACopyForWhichThereIsLittleRoomLacksPartsButIsHarmless) {
    for (s32 i = 0; i < 50; ++i) arm.skeleton.morphs.push_back("FACE" + std::to_string(i));
    Skel_Z& skeleton = *Skel_Z::Of(&Show());
    const s32 fist = gData.AnimMgr->GetMeshByName(Name_Z("FIST"));
    const ExpectInvariant outOfMemory;
    bool isWhole = false;
    // Tries 160 amounts of room, from 0 to 7950 in steps of 50, so that copying can fail at
    // different points.
    for (u32 left = 0; left < 8000; left += 50) {
        Skel_ZHdl copy;
        {
            const FullHeap full(left);
            copy = Skel_ZHdl(skeleton.Clone({}));
        }
        if (!copy.IsValid()) continue;
        copy.Get()->SetMorphWeight(fist, 1);
        // Overwritten by each copy that came about, so the check at the end is about the last one,
        // which had the most room.
        isWhole = copy.Get()->GetMorphTargetObject(fist).Weight == 1;
        if (MeshDataGC_Z* part = MeshDataGC_Z::From(copy.Get()->GetOtherDatas(0))) {
            // A shadow volume has to be there whole or not at all, as its faces refer to its
            // vertices.
            EXPECT_EQ(part->GetVolume().Faces.IsEmpty(), part->GetVolume().Vertices.IsEmpty()) << left;
        }
        world.Delete(copy);
    }
    EXPECT_TRUE(isWhole);
}

TEST_F(Figures, BonesCanBePlacedInTheSkeletonsSpace) {
    const Node_Z& node = Show();
    Bone(node, "ELBOW").SetScale({4, 4, 4});
    Bend(node, "ELBOW");
    BoneNode_Z& hand = Bone(node, "HAND");
    // ELBOW is scaled by 4 and turned, which HAND's own placement has to undo. Up then lands at 1,
    // 2 + 2 * 1, 3.
    hand.SetFromWorldTransRotScale({1, 2, 3}, QUAT_NULL, 2);
    Skel_Z::Of(&node)->Update(&hand, false);
    EXPECT_THAT(hand.GetWorldMatrix() * VEC3F_UP, IsAt(1, 4, 3));

    BoneNode_Z parent, son;
    parent = Bone(node, "ELBOW"), son = hand;
    // With its own placement cleared, `son` can get the right place just from the world matrix it
    // was copied with. AddSon with `true` turns that into a placement below `parent`.
    son.SetTranslation(VEC3F_NULL), son.SetRotation(QUAT_NULL), son.SetScale(VEC3F_ONE);
    parent.AddSon(&son, true);
    son.UpdateTM(&parent);
    EXPECT_THAT(son.GetWorldMatrix() * VEC3F_UP, IsAt(1, 4, 3));
}

TEST_F(Figures, SkinsFollowTheirBonesByWeight) {
    arm.skin.bones.push_back({"TAIL", {{0, {{0, 1}}}}}); // no such bone: it moves nothing
    arm.skin.bones[0].blends.push_back({0, {{4, 1}}});   // only the first blend for a mesh counts
    const Node_Z& node = Show();
    Bend(node, "HAND");
    // Vertex 0 rests at 0.2 2 0, which is 0.2 1 0 from HAND; turned, that is -1 0.2 0, so it ends
    // at -1 1.2 0. Vertex 2 fits equal weights: HAND takes 0.2 1 0 to 0 1.2 0, a bone at rest
    // leaves it, and the middle is 0.1 1.1 0. The last two don't depend on HAND.
    EXPECT_THAT(Vertices(node), testing::ElementsAre(IsAt(-1, 1.2, 0), IsAt(-1, 0.8, 0), IsAt(0.1, 1.1, 0),
                                                     IsAt(-0.1, 0.9, 0), IsAt(0.2, 0, 0), IsAt(-0.2, 0, 0)));

    Lod_Z& object = *Lod_Z::Of(&node);
    Bone(node, "HAND").SetTranslation({7, 0, 0});
    Bend(node, "HAND");
    object.UpdateBSphere(ObjectDatas_ZHdl(node.GetObjectDatas()->GetHandle()));
    for (const Vec3f& vertex : Vertices(node))
        EXPECT_LE((vertex - object.GetSphere().Centre).GetNorm(), object.GetSphere().Radius + 0.01f);
}

TEST_F(Figures, AnInsertedBoneMovesTheBonesBelowIt) {
    Node_Z& node = Show();
    Skel_Z& skeleton = *Skel_Z::Of(&node);
    EXPECT_FALSE(skeleton.InsertNode(Name_Z("WRIST"), Name_Z("HAND"))) << "it has no son";
    // The second name is the parent: WRIST goes between ELBOW and its sons. That is why the call
    // above fails for HAND.
    ASSERT_TRUE(skeleton.InsertNode(Name_Z("WRIST"), Name_Z("ELBOW")));
    EXPECT_EQ(Bone(node, "THUMB").GetParent(), &Bone(node, "WRIST"));
    EXPECT_THAT(Vertices(node)[0], IsAt(0.2, 2, 0));
    Bend(node, "WRIST");
    // WRIST starts out at ELBOW's place, the origin, so the vertex turns about that point: 0.2 2 0
    // becomes -2 0.2 0. It hangs on HAND, which is now below WRIST.
    EXPECT_THAT(Vertices(node)[0], IsAt(-2, 0.2, 0));
    EXPECT_EQ(Cast(node, {-1.5f, 0, -3}, {-1.5f, 0, 3}, Bones).SubNode, &Bone(node, "HAND"));
}

TEST_F(Figures, PartsCanBeHiddenAndLocked) {
    Skel_Z& skeleton = *Skel_Z::Of(&Show());
    const auto hidden = [&] { return skeleton.GetOtherDatas(0)->HasFlag(ObjectDataFlag::Hidden); };
    const Name_Z part("PART01");
    // HideObjectNamed wants the whole name; HideObjects is content with the start of it and
    // returns how many parts it found.
    EXPECT_FALSE(skeleton.HideObjectNamed(Name_Z("PART"), false));
    EXPECT_EQ(skeleton.HideObjects("PART", true), 1);
    // True says that the part was found, not that it now shows: the lock set by `true` in the line
    // above wins.
    EXPECT_TRUE(skeleton.UnhideObjectNamed(part, false));
    EXPECT_TRUE(hidden());
    // `true` passes over the lock and sets it anew, this time on the visible state.
    skeleton.UnhideObjectNamed(part, true);
    skeleton.HideObjectNamed(part, false);
    EXPECT_FALSE(hidden()) << "it is still locked";
    skeleton.HideObjectNamed(part, true);
    // Lifts the lock but leaves the part hidden, so the plain unhide after it works.
    skeleton.DefaultObjectsVisibility();
    EXPECT_TRUE(hidden());
    EXPECT_EQ(skeleton.UnhideObjects("PART", false), 1);
    EXPECT_FALSE(hidden());
}

TEST_F(Figures, DamagedFiguresAreReportedAndLeftOut) {
    const struct {
        const char *name, *says;
        void (*damage)(Figure&);
    } Cases[] = {
        {"A", "don't form a tree", [](Figure& f) { f.skeleton.bones[2].parent = 2; }},
        {"B", "isn't there", [](Figure& f) { f.skeleton.bones[2].parent = 9; }},
        {"C", "isn't a number", [](Figure& f) { f.skeleton.bones[2].translation.y = NAN; }},
        {"D", "weight for a vertex",
         [](Figure& f) {
             // The mesh has vertices 0 to 5, so 6 is the first that isn't there.
             f.skin.bones[0].blends[0].vertices.push_back({6, 1});
         }},
    };
    for (const auto& c : Cases) {
        // Each case needs its own name, since a second skeleton under a known name is fitted to
        // the bones of the first.
        Figure figure{.name = c.name};
        c.damage(figure);
        testing::internal::CaptureStderr();
        const Node_Z& node = figure.Show(world.AddNode(c.name));
        Skel_Z::Of(&node)->Update();
        // A bad skeleton has no root, and a bad skin can't be bent. The root is asked for first,
        // so Vertices runs just for a skeleton that has bones.
        EXPECT_TRUE(!Skel_Z::Of(&node)->GetRoot() || Vertices(node).empty()) << c.says;
        EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(c.says));
    }
}

TEST_F(Figures, ASecondSkeletonOfTheSameNameKeepsOnlyTheBonesOfTheFirst) {
    Show();
    arm.skeleton.bones.push_back({"WING", 1});
    Skel_Z& second = *Skel_ZHdl(world.Create("Skel_Z", "ARM")).Get();
    LoadRecord(second, arm.skeleton);
    testing::internal::CaptureStderr();
    second.EndLoad();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("left out"));
    EXPECT_TRUE(second.FindNodeByName(Name_Z("HAND")));
    EXPECT_FALSE(second.FindNodeByName(Name_Z("WING")));
}

TEST_F(Figures, EachLevelOfDetailReachesTwiceAsFarAsTheOneBefore) {
    arm.object.levels.assign(3, "ARM>SKIN");
    arm.data.levels.assign(3, "ARM>SKELETON");
    arm.object.factor = 0.5f;
    Node_Z& node = Show();
    LodData_Z& data = *LodData_Z::Of(&node);
    // Levels that name the same skeleton share one copy, so a pose holds at each distance.
    EXPECT_EQ(data.GetLevelData(2), data.GetLevelData(0));
    EXPECT_EQ(data.GetShadowData(), data.GetLevelData(0));

    DrawInfo_Z info;
    // With these numbers and factor 0.5 the first level ends at 2 and the second at 4. A distance
    // right on a limit belongs to the coarser level.
    info.node = &node, info.InvDTang = 1, info.LodDist = 4;
    const auto levelAt = [&](f32 distance) {
        info.cameraPosition = {0, 0, distance, 1};
        // The qualified name calls Lod_Z's own Draw even if the object's class overrides it. It
        // leaves the chosen level in `info`.
        Lod_Z::Of(&node)->Lod_Z::Draw(info, &data);
        return info.lodLevel;
    };
    for (const auto& [distance, level] : {std::pair(0.0f, 0), {1.99f, 0}, {2, 1}, {3.99f, 1}, {4, 2}, {500, 2}})
        EXPECT_EQ(levelAt(distance), level) << distance;
    data.EnableFlag(ObjectDataFlag::FinestLevel);
    EXPECT_EQ(levelAt(500), 0);
}

TEST_F(Figures, TheLightBlendsFromGroundToGround) {
    Node_Z &node = Show(), &dusk = AddGround("DUSK", {.Direction = VEC3F_UP, .Color = VEC3F_NULL});
    // Shines from a position: seen from the node at the origin, 3 0 0 gives the direction 1 0 0.
    Node_Z& lamp = AddGround("LAMP", {.Position = {3, 0, 0}, .Flags = ObjectFlag::FromPosition});
    LodData_Z& data = *LodData_Z::Of(&node);
    const auto drawnLight = [&] {
        DrawInfo_Z info;
        info.node = &node, info.light = node.GetLight();
        data.GetActorData()->Lightning(info);
        return info.light->Values;
    };
    ASSERT_TRUE(data.SetLightingData(&node, &dusk, 0.01f));
    EXPECT_THAT(drawnLight().Color, IsAt(0, 0, 0)) << "the first light counts at once";
    // A time of 0.1 takes the blend half way, so the whole takes 0.2. The next call names DUSK,
    // but first this blend is finished.
    data.SetLightingData(&node, &lamp, 0.1f);
    EXPECT_THAT(drawnLight().Color, IsAt(0.5, 0.5, 0.5));
    EXPECT_NEAR(drawnLight().Direction.x, drawnLight().Direction.y, 0.01f);
    data.SetLightingData(&node, &dusk, 0.1f);
    EXPECT_THAT(drawnLight().Color, IsAt(1, 1, 1)) << "a blend runs to its end";
    EXPECT_THAT(drawnLight().Direction, IsAt(1, 0, 0));
}

TEST_F(Figures, AnActorMayBeStoredWithItsLightAndItsGround) {
    // Both have to exist before EndLoad, so that the names in the record can be found.
    const BaseObject_ZHdl dusk = gData.ClassMgr->NewResource(Name_Z("LightData_Z"), Name_Z("DUSK"));
    const BaseObject_ZHdl floor = gData.ClassMgr->NewResource(Name_Z("Node_Z"), Name_Z("FLOOR"));
    ByteWriter record = ObjectDataWriter{};
    record.U32(0).Name("").U8(1).Zeros(32).V3(VEC3F_FRONT).U32(ObjectFlag::KeepsLight).Zeros(16);
    record.U32(0).V3(VEC3F_UP).V3({1, 0.5f, 0}).Zeros(28).Name("DUSK");
    record.U32(1).Name("FLOOR").Name("").Name("").U32(2).S32(4).S32(7);
    LodData_Z& data = *Handle_Z<LodData_Z>(world.Create("LodData_Z", "STORED")).Get();
    LoadRecord(data, record);
    data.EndLoad();
    const ActorData_Z& actor = *data.GetActorData();
    EXPECT_EQ(actor.Flags, ObjectFlag::KeepsLight);
    EXPECT_THAT(actor.Light.Values.Color, IsAt(1, 0.5f, 0));
    EXPECT_EQ(actor.LightSource.GetHandle(), dusk);
    EXPECT_EQ(actor.Receivers[0].Node.GetHandle(), floor);
    EXPECT_THAT(actor.Receivers[0].Elements, testing::ElementsAre(4, 7));

    LoadCutRecord(data, record);
    EXPECT_FALSE(data.HasLighting());
}

TEST_F(Figures, TheShadowShrinksWithHeight) {
    Node_Z& node = Show({5, 1, 0});
    LodData_Z& data = *LodData_Z::Of(&node);
    ColLineResult_Z ground;
    ground.Point = {5, 0, 0, 1}, ground.Normal = VEC4F_UP;
    data.SetShadowData(&node, {5, 0, 0}, ground, 2);
    EXPECT_THAT(data.GetActorData()->LocalShadowPoint, IsAt(0, -1, 0));
    // The size falls evenly to half at height 2.5 and stays there: at 1.25 it is 2 * (1 - 1.25 /
    // 5) = 1.5. Below the ground it is the full 2.
    for (const auto& [height, size] : {std::pair(-1.0f, 2.0f), {1.25f, 1.5f}, {2.5f, 1}, {7, 1}}) {
        data.UpdateShadowData(&node, {5, height, 0}, 2);
        EXPECT_FLOAT_EQ(data.GetActorData()->ShadowSize, size) << height;
    }
}

TEST_F(Figures, LinesHitBonesOrOwnShapesAsTheirMasksSay) {
    Node_Z& node = Show({10, 0, 0});
    node.SetScale(2), node.Changed(), node.Update();
    // Both scales count: the hand's sphere has radius 0.25 and lies 0.5 above HAND, so here 0.25 *
    // 2 * 2 = 1 and 0.5 * 2 * 2 = 2.
    Bone(node, "HAND").SetScale({2, 2, 2});
    Bend(node, "HAND"); // the hand's sphere is now at 8 2 0, with radius 1
    const ColLineResult_Z hand = Cast(node, {8, 9, 0}, {8, -9, 0}, Bones);
    ASSERT_EQ(hand.SubNode, &Bone(node, "HAND"));
    EXPECT_NEAR(hand.Dist, 6, 0.01f);
    EXPECT_THAT(hand.Normal, IsAt(0, 1, 0));
    EXPECT_EQ(hand.Flags, ColKind::BoneSpheres | PrimitiveFlag::Solid);
    // The elbow's box is nearer than the hand's sphere. But the hand is scaled up, so in its own units its distance is
    // the smaller number.
    EXPECT_EQ(Cast(node, {13, -3, 0}, {7, 3, 0}, Bones).SubNode, &Bone(node, "ELBOW"));

    // The figure's own shape reaches up to 2, which the node's scale makes 4, and 9 - 4 = 5.
    EXPECT_NEAR(Cast(node, {10, 9, 0}, {10, -9, 0}, OwnShapes).Dist, 5, 0.01f);
    Bone(node, "HAND").EnableBoneFlag(BoneFlag::NoCollision);
    EXPECT_FALSE(Cast(node, {8, 9, 0}, {8, -9, 0}, Bones).Hit);
    node.GetObjectDatas()->HideObject(0);
    EXPECT_FALSE(Cast(node, {10, 9, 0}, {10, -9, 0}, OwnShapes).Hit);
}

TEST_F(Figures, SpheresTouchFiguresToo) {
    // Has to come before Show, which makes the object from `arm`.
    arm.object.spheres[0].flags |= PrimitiveFlag::Listed;
    Node_Z& node = Show({10, 0, 0});
    Object_Z& object = *node.GetObject();
    ObjectDatas_Z* data = node.GetObjectDatas();
    Bend(node, "HAND");
    ColSphereResults contacts;
    ASSERT_TRUE(object.GetCollisionSphere(&node, data, {{9.5f, 1.5f, 0}, 0.3f}, contacts, Bones));
    ASSERT_EQ(contacts.GetSize(), 1);
    // The hand's sphere is at 9.5 1 0 with radius 0.25. The centres are 0.5 apart, less than 0.3 +
    // 0.25, and the contact lies on the bone's surface.
    EXPECT_THAT(contacts[0].Point, IsAt(9.5, 1.25, 0));
    EXPECT_THAT(contacts[0].Normal, IsAt(0, 1, 0));

    ColLineResult_Z swept, listed;
    ASSERT_TRUE(object.GetCollisionMovingSphere(&node, data, {{10, 5, 0}, {10, 0, 0}, 0.5f}, swept, Bones));
    EXPECT_NEAR(swept.Dist, 2.5f, 0.01f) << "the figure's own sphere: bones don't stop a moving sphere";
    const Sphere_Z above({10, 2.2f, 0}, 0.5f);
    // The spheres overlap, as 2.2 - 0.5 is below the top at 2, but here a Listed shape answers
    // just when the masks ask for it.
    EXPECT_EQ(object.GetCollisions(&node, data, above, VEC3F_UP, 1, &listed, 1, OwnShapes), 0);
    EXPECT_EQ(object.GetCollisions(&node, data, above, VEC3F_UP, 1, &listed, 1, OwnShapes.With(PrimitiveFlag::Listed)),
              1);
    DynArray_Z<SphereFlag_Z, 8> near;
    // Gathers a Listed shape even without that flag in the masks.
    EXPECT_EQ(object.GetCollisionSpheres(&node, data, above, near, OwnShapes), 1);
}
