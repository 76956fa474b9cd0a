/*
 * Keeps a fixed pool of light pairs in the level's node tree and hands them out anew in each
 * frame. GameActivated creates the pool and GameRemoved takes it out. Update switches all the
 * lights off, then gives a pair to the hero and to the actors of running cutscenes, until the
 * slots run out. Which figure a pair lights is settled by light group bits on the light and on the
 * figure's object. Actors also take the light of the volume around them, with or without a pair.
 */
#include "PersoLight_G.h"
#include "CameraAgent_Z.h"
#include "CameraMove_G.h"
#include "ClassManager_Z.h"
#include "DebugSwitches_G.h"
#include "EditorText_G.h"
#include "GameManager_Z.h"
#include "LightVolumeAgent_G.h"
#include "Lod_Z.h"
#include "Omni_Z.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "RtcAgent_Z.h"
#include "RtcPlayer_Z.h"
#include "ScriptExternals_G.h"
#include "ScriptManager_G.h"
#include <bit>

PersoLight_G& PersoLight() { return ScriptMgr().GetPersoLight(); }

namespace {

constexpr f32 FullReach = 1, Reach = 7; ///< distances between which a light fades
// Indexed by OMNI_TYPE, so the order has to match.
constexpr Color Colors[] = {{0.5f, 0.5f, 0.25f, 1}, {0, 0, 0, 1}};
// Distances of the lights from the figure.
constexpr f32 BackAbove = 3, BackBeside = 1.8f, BackBehind = 1.5f, TopAbove = 6;

/// The bit of the slot's own light group.
constexpr u32 SlotBit(s32 slot) { return 1u << (std::countr_zero(u32(ObjectFlag::LightGroups)) + slot); }
/// Passed as the elapsed time, in seconds, to change a light without blending: it is long enough to complete any
/// blending.
constexpr f32 FullBlendTime = 10;

/// Gives the node the light of the smallest light volume around `position`, if there is one.
void CheckLightForLod(Node_Z& node, const Vec3f& position, f32 dt) {
    constexpr f32 Radius = 0.5f;
    const World_Z* world = node.GetWorld();
    const Agent_Z* volume =
        world ? LightVolumeAgent_G::GetSmallestLightVolume(*world, {position, Radius}).Get() : nullptr;
    // Outside of all volumes, the node keeps the light that it has.
    if (!volume || !volume->GetNode().IsValid()) return;
    EXT_SetVolumeLight(node, *volume, dt);
    node.SetLight(volume->GetNode().Get()->GetLight());
}

constexpr Words_G LightWords({{"VOLUMELIGHT"}, {"NOPERSOLIGHT"}});

} // namespace

void PersoLight_G::TellWords(WordList_G& words) { words.Add(LightWords); }

void PersoLight_G::GameActivated(const Game_ZHdl& newGame) {
    // Removes the old pool first, also when the new game has no world; then nothing is created and
    // the manipulator stays inactive.
    GameRemoved();
    const World_Z* world = newGame.IsValid() ? newGame.Get()->GetWorld().Get() : nullptr;
    Node_Z* root = world ? world->GetRoot().Get() : nullptr;
    if (!root) return;
    for (s32 slot = 0; slot < NbSlots; ++slot)
        for (OMNI_TYPE type : {BackLight, TopLight}) CreateOmni(*root, slot, type);

    NodeArray things;
    world->GetNodesByObjectType(things, LOD_Z);
    for (const Node_ZHdl& thing : things)
        if (Node_Z* node = thing.Get(); Says(node, LightWords["VOLUMELIGHT"]))
            CheckLightForLod(*node, node->GetWorldTranslation(), FullBlendTime);
    Activate();
}

void PersoLight_G::GameRemoved() {
    // Each handle is emptied before its node is removed, so GetOmniNode answers null from then on.
    for (auto& pair : omnis)
        for (Node_ZHdl& omni : pair)
            if (Node_Z* node = std::exchange(omni, {}).Get()) node->Remove(true, false);
    Deactivate();
}

void PersoLight_G::CreateOmni(Node_Z& root, s32 slot, OMNI_TYPE type) {
    Omni_Z* light = Handle_Z<Omni_Z>(gData.ClassMgr->NewObject("Omni_Z")).Get();
    const Node_ZHdl handle(gData.ClassMgr->NewObject("Node_Z"));
    Node_Z* node = handle.Get();
    // If either object can't be made, the slot's handle stays empty, and MoveOmni passes over it.
    if (!light || !node) return;
    omnis[slot][type] = handle;

    // A new light stays off until MoveOmni places it for a figure.
    light->DisableFlag(ObjectFlag::SwitchedOn | ObjectFlag::Preferred | ObjectFlag::CastsShadow);
    light->EnableFlag(ObjectFlag::MostPreferred | SlotBit(slot));
    if (type == TopLight) light->EnableFlag(ObjectFlag::CastsShadow);
    light->SetStart(FullReach);
    light->SetEnd(Reach);
    light->SetColor(Colors[type]);
    light->Changed();

    root.AddSon(handle, false);
    node->SetObject(light);
    node->Changed();
    node->Update();
}

Node_Z* PersoLight_G::GetOmniNode(s32 slot, OMNI_TYPE type) const { return omnis[slot][type].Get(); }

void PersoLight_G::MoveOmni(s32 slot, OMNI_TYPE type, const Vec3f& position) {
    Node_Z* node = GetOmniNode(slot, type);
    if (!node) return;
    // The object needs no check: CreateOmni gives a light to each node that it stores.
    node->GetObject()->EnableFlag(ObjectFlag::SwitchedOn);
    node->SetTranslation(position);
    node->Changed();
    node->Update();
}

// Needs a free slot, which the caller has to make sure of: the slot number isn't checked here and
// indexes the pool.
void PersoLight_G::UseOmni(const Vec3f& eye, const Vec3f& position, Node_Z& figure) {
    // If `away` rises or falls by more than this, the camera is almost straight above or below the figure.
    constexpr f32 NearlyVertical = 0.995f;
    const auto unit = [](Vec3f v) {
        v.CNormalize();
        return v;
    };
    const Vec3f away = unit(position - eye);
    Vec3f side, upward;
    // The cross product with the vertical shrinks to nothing as the view gets vertical, and would
    // give no usable direction. Within about 6 degrees of it, the other branch starts from the
    // world's right axis instead.
    if (Abs(away.y) < NearlyVertical) {
        side = unit(away ^ VEC3F_UP);
        upward = unit(side ^ away);
    } else {
        upward = unit(VEC3F_RIGHT ^ away);
        side = unit(away ^ upward);
    }
    const s32 slot = nbUsedSlots++;
    // The offsets follow the camera's view, so this light stays behind the figure as the camera
    // goes round it. The top light below uses the world's vertical and doesn't depend on the
    // camera.
    MoveOmni(slot, BackLight, position + upward * BackAbove + side * BackBeside + away * BackBehind);
    MoveOmni(slot, TopLight, position + VEC3F_UP * TopAbove);

    if (Object_Z* object = figure.GetObject()) {
        object->EnableFlag(ObjectFlag::LightGroups);
        // The figure's bit is now clear where its own pair's bit is set, and set for the other
        // slots. In slot 2, for example, the bits of 2 and of 10, the one after the last slot, are
        // clear.
        object->DisableFlag(SlotBit(slot) | SlotBit(NbSlots));
    }
}

void PersoLight_G::Update(f32 dt) {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    const CameraAgent_Z* camera = game ? game->GetCameraAgent(0).Get() : nullptr;
    // Without a usable camera, the lights stay as the last frame left them.
    if (!camera || !camera->GetCameraManipulator().IsValid() || camera->GetViewport() < 0) return;
    const Node_Z* eyeNode = gData.MainRdr->GetViewport(camera->GetViewport()).GetCamera().Get();
    if (!eyeNode) return;
    const Vec3f eye = eyeNode->GetWorldTranslation();

    // Comes before the slots are given out, so that no light stays on for a figure that has gone.
    for (auto& pair : omnis)
        for (const Node_ZHdl& omni : pair)
            if (Node_Z* node = omni.Get()) node->GetObject()->DisableFlag(ObjectFlag::SwitchedOn);
    if (gDebug.NoBackOmniInRtc) return;

    nbUsedSlots = 0;
    const Player_G* hero = MainPlayer();
    const CameraMove_G* chase = CameraMove_G::Of(game);
    // The hero comes first and so gets slot 0; without a hero, the first actor takes it. His back
    // light follows the eye of the chase camera if there is one, while actors use the camera of
    // the viewport.
    if (Node_Z* node = hero ? hero->GetNode().Get() : nullptr)
        UseOmni(chase ? chase->GetEye() : eye, node->GetWorldTranslation(), *node);
    for (s32 i = 0; i < game->GetNbRtc(); ++i) {
        const RtcAgent_Z* cutscene = game->GetRtc(i).Get();
        if (cutscene && cutscene->GetPlayer().IsValid()) LightActors(*cutscene->GetPlayer().Get(), eye, dt);
    }
}

void PersoLight_G::LightActors(const RtcPlayer_Z& cutscene, const Vec3f& eye, f32 dt) {
    // For this many seconds from the start, actors get the light of their position without blending. Otherwise they'd
    // appear in the light of the place where they were made.
    constexpr f32 FirstFrames = 0.1f;
    // At 30 frames a second, this covers the first three frames.
    const f32 blend = cutscene.GetCurTime() < FirstFrames ? FullBlendTime : dt;
    for (s32 i = 0; i < cutscene.GetNbNode(); ++i) {
        Node_Z* node = cutscene.GetNode(i).Get();
        // Only nodes that the cutscene owns and that have a Lod_Z are handled.
        Lod_Z* figure = node && cutscene.OwnsNode(i) ? Lod_Z::Of(node) : nullptr;
        if (!figure) continue;
        figure->EnableFlag(ObjectFlag::DeferDraws);
        Vec3f position = node->GetWorldTranslation();
        Sphere_Z body;
        // The free slot is checked first, as UseOmni requires. A figure that gets no pair, such as
        // the eleventh, still goes on to the volume's light below, at its node's position instead
        // of its body's centre.
        if (nbUsedSlots < NbSlots && !FindLine(figure->GetUserDefine(), LightWords["NOPERSOLIGHT"]) &&
            figure->GetWorldShadowSphere(node, body)) {
            position = body.Centre;
            UseOmni(eye, position, *node);
        }
        CheckLightForLod(*node, position, blend);
    }
}
