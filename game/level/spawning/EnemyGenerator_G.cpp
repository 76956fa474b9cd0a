/*
 * Keeps the level's list of enemy dummies and decides frame by frame which enemies appear and
 * which go. ParseHierarchy fills the list, and SetEnemiesFromSave has to follow it, because saved
 * kill counts are matched by index. Update first visits the dummies: an enemy that is out stays or
 * is removed, and a waiting dummy in view joins the queue. Then the queued enemies are generated,
 * the lowest score first. Missions add and delete their own dummies through CreateDummy and
 * DesactivateDummy.
 */
#include "EnemyGenerator_G.h"
#include "Camera_Z.h"
#include "EditorText_G.h"
#include "PlayerQueries_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

EnemyGenerator_G* EnemyGenerator() { return ScriptMgr().GetEnemyGenerator(); }

// ---- The level comes and goes

void EnemyGenerator_G::ParseHierarchy(Node_Z* first) {
    const Node_Z* top = first ? first->GetParent() : nullptr;
    for (Node_Z* node = first; node; node = node->GetFollowing(top)) {
        const auto line = node->GetUserDefine() ? EXT_Getparameter(node, DummyGen::Words["GEN_NMY"]) : std::nullopt;
        if (!line) continue;
        // When a game is activated again, some places already have a dummy: skip them. Skip the enemies, too: an
        // enemy's node has the same text as the place where the enemy appeared.
        const Agent_Z* agent = node->GetAgent().Get();
        if (!GetDummyForNode(Node_ZHdl(node->GetHandle())) && !(agent && GetDummyForAgent(*agent)))
            CreateNewDummy(*node, line->Name(1));
    }
}

EnemyDummyGen* EnemyGenerator_G::CreateNewDummy(Node_Z& node, const Name_Z& kind) {
    EnemyDummyGen* dummy = new EnemyDummyGen(node, kind);
    if (dummy && dummies.Add(dummy) < 0) delete std::exchange(dummy, nullptr);
    return dummy;
}

void EnemyGenerator_G::SetEnemiesFromSave(std::span<const u8> killCounters) {
    for (s32 i = 0; i < Min(dummies.GetSize(), s32(killCounters.size())); ++i)
        if (killCounters[i] != 0) dummies[i]->SetKillCount(killCounters[i]);
    // Comes after all counts are set, because Keeps compares a collectable's index with the number
    // of kills.
    for (const EnemyDummyGen* dummy : dummies) dummy->ShowCollects();
}

void EnemyGenerator_G::StreamRemoving(Node_Z& part) {
    // Without a node, PointVisibleInFrustrum is false: no new enemy appears, and one that is out
    // goes as soon as CanBeRemoved allows it.
    for (EnemyDummyGen* dummy : dummies)
        if (const Node_Z* node = dummy->GetNode().Get(); node && node->IsSon(Node_ZHdl(part.GetHandle())))
            dummy->ForgetNode();
}

void EnemyGenerator_G::UnregistredFromGame(const Agent_ZHdl& agent) {
    // The state stays Out here. The dummy's next Update sees that the agent is gone and sets
    // Waiting.
    for (EnemyDummyGen* dummy : dummies)
        if (dummy->GetAgent() == agent) dummy->UnRegister();
}

void EnemyGenerator_G::Flush() {
    for (EnemyDummyGen* dummy : dummies) delete dummy;
    dummies.Flush();
    queue.Flush();
}

// ---- A frame

void EnemyGenerator_G::Update(f32 dt) {
    const Camera_Z* camera = dummies.IsEmpty() ? nullptr : FindCamera();
    if (!camera) return;
    CameraInfos view = {*camera, camera->GetTarget() - camera->GetPosition()};
    view.direction.CNormalize();

    queue.Empty();
    s32 nbVisible = 0;
    for (s32 i = 0; i < dummies.GetSize(); ++i) {
        EnemyDummyGen& dummy = *dummies[i];
        dummy.Update(dt);
        if (dummy.CantAppearNow()) continue;
        f32 score = 0;
        if (dummy.GetState() == DUMMY_STATES::Out)
            nbVisible += KeepOrRemove(dummy, view);
        else if (dummy.GetState() == DUMMY_STATES::Waiting && Enabled &&
                 dummy.PointVisibleInFrustrum(dummy.GetNextPosition(), view, score))
            Enqueue({i, score});
    }
    // Enemies that are out but not seen don't count. The limit is tested once for the whole queue,
    // so with 15 seen, all candidates get their turn.
    if (nbVisible >= EnemyDummyGen::MaxVisible) return;
    for (const Candidate& candidate : queue)
        if (EnemyDummyGen* dummy = GetDummy(candidate.dummy)) dummy->Generate();
}

const Camera_Z* EnemyGenerator_G::FindCamera() const {
    Vec3f hero;
    return GetPlayerPos(hero) && IsInActiveStreamZone(hero) ? GetPlayerCamera() : nullptr;
}

void EnemyGenerator_G::Enqueue(const Candidate& candidate) {
    // When the queue can't take the candidate, its dummy stays Waiting and is tried again in the
    // next frame.
    if (queue.Add(candidate) < 0) return;
    Candidate* last = queue.end() - 1;
    // The new candidate is at the end and is rotated to its place: 3 added to 2, 5, 5 gives 2, 3,
    // 5, 5. An equal score goes behind the earlier ones, so the order of the dummies decides.
    std::rotate(std::ranges::upper_bound(queue.begin(), last, candidate.score, {}, &Candidate::score), last,
                queue.end());
}

bool EnemyGenerator_G::KeepOrRemove(EnemyDummyGen& dummy, const CameraInfos& view) const {
    // The position is stored before Remove, which may replace it with that of the node, and before
    // the test of visibility, which uses it.
    dummy.UpdateNextGenerationPosAndRot();
    if (dummy.MustDisappearNow() || !Enabled) {
        dummy.Remove();
        return false;
    }
    f32 score = 0;
    if (!dummy.IsLost() && dummy.PointVisibleInFrustrum(dummy.GetNextPosition(), view, score)) return true;
    if (dummy.CanBeRemoved()) dummy.Remove(DUMMY_STATES::Waiting);
    return false;
}

// ---- Dummies of missions

s32 EnemyGenerator_G::CreateDummy(u32 id, const Node_ZHdl& node, const Name_Z& kind) {
    EnemyDummyGen* dummy = node.IsValid() ? CreateNewDummy(*node.Get(), kind) : nullptr;
    if (!dummy) return -1;
    dummy->id = id;
    if (dummy->GetState() == DUMMY_STATES::Waiting) dummy->Generate();
    return dummy->GetState() == DUMMY_STATES::Out ? GetDummyId(dummy) : -1;
}

void EnemyGenerator_G::DesactivateDummy(u32 id) {
    EnemyDummyGen** found = std::ranges::find(dummies, id, &EnemyDummyGen::id);
    if (id == 0 || found == dummies.end()) return; // the level's own dummies have 0
    EnemyDummyGen* dummy = *found;
    // The destructor doesn't give the agent back, so this must happen before the delete.
    dummy->Remove(DUMMY_STATES::Finished);
    dummies.Remove(GetDummyId(dummy));
    delete dummy;
}

// ---- Searches

template <class Matches>
static s32 IndexWhere(std::span<EnemyDummyGen* const> dummies, Matches matches) {
    const auto found = std::ranges::find_if(dummies, matches);
    return found == dummies.end() ? -1 : s32(found - dummies.begin());
}

EnemyDummyGen* EnemyGenerator_G::GetDummy(s32 index) const {
    return index >= 0 && index < dummies.GetSize() ? dummies[index] : nullptr;
}

EnemyDummyGen* EnemyGenerator_G::GetDummyForNode(const Node_ZHdl& node) const {
    // Dummies whose node was forgotten hold an empty handle too, and a search for one would find
    // them.
    if (!node.IsValid()) return nullptr;
    return GetDummy(IndexWhere(dummies, [&](const EnemyDummyGen* dummy) { return dummy->GetNode() == node; }));
}

s32 EnemyGenerator_G::GetDummyId(const EnemyDummyGen* wanted) const {
    return IndexWhere(dummies, [&](const EnemyDummyGen* dummy) { return dummy == wanted; });
}

s32 EnemyGenerator_G::GetDummyId(const Agent_Z& agent) const {
    const Agent_ZHdl wanted(agent.GetHandle());
    return IndexWhere(dummies, [&](const EnemyDummyGen* dummy) { return dummy->GetAgent() == wanted; });
}
