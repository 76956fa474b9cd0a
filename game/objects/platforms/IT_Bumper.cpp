/*
 * Sets up springboards from their texts, plays their animations and answers where and when the
 * hero is held or thrown. Registration reads the kind first, then looks for a catapult's targets
 * and for the bone MAGNET, and finally places a marker that depends on all of these. Afterwards
 * the class changes nothing but animations: callers start the compression, the ejection or the
 * cancel, and ask IsPlayerEjected whether the throw has come. Places come from bones, which exist
 * only while there are a node, an animation player and a skeleton.
 */
#include "IT_Bumper.h"
#include "ActionHelper_G.h"
#include "Anim_G.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "Keywords_G.h"
#include "ScriptExternals_G.h"
#include "Skel_Z.h"
#include "ThingTools_G.h"

// ---- All springboards

IT_Bumper* IT_Bumper::Of(const Node_Z* node) { return AgentOf<IT_Bumper>(node); }

IT_Bumper* IT_Bumper::GetNearestBumper(const Vec3f& point) { return NearestOf(instances, point); }

bool IT_Bumper::ThrowsBackAtOnce(const Node_Z* node) {
    const IT_Bumper* board = Of(node);
    return board && (board->bumperKind == BumperKind::Plain || board->bumperKind == BumperKind::Instant);
}

// ---- Setting up

void IT_Bumper::RegisterWithGame(const Game_ZHdl& newGame) {
    // How high a springboard's marker (ActionHelper_G.h) is above it. If it has a bone MAGNET, the marker is there
    // instead.
    constexpr f32 MarkerHeight = 0.05f;
    LightVolAnimatedAgent_Z::RegisterWithGame(newGame);
    // Done before the node is checked, so the list can hold springboards without a node.
    instances.Add(this);
    Node_Z* own = GetNode().Get();
    if (!own) return;
    InitFromUserDefined(*own);
    // Needs the kind that the texts have just set. It may turn a catapult into a Disabled
    // springboard, which then gets a marker without an action.
    if (bumperKind == BumperKind::Catapult) FindTargets(*own);
    // GetMagnet looks the bone up by this id, so it must be set before the marker is added.
    magnetId = gData.AnimMgr->GetNodeByName(Name_Z("MAGNET"));
    ActionHelper().AddActionHelper({.node = GetNode(),
                                    .bone = GetMagnet(),
                                    .offset = GetMagnet() ? VEC3F_NULL : VEC3F_UP * MarkerHeight,
                                    .withAction = bumperKind == BumperKind::Catapult});
}

struct IT_Bumper::TextWords {
    using enum BumperKind;
    using Line = const EditorLine&;
    static constexpr Keyword<IT_Bumper> All[] = {
        {"BUMPER_IMMEDIAT", [](IT_Bumper& self, Line) { self.bumperKind = Plain; }},
        {"BUMPER_IMMEDIAT_NOLINK", [](IT_Bumper& self, Line) { self.bumperKind = Instant; }},
        {"BUMPER_COMPRESSION", [](IT_Bumper& self, Line) { self.bumperKind = Charged; }},
        {"BUMPER_CATAPULTE", [](IT_Bumper& self, Line) { self.bumperKind = Catapult; }},
        {"COEF_SPEED_EJECTION", [](IT_Bumper& self, Line l) { self.ejection.speedFactor = l.Number(1); },
         Takes::Number},
        {"COEF_SPEED_CANCEL", [](IT_Bumper& self, Line l) { self.cancel.speedFactor = l.Number(1); }, Takes::Number},
        {"HEIGHT_EJECTION", [](IT_Bumper& self, Line l) { self.ejection.height = l.Number(1); }, Takes::Number},
        {"HEIGHT_CANCEL", [](IT_Bumper& self, Line l) { self.cancel.height = l.Number(1); }, Takes::Number},
    };
};

void IT_Bumper::TellWords(WordList_G& words) { words.Add(TextWords::All); }

void IT_Bumper::InitFromUserDefined(const Node_Z& own) {
    // These defaults are set before the texts are read, so each word replaces just its own value.
    // With only HEIGHT_EJECTION 2, the ejection has height 2 and keeps its speed factor of 3.
    ejection = {.target = {}, .speedFactor = 3, .height = 1};
    cancel = {.target = {}, .speedFactor = 1, .height = 0.2f};
    ReadAllKeywords(own, TextWords::All, *this);
}

void IT_Bumper::FindTargets(Node_Z& own) {
    ejection.target = own.GetByName(Name_Z("DESTINATION"), false);
    cancel.target = own.GetByName(Name_Z("CANCEL"), false);
    // Both targets are needed, as the throw can end in either way. If one is missing, the
    // springboard is disabled instead of keeping a throw without a target.
    if (ejection.target.IsValid() && cancel.target.IsValid()) return;
    LogLine("Node %s: a catapult needs the nodes DESTINATION and CANCEL below it", own.GetDebugName());
    bumperKind = BumperKind::Disabled;
}

// ---- Its animations

void IT_Bumper::StartCompression() { SetAnim(Anim::SpringCompress, 0); }
void IT_Bumper::StartEjection() { SetAnim(Anim::SpringEject, 0); }
void IT_Bumper::StartCancel() { SetNextAnim(Anim::SpringCancel, 0); }

f32 IT_Bumper::GetCompressionDuration() const {
    const Animation_Z* compression = GetAnimation(Anim::SpringCompress).Get();
    return compression ? compression->GetDuration() : 0.0f;
}

bool IT_Bumper::IsPlayerEjected() const {
    const PlayAnim_Z* playing = GetPlayer().Get();
    const Animation_ZHdl ejecting = GetAnimation(Anim::SpringEject);
    // Without an ejection animation, the hero counts as thrown. Otherwise the springboard would hold him forever.
    if (!playing || !ejecting.IsValid()) return true;
    // Both conditions count, since the time of another animation says nothing about the throw. If
    // the action time of the ejection is 0.3 s, the answer is still false at 0.3 s and true at
    // 0.31 s.
    return playing->GetLayer(0).animation == ejecting &&
           playing->GetCurTime(0) > GetAnimationActionTime(*this, Anim::SpringEject, BoneId::Link);
}

// ---- Its bones

BoneNode_Z* IT_Bumper::GetBone(s32 id) const {
    // Answers null if the node, the animation player or the skeleton is missing, so callers need
    // only this one check.
    const PlayAnim_Z* playing = GetPlayer().Get();
    const Skel_Z* skeleton = playing && GetNode().IsValid() ? playing->GetSkel().Get() : nullptr;
    return skeleton ? skeleton->GetBoneNode(id) : nullptr;
}

bool IT_Bumper::GetLinkInfos(Vec3f& position, Quat& rotation) const {
    const BoneNode_Z* link = GetBone(BoneId::Link);
    if (!link) return false;
    // GetBone has found a bone, so there is a node.
    const Node_Z& own = *GetNode().Get();
    // The bone's own "world" is the space of the springboard, so the node's matrix has to be
    // applied on top.
    position = own.GetWorldMatrix() * link->GetWorldTranslation();
    rotation = own.GetWorldRotation() * link->GetWorldRotation();
    return true;
}

bool IT_Bumper::GetMagnetPos(Vec3f& point) const {
    const BoneNode_Z* magnet = GetMagnet();
    // `point` is set in both cases, so only the answer tells a missing bone from a magnet at the
    // origin.
    point = magnet ? GetNode().Get()->GetWorldMatrix() * magnet->GetWorldTranslation() : VEC3F_NULL;
    return magnet != nullptr;
}
