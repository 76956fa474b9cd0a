/*
 * Tests the class registry behind gData.ClassMgr: ancestry, creation through factories, search by
 * name or class, clones and type flags. The fixture registers a chain that runs from Torch over
 * Lamp and Light to BaseObject_Z. The tests add to it, then ask the registry for handles and
 * compare them. gtest builds a new fixture, and with it a new World, for each test.
 */
#include "Console_Z.h"
#include "ExpectInvariant.h"
#include "World.h"
#include <gtest/gtest.h>

namespace {
struct Lamp : BaseObject_Z {};
// In C++ this derives straight from BaseObject_Z. That a Torch is a Lamp is known only to the
// registry.
struct Torch : BaseObject_Z {};

struct ClassManager : testing::Test {
    World world;
    // Members are initialised in the order of their declaration, so this must stay below world:
    // the pointer is read once the World has been built.
    ClassManager_Z& classes = *gData.ClassMgr;
    ClassManager() {
        // Light has no factory. It can be a base, but no object of it can be created.
        classes.RegisterClass("Light", "BaseObject_Z", nullptr);
        classes.RegisterClass("Lamp", "Light", NewObject_Z<Lamp>);
        classes.RegisterClass("Torch", "Lamp", NewObject_Z<Torch>);
    }
    static Name_Z N(const char* text) { return Name_Z(text); }
};
} // namespace

TEST_F(ClassManager, KnowsTheBaseClassesOfAClass) {
    // Hen and Egg are each other's base. A walk up from Hen meets neither Lamp nor an end, so the
    // search must stop by itself or this test would hang.
    classes.RegisterClass("Hen", "Egg", nullptr);
    classes.RegisterClass("Egg", "Hen", nullptr);
    // The longest way is three steps up, from Torch to BaseObject_Z. A class doesn't count as its
    // own ancestor.
    struct {
        const char *cls, *ancestor;
        bool inherits;
    } cases[] = {
        {"Torch", "Lamp", true}, {"Torch", "Light", true},  {"Torch", "BaseObject_Z", true}, {"Lamp", "Torch", false},
        {"Lamp", "Lamp", false}, {"Nobody", "Lamp", false}, {"Hen", "Lamp", false},
    };
    for (auto& c : cases)
        EXPECT_EQ(classes.IsObjectInherit(N(c.cls), N(c.ancestor)), c.inherits) << c.cls << " from " << c.ancestor;
}

TEST_F(ClassManager, CreatesOnlyClassesWithAWorkingFactory) {
    // The lower-case name finds the class because name ids ignore the case of plain letters.
    auto lamp = classes.NewObject(N("lamp"), N("SUN"));
    EXPECT_EQ(classes.GetClassName(lamp), N("Lamp"));
    EXPECT_EQ(lamp.Get()->GetName(), N("SUN"));
    EXPECT_TRUE(classes.NewObject(N("Light"), N("SUN")).IsNull());
    EXPECT_TRUE(classes.NewResource(N("Nobody"), N("SUN")).IsNull());
    EXPECT_TRUE(classes.NewObject(N("Nobody")).IsNull());
    // A factory that fails. The result must be a null handle, not a handle to a null object.
    classes.RegisterClass("Huge", "Light", [] { return static_cast<BaseObject_Z*>(nullptr); });
    EXPECT_TRUE(classes.NewObject(N("Huge"), N("SUN")).IsNull());
}

TEST_F(ClassManager, KeepsTheFirstRegistrationOfAName) {
    // Had this replaced the first registration, Lamp would have neither a factory nor Light as an
    // ancestor.
    classes.RegisterClass("Lamp", "BaseObject_Z", nullptr);
    EXPECT_TRUE(classes.NewObject(N("Lamp"), N("SUN")).IsValid());
    EXPECT_TRUE(classes.IsObjectInherit(N("Lamp"), N("Light")));
}

TEST_F(ClassManager, NamesObjectsThatComeWithoutAName) {
    auto first = classes.NewObject(N("Lamp")), second = classes.NewObject(N("Lamp"));
    EXPECT_FALSE(first.Get()->GetName() == second.Get()->GetName());
    EXPECT_FALSE(first.Get()->GetName().IsNull());
}

TEST_F(ClassManager, FindsObjectsByClassAndName) {
    auto lamp = classes.NewObject(N("Lamp"), N("SUN")), torch = classes.NewObject(N("Torch"), N("SUN"));
    // Both objects are called SUN. Without a class the search gives the lamp, with one it tells
    // them apart.
    EXPECT_EQ(classes.GetObjectByName(N("SUN")), lamp);
    EXPECT_EQ(classes.GetObjectByName(N("Torch"), N("SUN")), torch);
    EXPECT_TRUE(classes.GetObjectByName(N("SUN"), N("Torch")).IsNull());
    // With false, only the object's own name changes. GetObjectByName goes by that name, while
    // GetHandleByName still knows the torch as SUN.
    torch.Get()->SetName(N("FIRE"), false);
    EXPECT_EQ(classes.GetObjectByName(N("FIRE")), torch);
    EXPECT_TRUE(classes.GetHandleByName(N("FIRE")).IsNull());
    world.Delete(lamp);
    EXPECT_EQ(classes.GetHandleByName(N("SUN")), torch);

    DynArray_Z<BaseObject_ZHdl> found;
    // The result tells whether the class is known, not whether it has objects. The only lamp has
    // been deleted, and the torch belongs to another class.
    EXPECT_TRUE(classes.GetClassHdls(N("Lamp"), found));
    EXPECT_EQ(found.GetSize(), 0) << "subclasses don't count";
    EXPECT_FALSE(classes.GetClassHdls(N("Nobody"), found));
}

TEST_F(ClassManager, ClonesAreClassesOfTheirOwn) {
    EXPECT_FALSE(gData.Cons->InterpCommand("CloneClass Lantern"));
    EXPECT_TRUE(gData.Cons->InterpCommand("CloneClass Lantern Lamp"));
    EXPECT_FALSE(gData.Cons->InterpCommand("CloneClass Torch Lamp")) << "the name is taken";
    EXPECT_FALSE(gData.Cons->InterpCommand("CloneClass Lamp2 Nobody"));

    auto lantern = classes.NewObject(N("Lantern"), N("SUN"));
    DynArray_Z<BaseObject_ZHdl> found;
    classes.GetClassHdls(N("Lantern"), found);
    // Contains gives a place in the array, so 0 is a hit on the first entry.
    EXPECT_EQ(found.Contains(lantern), 0);
    EXPECT_TRUE(classes.IsObjectInherit(N("Lantern"), N("Light")));
    Name_Z source;
    EXPECT_TRUE(classes.IsCloneClass(N("Lantern"), source));
    EXPECT_EQ(source, N("Lamp"));
    // For a class that is no clone, source becomes the name of the class itself.
    EXPECT_FALSE(classes.IsCloneClass(N("Torch"), source));
    EXPECT_EQ(source, N("Torch"));
    DynArray_Z<Name_Z> clones;
    EXPECT_EQ(classes.GetCloneClass(N("Lamp"), clones), 1);
}

TEST_F(ClassManager, KnowsNoCloneForWhichThereWasNoRoom) {
    // Also names the next clone: after three successes the clones are "0", "1" and "2", and the
    // one that fails is "3".
    s32 nbMade = 0;
    {
        const ExpectInvariant outOfMemory;
        const FullHeap full;
        while (classes.CloneClasses(N(std::to_string(nbMade).c_str()), N("Lamp"))) ++nbMade;
    }
    DynArray_Z<Name_Z> clones;
    EXPECT_EQ(classes.GetCloneClass(N("Lamp"), clones), nbMade);
    // The failed clone must not stay behind half registered, so its name has to be unknown.
    EXPECT_TRUE(classes.NewObject(N(std::to_string(nbMade).c_str()), N("SUN")).IsNull());
}

TEST_F(ClassManager, OnlyRegisteredClassesHaveTypeFlags) {
    // The third argument takes flags away: of the two that are set, only DataInXRam is left.
    classes.RegisterClassType("Lamp", ClassFlag::DataInXRam | ClassFlag::DataDeferrable, ClassFlag::DataDeferrable);
    auto lamp = classes.NewObject(N("Lamp"), N("SUN"));
    EXPECT_EQ(classes.GetClassFlags(classes.RecordOf(lamp)->ClassId), ClassFlag::DataInXRam);
    ExpectInvariant unknown;
    classes.RegisterClassType("Nobody", 1, 0);
}
