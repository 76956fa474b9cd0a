/*
 * Keeps a manipulator in one linked list at a time, chosen by its active flag and group, and runs
 * the active ones group by group. Init files it as inactive; Activate, Deactivate and SetGroup
 * have the manager move it. While its present group is running, the move waits in `deferred` until
 * FlushBuffer. RunGroup stores the successor in `nextToRun` before each Heartbeat, and Unlink and
 * File keep that pointer correct.
 */
#include "Manipulator_Z.h"
#include "ClassManager_Z.h"
#include "DrawInfo_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"

// ---- Manipulators

void Manipulator_Z::Init() {
    CHECK_Z(!active, "a manipulator must be inactive at first");
    gData.ManipulatorMgr->Add(this);
}

Manipulator_Z::~Manipulator_Z() {
    if (gData.ManipulatorMgr) gData.ManipulatorMgr->Remove(this);
}

// In a frame without pause, a GroupCamera manipulator activated while GroupPlayer runs still runs
// in this frame; one of GroupAnimation waits for the next.
void Manipulator_Z::Activate() {
    if (active) return;
    // File picks the list by this flag, so it must change before Place.
    active = true;
    gData.ManipulatorMgr->Place(this);
    ActionOnActivate();
}

void Manipulator_Z::Deactivate() {
    if (!active) return;
    active = false;
    gData.ManipulatorMgr->Place(this);
    ActionOnDeactivate();
}

void Manipulator_Z::SetGroup(ActivableGroup_Z newGroup) {
    if (newGroup != group) gData.ManipulatorMgr->Order(this, newGroup);
}

void ManipulatorDraw_Z::Draw(const DrawInfo_Z& info) { Draw(info.viewport); }

void ManipulatorDraw_Z::VpRegister() {
    gData.MainRdr->GetViewport(viewportIndex).RegisterManip(ManipulatorDraw_ZHdl(GetHandle()));
}

void ManipulatorDraw_Z::VpRegister(s32 viewport) {
    viewportIndex = viewport;
    VpRegister();
}

void ManipulatorDraw_Z::VpUnRegister() {
    gData.MainRdr->GetViewport(viewportIndex).UnregisterManip(ManipulatorDraw_ZHdl(GetHandle()));
}

// ---- Their lists

void ManipulatorList_Z::Add(Manipulator_Z* m) {
    m->list = this;
    m->previous = tail;
    m->next = nullptr;
    (tail ? tail->next : head) = m;
    tail = m;
}

void ManipulatorList_Z::Remove(Manipulator_Z* m) {
    (m->previous ? m->previous->next : head) = m->next;
    (m->next ? m->next->previous : tail) = m->previous;
    m->previous = m->next = nullptr;
    m->list = nullptr;
}

// ---- The scheduler

void ManipulatorManager_Z::Add(Manipulator_Z* m) { File(m); }

void ManipulatorManager_Z::Remove(Manipulator_Z* m) {
    Unlink(m);
    // A destroyed manipulator must leave `deferred` too, or FlushBuffer would file a dangling
    // pointer.
    s32 waiting = deferred.Contains(m);
    if (waiting >= 0) deferred.Remove(waiting);
}

void ManipulatorManager_Z::Place(Manipulator_Z* m) {
    // One entry is enough: FlushBuffer goes by the flag and group that hold when the update ends.
    if (deferred.Contains(m) >= 0) return;
    if (updating && m->group == currentGroup)
        deferred.Add(m);
    else
        File(m);
}

void ManipulatorManager_Z::Order(Manipulator_Z* m, ActivableGroup_Z group) {
    // Judged by the old group, so this must come before the group is replaced.
    bool running = updating && m->group == currentGroup;
    m->group = group;
    if (deferred.Contains(m) >= 0) return;
    if (running)
        deferred.Add(m);
    else if (m->active)
        File(m);
}

void ManipulatorManager_Z::Unlink(Manipulator_Z* m) {
    // Must come before the removal, which clears `next`; otherwise RunGroup would follow the
    // manipulator out of its list.
    if (nextToRun == m) nextToRun = m->next;
    if (m->list) m->list->Remove(m);
}

void ManipulatorManager_Z::File(Manipulator_Z* m) {
    Unlink(m);
    ManipulatorList_Z& list = m->active ? groups[m->group] : inactive;
    list.Add(m);
    // If this manipulator joins the running group while the last one of that group is running, it runs next.
    if (updating && !nextToRun && &list == &groups[currentGroup]) nextToRun = m;
}

void ManipulatorManager_Z::Update(f32 dt) {
    static constexpr ActivableGroup_Z RunWhilePaused[] = {GroupMenu,      GroupSystem,   GroupScript,
                                                          GroupStreaming, GroupGameMenu, GroupGlobalHud,
                                                          GroupLoading,   GroupOverlay,  GroupMovie};
    updating = true;
    gData.ClassMgr->ForbidCheckHandles(true);
    if (paused) {
        for (ActivableGroup_Z group : RunWhilePaused) RunGroup(group, dt);
    } else {
        // When a manipulator pauses the program, the rest of its group still runs in this frame, but the later groups
        // don't.
        for (s32 group = 0; group < NbActivableGroups && !paused; ++group) {
            gData.ClassMgr->ForbidCheckHandles(group != GroupScript);
            RunGroup(ActivableGroup_Z(group), dt);
        }
    }
    updating = false;
    FlushBuffer();
    gData.ClassMgr->ForbidCheckHandles(false);
}

void ManipulatorManager_Z::RunGroup(ActivableGroup_Z group, f32 dt) {
    currentGroup = group;
    nextToRun = groups[group].head;
    while (Manipulator_Z* m = nextToRun) {
        nextToRun = m->next;
        // A manipulator deactivated while its group runs stays linked until the flush, so the flag
        // is tested here.
        if (m->active) m->Heartbeat(dt);
    }
}

void ManipulatorManager_Z::FlushBuffer() {
    // Goes from last to first: if A was deferred before B and both join the same list, A ends up
    // behind B.
    for (s32 i = deferred.GetSize() - 1; i >= 0; --i) File(deferred[i]);
    deferred.Empty();
}

bool ManipulatorManager_Z::Minimize() {
    deferred.Minimize();
    return true;
}
