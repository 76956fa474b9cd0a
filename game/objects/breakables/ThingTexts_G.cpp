// What breakables share with the other things of a level: their keywords, action lines and action spheres.
#include "ClassManager_Z.h"
#include "CutsceneLines_G.h"
#include "IT_Break.h"
#include "Keywords_G.h"
#include "LevelData_G.h"
#include "Lod_Z.h"
#include "Mesh_Z.h"
#include "ScriptManager_G.h"
#include "ThingTools_G.h"
#include "VolumeAgent_Z.h"

namespace {

// ---- Keywords

using Info = UserDefineInfo_G;

template <u32 Actions>
void Allow(Info& info, const EditorLine&) {
    info.actions |= Actions;
}

constexpr Keyword<Info> BreakWords[] = {
    {"STOMP", Allow<BreakBy::Stomp>},
    {"SMASH", Allow<BreakBy::Stomp>},
    {"SPIN", Allow<BreakBy::Spin>},
    {"BOMB", Allow<BreakBy::Bomb>},
    {"TACLE", Allow<BreakBy::Dash>},
    {"DASH", Allow<BreakBy::Dash>},
    {"JUMP", Allow<BreakBy::Landing>},
    {"STONE", Allow<BreakBy::Stone>},
    {"TESTCOL", Allow<BreakBy::NeedsFreeLine>},
    {"BREAK_HITCALLBACK", Allow<BreakBy::ReportedHit>},
    {"ACTION", Allow<BreakBy::Swing>},
    {"CHARGE", Allow<BreakBy::Charge>},
    {"NEEDACTIVATION", [](Info& info, const EditorLine&) { info.needsActivation = true; }},
    {"HIDDEN", [](Info& info, const EditorLine&) { info.hidden = true; }},
    {"COEFRAYON", [](Info& info, const EditorLine& line) { info.radiusFactor = line.Number(1); }, Takes::Number},
    {"NEEDSAVE", [](Info& info, const EditorLine&) { info.needsSave = true; }},
    {"DONTNEEDSAVE", [](Info& info, const EditorLine&) { info.needsSave = false; }},
    {"BATON", Allow<BreakBy::Stick>},
    {"PUNCH", Allow<BreakBy::Fist>},
};

// ---- Action lines

void PlayEffect(Node_Z& node, const EditorLine& line) {
    const Vec3f position = node.GetWorldTranslation();
    PlayEffectOn(&node, line.Name(1), &position);
}

void PlayOwnSound(Node_Z& node, const EditorLine&) {
    if (Agent_Z* agent = node.GetAgent().Get()) agent->SetSound(0, &node);
}

void Hide(Node_Z& node, const EditorLine&) { node.Hide(false); }

void StartVolumeAnims(Node_Z& node, const EditorLine&) {
    for (Node_Z* son = node.GetHeadSon(); son; son = son->GetNext())
        if (auto* volume = AgentOf<VolumeAgent_Z>(son)) volume->StartAnims();
}

void EndVolumeAnims(Node_Z& node, const EditorLine&) {
    for (Node_Z* son = node.GetHeadSon(); son; son = son->GetNext()) {
        const auto* volume = AgentOf<VolumeAgent_Z>(son);
        for (s32 i = 0; volume && i < volume->GetNbNodeAnim(); ++i)
            if (AnimFrame_Z* animation = volume->GetNodeAnim(i).Get())
                animation->SetAnimOnTime(animation->GetDuration());
    }
}

void ShowText(Node_Z& node, const EditorLine& line) {
    if (!node.GetAgent().IsValid()) return;
    for (TextInfoList* list : {&ScriptMgr().CollectTextInfos, &ScriptMgr().CarryingTextInfos})
        ScriptManager_G::DisplayObjectTextInfo(gData.ClassMgr->GetClassName(node.GetAgent()), line.Int(1), *list);
}

void PlayCutscene(Node_Z&, const EditorLine& line) {
    const LevelData_G* level = CurrentLevel();
    if (!level) return;
    for (const LevelRtc& cutscene : level->Rtcs)
        if (cutscene.kind == LevelRtc::InGame && !fstricmp(cutscene.Name, line.Word(1)))
            EXT_NoStackLoadAndPlayRtc(cutscene.Name, level->LevelName, nullptr, true);
}

constexpr Keyword<Node_Z> HideWord = {"HIDE", Hide};
constexpr Keyword<Node_Z> ObjectActions[] = {
    {"PLAYFX", PlayEffect, Takes::Name}, {"PLAYSOUND", PlayOwnSound},   HideWord,
    {"STARTANIM", StartVolumeAnims},     {"TT", ShowText, Takes::Text},
};
constexpr Keyword<Node_Z> NodeActions[] = {{"PLAYRTC", PlayCutscene, Takes::Cutscene}};
/// The actions with a lasting effect. Only these are carried out for a thing that was broken or taken before the game
/// was saved. STARTANIM then shows the end of the animations.
constexpr Keyword<Node_Z> LastingActions[] = {HideWord, {"STARTANIM", EndVolumeAnims}};

// ---- The action sphere

const SphereCol_Z* FindSphere(const DynArray_Z<SphereCol_Z, 8>& spheres, const Name_Z& name) {
    s32 index = 0;
    return NextPrimitive(spheres, index, [&](const SphereCol_Z& sphere) { return sphere.Name == name; });
}

const SphereCol_Z* FindActionSphere(const Node_Z& node, bool orBody) {
    const SphereCol_Z* found = IT_Break::FindNamedSphere(node, Name_Z("ACTION"));
    return !found && orBody && Lod_Z::Of(&node) ? IT_Break::FindNamedSphere(node, Name_Z("DURL")) : found;
}

} // namespace

const SphereCol_Z* IT_Break::FindNamedSphere(const Node_Z& node, const Name_Z& name) {
    if (const Lod_Z* thing = Lod_Z::Of(&node)) return FindSphere(thing->GetColSpheres(), name);
    const Mesh_Z* mesh = Mesh_Z::Of(&node);
    return mesh ? FindSphere(mesh->GetColSpheres(), name) : nullptr;
}

u32 IT_Break::GetActionFlags(const Node_Z& node, UserDefineInfo_G& info) {
    InterPretUserDefine(node, GetObjectText(&node), info);
    InterPretUserDefine(node, node.GetUserDefine(), info);
    return info.actions;
}

void IT_Break::InterPretUserDefine(const Node_Z& node, const UserDefine_Z* text, UserDefineInfo_G& info) {
    ReadKeywords(node, text, BreakWords, info);
}

Sphere_Z IT_Break::ComputeActionSphere(const Node_Z& node, bool orBody) {
    const SphereCol_Z* found = FindActionSphere(node, orBody);
    if (!found) return node.GetWorldSphere();
    return {node.GetWorldMatrix() * found->Shape.Centre, found->Shape.Radius};
}

void IT_Break::TellWords(WordList_G& words) {
    words.Add(BreakWords);
    TellActions(words);
}

void IT_Break::TellActions(WordList_G& words) {
    words.Add(ObjectActions);
    words.Add(NodeActions);
}

void IT_Break::InterUserDef(Node_Z& node, bool fromSave) {
    if (fromSave) {
        ReadKeywords(node, GetObjectText(&node), LastingActions, node);
    } else {
        ReadKeywords(node, GetObjectText(&node), ObjectActions, node);
        ReadKeywords(node, node.GetUserDefine(), NodeActions, node);
    }
}

bool IT_Break::IsGone() const { return broken && FindLine(GetObjectText(GetNode().Get()), HideWord); }
