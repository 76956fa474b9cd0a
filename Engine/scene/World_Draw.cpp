// How a world is drawn: first the sky, then the background, then the nodes.
#include "Globals_Z.h"
#include "HFog_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "NodeDraw_Z.h"
#include "Renderer_Z.h"
#include "Warp_Z.h"
#include "World_Z.h"
#include <cstdio>

// ---- The nodes of a world

/// Gives the node the point lights that reach it.
static void GetOmniOnClip(DrawInfo_Z& info, const Node_Z& node, OmnisInView& omnis) {
    info.omniCandidates.Empty();
    if (node.HasFlag(NodeFlag::NoOmnis)) return;
    const Sphere_Z& sphere = info.clip.sphere;
    for (OmniFrust_Z& omni : omnis) {
        const f32 reach = sphere.Radius + omni.sphere.Radius;
        if ((sphere.Centre - omni.sphere.Centre).GetNorm2() < reach * reach) info.omniCandidates.Add(&omni);
    }
}

/// Tests the node's sphere and, if the sphere crosses a plane of the view, also its box. In a locked view, the tests
/// use the locked camera, while the node is drawn from the current one.
static bool IsInView(DrawInfo_Z& info, Node_Z& node) {
    const Frustrum_Z& frustrum = info.camera->GetFrustrum();
    if (!SphereVsFrustrum(frustrum, info, &node)) return false;
    const Object_Z& object = *node.GetObject();
    if (info.clip.flags == 0 || !object.HasFlag(ObjectFlag::HasBox)) return true;
    const Mat4x4 toView = info.camera->GetViewMatrix() * node.GetWorldMatrix();
    return BoxVsFrustrumAndFlags(frustrum, toView, object.GetBox(), info.clip.flags, node.GetWorldScale());
}

/// The nodes that a viewport saw when the view was locked, and its camera as it was then. As long as the view is
/// locked, the viewport draws these nodes, without point lights, and doesn't search the grid. Null when the view isn't
/// locked.
World_Z::Snapshot* World_Z::GetSnapshot(s32 viewport) {
    if (u32(viewport) >= MaxSnapshots) return nullptr;
    Snapshot*& snapshot = snapshots[viewport];
    if (!gData.HasProgramFlag(ProgramFlag::LockView))
        delete std::exchange(snapshot, nullptr);
    else if (!snapshot)
        snapshot = new Snapshot;
    return snapshot;
}

static void DrawUnclipped(const NodeArray& nodes, NodeDraw_Z& drawer, DrawInfo_Z& info, OmnisInView& omnis) {
    for (const Node_ZHdl& handle : nodes) {
        Node_Z* node = handle.Get();
        if (!node || node->HasFlag(drawer.GetExcluded()) || !drawer.IsShown(*node)) continue;
        drawer.Place(*node);
        GetOmniOnClip(info, *node, omnis);
        drawer.Draw(*node);
    }
}

/// Draws nodes even where the occluder hides them, up to the far clip distance.
static void DrawUnoccluded(const NodeArray& nodes, NodeDraw_Z& drawer, DrawInfo_Z& info, OmnisInView& omnis) {
    constexpr u32 AnyFlag = ~0u;
    const f32 occludedFar = info.camera->GetFrustrum().OccludedFar;
    info.camera->SetOccludedFarClip(info.camera->GetFarClip());
    for (const Node_ZHdl& handle : nodes) {
        Node_Z* node = handle.Get();
        if (!node || node->HasFlag(drawer.GetExcluded()) || !drawer.IsShown(*node, AnyFlag)) continue;
        if (!SphereVsFrustrum(info.camera->GetFrustrum(), info, node)) continue;
        GetOmniOnClip(info, *node, omnis);
        drawer.Draw(*node, AnyFlag);
    }
    info.camera->SetOccludedFarClip(occludedFar);
}

void World_Z::DrawObjects(DrawInfo_Z& info) {
    constexpr s32 MaxDrawn = Mat4x4Buffer_Z::User_NbMatrix; // a level can't hold more
    NodeDraw_Z drawer(info);
    OmnisInView omnis;
    LocalZone_Z<MaxDrawn> seen(0, drawer.GetExcluded()), others(0, drawer.GetExcluded());

    Snapshot* snapshot = GetSnapshot(info.viewportIndex);
    const bool locked = snapshot && !snapshot->nodes.IsEmpty();
    if (locked) info.camera = &snapshot->camera;
    info.camera->GetOccluded(info);
    if (locked) {
        for (const Node_ZHdl& node : snapshot->nodes)
            if (node.IsValid()) seen.AddNode(node.Get());
    } else {
        drawGrid.SetFrustrum(omnis, seen, others, info, 0, drawer.GetExcluded());
    }

    for (const SeadZoneData_Z& found : seen) {
        Node_Z& node = *found.node;
        if (!drawer.IsShown(node) || !IsInView(info, node)) continue;
        GetOmniOnClip(info, node, omnis);
        drawer.Draw(node);
        node.EnableFlag(NodeFlag::Drawn);
        if (snapshot && !locked) snapshot->nodes.Add(Node_ZHdl(node.GetHandle()));
    }
    if (snapshot && !locked) snapshot->camera = *info.camera;

    DrawUnclipped(unclipped, drawer, info, omnis);
    DrawUnoccluded(unoccluded, drawer, info, omnis);
}

// ---- The whole world

/// Draws a background object at the place of its node, or at the root if no node shows it.
static void DrawBackground(DrawInfo_Z& info, Object_Z& object, Node_Z& root) {
    Node_Z* node = &root;
    while (node && node->GetObject() != &object) node = node->GetFollowing(&root);
    if (!node) node = &root;
    NodeDraw_Z(info).Place(*node);
    info.omniCandidates.Empty();
    info.node = node;
    info.light = node->GetLight();
    info.fog = node->GetHFog();
    info.alpha = 1;
    object.Draw(info, nullptr);
}

/// Draws a map of the sub-levels around the camera. The direction in which the camera looks is up on the map. By
/// default, a unit is one pixel long.
static void DrawMap(const DrawInfo_Z& info, const DynArray_Z<SubWorldData_Z, 8>& subLevels) {
    constexpr f32 Depth = 0.1f;
    const Vec3f& eye = info.camera->GetPosition();
    Vec3f heading = info.camera->GetDirection();
    if (!heading.CHNormalize()) heading = VEC3F_FRONT;
    // The place of a point (x, z) of the level on the screen. When the camera looks along +Z, the map has +X on the
    // left and +Z at the top. On the screen, x grows to the right and y downwards, so both are negated.
    const auto onScreen = [&](const Vec2f& p) {
        Vec2f out;
        Renderer_Z::GetScreen2DPt(out, {-p.x, -p.y}, {-eye.x, -eye.z},
                                  {info.x + 0.5f * info.width, info.y + 0.5f * info.height}, {heading.z, -heading.x},
                                  SubWorld_Z::SubWorldDisplayScale);
        return out;
    };
    const auto drawOutline = [&](const Vec2f* points, s32 count, const Color& color) {
        for (s32 i = 0; i < count; ++i)
            gData.MainRdr->DrawLine(onScreen(points[i]), onScreen(points[(i + 1) % count]), color, Depth);
    };

    const s32 chosen = Clamp(SubWorld_Z::SubWorldDisplayID, 0, subLevels.GetSize() - 1);
    for (s32 i = 0; i < subLevels.GetSize(); ++i) {
        const SubWorldData_Z& part = subLevels[i];
        const bool present = part.state & SubWorldData_Z::Present;
        drawOutline(part.range.polygon.GetArrayPtr(), part.range.polygon.GetSize(), present ? COLOR_GREEN : COLOR_RED);
        char caption[16];
        const char* mark = i != chosen ? "" : SubWorld_Z::SubWorldDisplaySelection ? "* " : " >";
        std::snprintf(caption, sizeof caption, "%s%d", mark, part.id);
        const Vec2f centre = (part.range.rect.Min + part.range.rect.Max) * 0.5f;
        gData.MainRdr->DrawString(onScreen(centre), caption, COLOR_WHITE, Depth, 1);
    }
    Frustrum2D_Z view;
    info.camera->GetFrustrum2D(view);
    drawOutline(view.Points, view.Count, COLOR_YELLOW);
}

void World_Z::Draw(DrawInfo_Z& info) {
    if (!info.camera || !info.cameraNode) return;
    Camera_Z* camera = info.camera;
    if (!sceneHidden) {
        gData.MainRdr->SetViewMatrix(false);
        if (Warp_Z* around = warp.Get()) {
            info.cameraPosition = {0, 0, 0, 1};
            around->Draw(info);
        }
        info.cameraPosition = Vec4f(info.cameraNode->GetWorldTranslation());
        info.worldToCamera = camera->GetViewMatrix();
        gData.MainRdr->SetViewMatrix(true);

        info.fogSource = fog.Get();
        for (const Link_Z<Object_Z>& background : backgrounds)
            if (Object_Z* object = background.Get(); object && root.Get()) DrawBackground(info, *object, *root.Get());
        DrawObjects(info);
        info.fogSource = nullptr;
    }

    const bool asksForOccluder = gData.HasProgramFlag(ProgramFlag::Occluder);
    if (asksForOccluder && !info.occluder && !gData.HasGameFlag(GameFlag::FilesFromDisc))
        gData.MainRdr->DrawString({info.x + 0.25f * info.width, info.y + 10}, "No Occlusion", COLOR_WHITE, 0.1f, 1);
    if (gData.HasProgramFlag(ProgramFlag::DisplayStream)) DrawMap(info, subLevels);
}
