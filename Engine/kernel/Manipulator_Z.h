/// A manipulator is a task that runs once per frame while it is active: players, cameras, streams, menus.
/// Its group determines when in the frame it runs; see ActivableGroup_Z.
#pragma once

#include "BaseObject_Z.h"
#include "DynArray_Z.h"

class Viewport_Z;
struct DrawInfo_Z;

/// The groups, in the order in which they run. While the program is paused, only these run: Menu, System, Script,
/// Streaming, GameMenu, GlobalHud, Loading, Overlay and Movie.
enum ActivableGroup_Z : s32 {
    GroupMenu = 0,
    GroupSystem = 1,
    GroupScript = 2,
    GroupStreaming = 3,
    GroupBoneOverride = 4,
    GroupAnimation = 5,
    GroupMove = 6,
    GroupPlayer = 7,
    GroupCreature = 8,
    GroupCollectMove = 9,
    GroupGameManagers = 10,
    GroupGameObjects = 11,
    GroupCamera = 12,
    GroupCameraOccluder = 13,
    GroupCameraStream = 14,
    GroupClip = 15,
    GroupParticles = 16,
    GroupBoneDynamics = 17,
    GroupDefault = 18,
    GroupSceneDraw = 19,
    GroupGameMenu = 20,
    GroupGlobalHud = 22,
    GroupHud = 23,
    GroupLoading = 24,
    GroupMovie = 26,
    GroupOverlay = 27,
    NbActivableGroups = 28
};

class Manipulator_Z : public BaseObject_Z {
public:
    void Init() override;
    ~Manipulator_Z() override;

    virtual void Reset() {}
    virtual void ActionOnActivate() {}
    virtual void ActionOnDeactivate() {}
    virtual void Update(f32 dt) = 0;

    void Activate();
    void Deactivate();
    bool IsActive() const { return active; }
    void SetGroup(ActivableGroup_Z newGroup);
    ActivableGroup_Z GetGroup() const { return group; }
    /// How long this manipulator has run, in seconds. Some subclasses set it back to 0.
    f32 GetLocalTime() const { return localTime; }
    void Heartbeat(f32 dt) {
        localTime += dt;
        Update(dt);
    }

protected:
    explicit Manipulator_Z(ActivableGroup_Z startGroup = GroupDefault) : group(startGroup) {}
    f32 localTime = 0;

private:
    friend class ManipulatorList_Z;
    friend class ManipulatorManager_Z;
    Manipulator_Z* previous = nullptr;
    Manipulator_Z* next = nullptr;
    class ManipulatorList_Z* list = nullptr; ///< the list that holds it
    ActivableGroup_Z group;
    bool active = false;
};
using Manipulator_ZHdl = Handle_Z<Manipulator_Z>;

/// A manipulator that draws on top of a viewport.
class ManipulatorDraw_Z : public Manipulator_Z {
public:
    void Update(f32) override {}
    virtual void Draw(const Viewport_Z*) {}
    virtual void Draw(const DrawInfo_Z& info);

    /// Adds the manipulator to the viewport that it draws on.
    void VpRegister();
    void VpRegister(s32 viewport);
    void VpUnRegister();

protected:
    ManipulatorDraw_Z() : Manipulator_Z(GroupHud) {}
    s32 viewportIndex = 6; ///< 0 to 3: a player's viewport, 6: the full screen
};
using ManipulatorDraw_ZHdl = Handle_Z<ManipulatorDraw_Z>;

/// A manipulator that draws as a part of the scene. It is added to a world.
class ManipulatorSceneDraw_Z : public Manipulator_Z {
public:
    void Update(f32) override {}
    virtual void BeforeDraw(const DrawInfo_Z&) {}
    virtual void Draw(const DrawInfo_Z&) {}

protected:
    ManipulatorSceneDraw_Z() : Manipulator_Z(GroupSceneDraw) {}
};
using ManipulatorSceneDraw_ZHdl = Handle_Z<ManipulatorSceneDraw_Z>;

class ManipulatorList_Z {
public:
    void Add(Manipulator_Z* m);
    void Remove(Manipulator_Z* m);
    bool IsEmpty() const { return head == nullptr; }

private:
    friend class ManipulatorManager_Z;
    Manipulator_Z* head = nullptr;
    Manipulator_Z* tail = nullptr;
};

/// Runs the active manipulators, one group after the other.
/// - A deactivated manipulator stops at once: it doesn't even run later in the same frame.
/// - A manipulator that is activated or changes its group moves to its new list at once. But if its (old) group is
///   running, it moves at the end of the update.
/// - Manipulators may be destroyed at any time, even while their own group is running.
class ManipulatorManager_Z : public HeapObject_Z {
public:
    void Add(Manipulator_Z* m);
    void Remove(Manipulator_Z* m);
    /// Moves the manipulator to the list of its group, or to that of the inactive ones.
    void Place(Manipulator_Z* m);
    void Order(Manipulator_Z* m, ActivableGroup_Z group);

    void Update(f32 dt);
    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }
    bool Minimize();
    void MarkHandles() {}

private:
    void Unlink(Manipulator_Z* m);
    void File(Manipulator_Z* m);
    void RunGroup(ActivableGroup_Z group, f32 dt);
    void FlushBuffer();

    ManipulatorList_Z groups[NbActivableGroups]; ///< the active manipulators of each group
    ManipulatorList_Z inactive;
    DynPtrArray_Z<Manipulator_Z*, 16> deferred; ///< to be moved to their new lists after the update
    Manipulator_Z* nextToRun = nullptr;         ///< replaced by its successor when it leaves its list
    bool paused = false;
    bool updating = false;
    ActivableGroup_Z currentGroup = GroupMenu;
};
