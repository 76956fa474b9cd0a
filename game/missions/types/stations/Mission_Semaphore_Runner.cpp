// The runner, during the cutscenes and between them, and the things that he carries.
#include "EnemyGenerator_G.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "Message_Z.h"
#include "Mission_Semaphore.h"
#include "PlayerMove_G.h"
#include "RtcAgent_Z.h"
#include "RtcMessage_G.h"
#include "RtcPlayer_Z.h"
#include "Skel_Z.h"
#include "StateTools_G.h"

namespace {

constexpr Color RunnerColor(1, 1, 1, 1);

void Tint(const Node_Z& node) {
    if (ObjectDatas_Z* data = node.GetObjectDatas()) data->SetDfltColor(RunnerColor);
}

/// Calls `visit` for each of the cutscene's own figures, with the figure's name.
template <class Visit>
void ForEachActor(const RtcAgent_Z* cutscene, Visit visit) {
    const RtcPlayer_Z* player = cutscene ? cutscene->GetPlayer().Get() : nullptr;
    const Rtc_Z* rtc = player ? cutscene->GetRtc().Get() : nullptr;
    // The loop stops at the shorter of the two lists, because the figure comes from the player and
    // its name from the same index of the cutscene's data: with 12 nodes and 10 entries, 10 are
    // looked at. A missing cutscene, player or data leaves `rtc` null, and since that is tested
    // first, `player` is not touched then.
    for (s32 i = 0; rtc && i < Min(player->GetNbNode(), rtc->nodes.GetSize()); ++i)
        if (Node_Z* node = player->GetNode(i).Get(); player->OwnsNode(i) && Skel_Z::Of(node))
            visit(*node, rtc->nodes[i].sourceName);
}

/// Calls `visit` for each figure of all loaded cutscenes, with the figure's name.
template <class Visit>
void ForEachActor(Visit visit) {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    for (s32 slot = 0; game && slot < game->GetNbRtc(); ++slot) ForEachActor(game->GetRtc(slot).Get(), visit);
}

// Passes on the place's translation but not its rotation. A handle without a node is skipped.
void MoveTo(const Node_ZHdl& moved, const Node_Z& place) {
    if (Node_Z* node = moved.Get()) node->SetFromWorldTrans(place.GetWorldTranslation());
}

// Pose 0 means Idle; pose 1 is animation 272 and pose 3 is 274. The cast keeps the low 16 bits of
// the number, so 65537 gives the same animation as 1.
void PoseRunner(CreaturesMove_G& runner, s32 pose) {
    constexpr s32 BeforeFirstPose = 271;
    runner.SetCurrentState(State::STATIC_ACTION);
    runner.StaticWaitAnim = Anim::Idle;
    runner.StaticAnim = pose != 0 ? BeforeFirstPose + u16(pose) : s32(Anim::Idle);
    PST_TOOLS_SetAnim(&runner, runner.StaticAnim);
}

} // namespace

// ---- Between the cutscenes

void Mission_Semaphore::SetFirstEnemyAtStart() {
    // The watcher is shown first, so he appears even if no runner can be made. The object is put
    // on the stage only after the runner was created there, at the same position and rotation.
    ShowWatcher();
    const Node_Z* stage = FindNode(Name_Z(settings.stage));
    CreaturesMove_G* mover = stage ? CreateRunner(*stage, Name_Z(settings.runner)) : nullptr;
    if (!mover) return;
    mover->SetCurrentState(State::WAIT);
    PST_TOOLS_SetAnim(mover, Anim::Idle);
    if (Node_Z* carried = objects[currentObject].node.Get()) {
        carried->SetFromWorldTransRot(stage->GetWorldTranslation(), stage->GetWorldRotation());
        carried->UnHide(false);
    }
}

// Has the generator make a dummy at `place`, then takes over the mover that belongs to it. The
// answer is null if the generator, the camera's node, the dummy or the mover is missing, so
// callers must check it before they set a state or an animation.
CreaturesMove_G* Mission_Semaphore::CreateRunner(const Node_Z& place, const Name_Z& kind) {
    EnemyGenerator_G* generator = EnemyGenerator();
    // The runner's dummy gets its id from the name of the camera's node. RemoveRunner finds it by this id.
    const Node_Z* camera = cameraPos.node.Get();
    if (!generator || !camera) return nullptr;
    const EnemyDummyGen* dummy =
        generator->GetDummy(generator->CreateDummy(camera->GetName().GetID(), Node_ZHdl(place.GetHandle()), kind));
    CreaturesMove_G* mover = dummy ? dummy->GetMover() : nullptr;
    if (!mover || !mover->UpdateFastPtrs()) return nullptr;
    // From here on the runner counts as present: FollowCutscene returns at once and
    // RtcMessageOnNode creates no second one, until RemoveRunner clears the handle or it stops
    // being valid.
    runner = CreaturesMove_GHdl(mover->GetHandle());

    PST_TOOLS_ResetSpeed(mover);
    mover->SetWatchTotalSpeed(VEC3F_NULL);
    PST_TOOLS_InitNormalState(mover);
    Tint(*mover->Node);

    // The present and the future position get the same values, so that no distance is left between
    // them for the mover to cover.
    faceTarget = place.GetWorldTranslation();
    mover->SetMyFuturePosAndRot(faceTarget, place.GetWorldRotation());
    mover->SetPosAndRot(faceTarget, place.GetWorldRotation());
    return mover;
}

// Works without `runner`, by the id alone. The handle is cleared even if the generator or the
// camera's node is gone, so that FollowCutscene goes back to the cutscene's figures.
void Mission_Semaphore::RemoveRunner() {
    EnemyGenerator_G* generator = EnemyGenerator();
    if (const Node_Z* camera = cameraPos.node.Get(); camera && generator)
        generator->DesactivateDummy(camera->GetName().GetID());
    runner = {};
}

// Besides the camera nodes and the runner, this hides the figures of all loaded cutscenes, not
// just those of the one that GetCutscene names.
void Mission_Semaphore::ReinitParcours() {
    cameraPos.PutBack();
    cameraTarget.PutBack();
    RemoveRunner();
    ForEachActor([](Node_Z& actor, const Name_Z&) { actor.Hide(false); });
}

// ---- In the cutscenes

void Mission_Semaphore::FollowCutscene() {
    // This is a squared distance, as HandObjectTo compares it without a root. It stands for about
    // 0.387: an object 0.38 away is taken (0.144), one 0.39 away is not (0.152).
    constexpr f32 ReachSquared = 0.15f;
    // The real runner is here: either the cutscene hasn't started yet, or he has replaced the figure that plays him.
    if (runner.IsValid()) return;
    ForEachActor(PreloadedRtcs_G::FindAgent(GetCutscene()), [&](const Node_Z& actor, const Name_Z& name) {
        if (name == Name_Z("RAT_01") && actor.GetObject()->GetName() == Name_Z("RTC_SEM2"))
            HandObjectTo(&actor, ReachSquared);
        // Runs for each figure, so with several of them the last one visited decides where
        // `faceTarget` ends up.
        faceTarget = actor.GetWorldTranslation();
    });
}

void Mission_Semaphore::TintActors() {
    ForEachActor([](const Node_Z& actor, const Name_Z&) { Tint(actor); });
}

// A message counts only while a cutscene plays and its node exists. That holds for FOCAL too,
// although it uses the message's `volume` and not the place.
void Mission_Semaphore::RtcMessageOnNode(const RegMessage_Z& message) {
    const Node_Z* place = message.node.Get();
    if (!place || !cutscenePlaying) return;
    switch (message.id) {
    case RtcMessage::SemaphoreRunner:
        // On the last step the object changes as soon as the message comes, before the test for an
        // existing runner, so it changes even if no new one is created. With 4 steps this happens
        // at step 3, since 3 + 1 >= 4.
        if (step + 1 >= settings.steps.GetSize()) TakeNextObject();
        if (CreaturesMove_G* mover = runner.IsValid() ? nullptr : CreateRunner(*place, message.name))
            PoseRunner(*mover, s32(message.extra));
        break;
    case RtcMessage::SemaphoreCamera:
        if (message.name == Name_Z("POS")) MoveTo(cameraPos.node, *place);
        if (message.name == Name_Z("TARGET")) MoveTo(cameraTarget.node, *place);
        if (message.name == Name_Z("FOCAL")) fov = message.volume;
        break;
    case RtcMessage::SemaphoreFace: faceTarget = place->GetWorldTranslation(); break;
    }
}

// ---- What he carries

void Mission_Semaphore::FindObjects() {
    // Sons beyond MaxObjects are neither hidden nor remembered, which keeps the index within
    // `objects`.
    const Nodes sons = GetSonsOf(Name_Z("DEF_SEMOBJ"));
    nbObjects = Min(sons.GetSize(), MaxObjects);
    currentObject = 0;
    for (s32 i = 0; i < nbObjects; ++i) {
        sons[i].Get()->Hide(false);
        objects[i].Remember(sons[i].Get());
        // Comes after Remember, so that the hero's position is what stays in `home`. Without a
        // hero, `home` is left as it was.
        if (const PlayerMove_G* hero = HeroMove()) objects[i].home = hero->GetPos();
    }
}

// Goes round in a circle: with 3 objects, 0, 1, 2 and then 0 again. Without any, the index still
// returns to 0. The old object is hidden before the new one is shown, so a single object ends up
// visible.
void Mission_Semaphore::TakeNextObject() {
    if (Node_Z* last = objects[currentObject].node.Get()) last->Hide(false);
    if (++currentObject >= nbObjects) currentObject = 0;
    if (Node_Z* next = objects[currentObject].node.Get()) next->UnHide(false);
}

void Mission_Semaphore::HandObjectTo(const Node_Z* carrier, f32 reachSquared) const {
    const Skel_Z* skeleton = Skel_Z::Of(carrier);
    const BoneNode_Z* hand = skeleton ? skeleton->GetBoneNode(BoneId::Link) : nullptr;
    Node_Z* object = objects[currentObject].node.Get();
    if (!hand || !object) return;
    // The bone's translation is taken as relative to the carrier, and the carrier's matrix brings
    // it into the world. The rotations are combined in the same order further down.
    const Vec3f position = carrier->GetWorldMatrix() * hand->GetWorldTranslation();
    // Leaves the object alone until the hand comes near it. Once moved, it lies exactly at the
    // hand, so later calls keep it there as long as the hand moves less than the reach between
    // them.
    if ((position - object->GetWorldTranslation()).GetNorm2() >= reachSquared) return;
    object->SetFromWorldTransRot(position, carrier->GetWorldRotation() * hand->GetWorldRotation());
    object->Update();
    object->UnHide(false);
}
