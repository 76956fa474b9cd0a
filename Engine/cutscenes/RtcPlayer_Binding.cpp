// Finds and copies the nodes of a cutscene, and releases them.
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Lod_Z.h"
#include "Log_Z.h"
#include "NameText_Z.h"
#include "RtcAgent_Z.h"
#include "RtcPlayer_Z.h"
#include "World_Z.h"

/// Finds a node by its resource name. Null when the name belongs to something else.
static Node_ZHdl FindNode(const Name_Z& name) {
    const BaseObject_ZHdl found = gData.ClassMgr->GetHandleByName(name);
    return gData.ClassMgr->GetClassName(found) == Name_Z("Node_Z") ? Node_ZHdl(found) : Node_ZHdl();
}

// Works for any list whose entries have a nodeIndex and a name. It only writes to the log: a stray
// entry stays in its list, and GetNode later answers null for its index.
template <class Tracks>
static void ReportStrays(const Rtc_Z& rtc, const Tracks& tracks) {
    for (const auto& track : tracks)
        if (u32(track.nodeIndex) >= u32(rtc.nodes.GetSize()))
            LogLine("cutscene %s: %s has no node", NameText(rtc.GetName()), NameText(track.name));
}

void RtcPlayer_Z::InitRtc(const World_ZHdl& newWorld, const Rtc_ZHdl& newCutscene, const RtcAgent_ZHdl& owner,
                          const Node_ZHdl& parent, s32 onViewport) {
    if (!nodes.IsEmpty()) return;
    cutscene = newCutscene, viewport = onViewport, world = newWorld, agent = owner;
    const Rtc_Z* rtc = cutscene.Get();
    time = 0;
    // Without a cutscene the duration is 0, so the first step after Start that moves the clock
    // makes the agent end it.
    duration = rtc ? rtc->duration : 0;
    if (!rtc || !world.IsValid()) return;
    ReportStrays(*rtc, rtc->nodeTracks);
    ReportStrays(*rtc, rtc->cameraTracks);
    ReportStrays(*rtc, rtc->omniTracks);
    ReportStrays(*rtc, rtc->actors);

    // An entry is added even when Bind finds nothing, so that the indexes match those of
    // rtc->nodes, which the tracks and parentIndex use.
    for (const RtcNode& entry : rtc->nodes) nodes.Add({Bind(*rtc, entry), entry.existing});
    // A second pass, because parentIndex can name an entry that comes later in the list.
    for (s32 i = 0; i < nodes.GetSize(); ++i)
        if (Node_Z* copy = nodes[i].node.Get(); copy && !nodes[i].existing)
            Hang(rtc->nodes[i], *copy, parent.IsValid() ? parent : world.Get()->GetRoot());
    AimCameras(*rtc);
    // With no camera track, there is nothing to cut to at the start. RtcAgent_Z::Start tests this
    // flag after InitRtc returns.
    if (rtc->cameraTracks.IsEmpty() && agent.IsValid()) agent.Get()->EnableFlag(AgentFlag::KeepsCamera);
    for (const RtcPerso& actor : rtc->actors) Cast(actor);

    bands.Remove();
    UpdateWorld(*rtc);
    MarkNodes(false);
    AfterInit();
}

Node_ZHdl RtcPlayer_Z::Bind(const Rtc_Z& rtc, const RtcNode& entry) const {
    if (entry.existing) {
        const Node_ZHdl found = FindNode(entry.nodeName);
        // The search goes by name alone, so the roots are compared: a node under another world's
        // root counts as not found.
        if (found.IsValid() && found.Get()->GetRoot() == world.Get()->GetRoot()) return found;
        Console_Z::PrintErrorString("?>Rtc Object from Map not found (Stream Default ?)\n(%d)",
                                    s32(entry.nodeName.GetID()));
        LogLine("cutscene %s: the level has no node %s", NameText(rtc.GetName()), NameText(entry.nodeName));
        return {};
    }
    Node_Z* source = entry.node.Get();
    if (!source) {
        LogLine("cutscene %s: its node %s isn't there", NameText(rtc.GetName()), NameText(entry.node.GetName()));
        return {};
    }
    const Node_ZHdl handle = source->Clone(true);
    if (Node_Z* copy = handle.Get()) {
        copy->DisableFlag(NodeFlag::Collides);
        if (!rtc.nodeTracks.IsEmpty()) copy->SetAgent(agent);
    }
    return handle;
}

/// Adds a copied node to its parent. If the parent is missing, or is the copy itself or in its subtree, the copy isn't
/// added anywhere.
void RtcPlayer_Z::Hang(const RtcNode& entry, Node_Z& copy, const Node_ZHdl& top) const {
    // An index goes before a name, and a name before `top`. With parentIndex 2, the parent is the
    // third entry of the list, whatever parentName says. If an index or a name leads to nothing,
    // `top` isn't used instead.
    Node_ZHdl handle = top;
    if (entry.parentIndex >= 0)
        handle = GetNode(entry.parentIndex);
    else if (!entry.parentName.IsNull())
        handle = FindNode(entry.parentName);
    Node_Z* parent = handle.Get();
    const Node_ZHdl son(copy.GetHandle());
    // Adding the copy below itself would close the tree into a ring.
    if (!parent || parent == &copy || parent->IsSon(son))
        return LogLine("cutscene %s: %s has no node to hang on", NameText(cutscene.Get()->GetName()),
                       NameText(entry.sourceName));
    parent->AddSon(son, false);
    copy.SetLight(parent->GetUpperDLight());
    copy.SetHFog(parent->GetUpperHFog());
}

/// When a camera looks at a stored node of the cutscene, makes it look at that node in the world.
void RtcPlayer_Z::AimCameras(const Rtc_Z& rtc) const {
    for (const AnimationCamera_Z& track : rtc.cameraTracks) {
        Camera_Z* lens = GetCamera(track);
        if (!lens) continue;
        // The camera still refers to the node stored with the cutscene, while the world holds a
        // copy or the level's own node, so the two are matched by name. The first match wins.
        if (const Node_Z* target = lens->GetStoredTargetNode().Get())
            for (s32 i = 0; i < rtc.nodes.GetSize(); ++i)
                if (rtc.nodes[i].sourceName == target->GetName()) {
                    lens->SetTargetNode(GetNode(i));
                    break;
                }
        track.UpdateFrame(0, *lens);
    }
}

void RtcPlayer_Z::Cast(const RtcPerso& actor) {
    const Node_ZHdl handle = GetNode(actor.nodeIndex);
    Node_Z* node = handle.Get();
    if (!node) return;
    if (Object_Z* object = actor.object.Get(); object != node->GetObject()) {
        node->SetObjectDatas({}); // they belong to the former object
        node->SetObject(object);
    }
    node->AfterEndLoad();
    node->InitNode();
    node->Changed();
    if (LodData_Z* data = LodData_Z::Of(node)) data->EnableFlag(ObjectDataFlag::FinestLevel);

    // An actor without an animation gets its object but no PlayAnim_Z, so `actors` can be shorter
    // than rtc->actors, and their indexes needn't match.
    if (!actor.animation.Get()) return;
    const PlayAnim_ZHdl player(gData.ClassMgr->NewObject("PlayAnim_Z"));
    if (!player.IsValid()) return;
    actors.Add({player, actor.animation});
    player.Get()->SetNode(handle);
}

void RtcPlayer_Z::MarkNodes(bool mark) {
    const Rtc_Z* rtc = cutscene.Get();
    if (!rtc) return;
    for (const BoundNode& bound : nodes) {
        Node_Z* node = bound.node.Get();
        if (!node) continue;
        if (bound.existing) mark ? node->EnableFlag(NodeFlag::LinksFixed) : node->DisableFlag(NodeFlag::LinksFixed);
        if (LodData_Z* data = LodData_Z::Of(node); data && !mark) data->FlushShadowData();
    }
    // Goes through the cutscene's own list instead of `actors`, so that actors without an
    // animation are shown and hidden too.
    for (const RtcPerso& actor : rtc->actors)
        if (Node_Z* node = GetNode(actor.nodeIndex).Get()) mark ? node->UnHide(false) : node->Hide(false);
}

void RtcPlayer_Z::ShutRtc() {
    // Needs the list of nodes, so it runs before that is emptied: it takes LinksFixed off the
    // level's nodes, which stay in the world.
    MarkNodes(false);
    for (const BoundNode& bound : nodes)
        if (Node_Z* copy = bound.node.Get(); copy && !bound.existing) copy->Remove(false, true);
    // The empty list is what lets InitRtc bind again.
    nodes.Empty();
    for (const Actor& actor : actors)
        if (PlayAnim_Z* player = actor.player.Get()) player->SetAnim({}, 0, true, 0);
    actors.Flush();
}

Camera_Z* RtcPlayer_Z::GetCamera(const RtcTrack_Z& track) const { return Camera_Z::Of(GetNode(track.nodeIndex).Get()); }

// UpdateRange calls this after the tracks have moved the nodes, and before UpdateLod looks for the
// ground below them.
void RtcPlayer_Z::UpdateWorld(const Rtc_Z& rtc) const {
    Node_Z* root = world.IsValid() ? world.Get()->GetRoot().Get() : nullptr;
    if (root) root->Update();
    // Turn the cameras last, when the nodes that they look at are in place.
    for (const AnimationCamera_Z& track : rtc.cameraTracks)
        if (Camera_Z* lens = GetCamera(track)) lens->UpdateObject(GetNode(track.nodeIndex).Get(), nullptr);
}
