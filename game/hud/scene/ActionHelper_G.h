/// Puts sparkles on the things that the hero can use. If a thing needs the action button, the button's sign appears,
/// too, once the camera has been close to the thing for a few seconds. The things add their markers themselves. While
/// the hero holds a rope or carries a thing, its markers are hidden. A level can add more with nodes named
/// ACTIONHELPER, whose text may say WITHACTION. A marker is removed together with its node.
#pragma once

#include "LevelService_G.h"
#include "Math_Z.h"
#include <array>

class BoneNode_Z;
class MissionDef_G;
class WordList_G;

/// One sparkle: it waits, flashes up, shrinks to nothing and moves elsewhere. Lengths are tenths of a unit.
struct SubParticlesActionHelper {
    void StartOnScreen();
    void Update(f32 dt);

    s32 picture = 0; ///< which of the HUD's three sparkles
    Vec2f offset = VEC2F_NULL;
    f32 delay = -1; ///< seconds until the next flash
    f32 life = -1, lifeTotal = 0;
    f32 angle = 0, baseSize = 0;
    f32 fraction = 0; ///< the fraction of the flash that is left
};

struct ActionHelperInfos {
    // ---- Set by its owner
    Handle_Z<Node_Z> node{};
    const BoneNode_Z* bone = nullptr; ///< of that node; null: the node itself
    Vec3f offset = VEC3F_NULL;        ///< turns with the node
    bool withAction = false;          ///< the thing is used with the action button
    bool hidden = false;
    f32 pullDistance = 0.1f;               ///< how much nearer to the camera it is drawn
    const MissionDef_G* mission = nullptr; ///< if set, the marker is shown only while this mission is open and not won

    /// The marker's position in the world. Its node must exist.
    Vec3f GetPos() const;
    void StartOnScreen();
    void Update(f32 dt);

    // ---- While it is in view
    u32 viewports = 0; ///< a bit for each viewport that shows the marker
    bool started = false;
    bool active = false; ///< the camera has come close
    f32 timeSinceStart = 0, activeTime = 0;
    std::array<SubParticlesActionHelper, 6> sparkles = {};
};

class ActionHelper_G : public LevelService_G {
public:
    static void TellWords(WordList_G& words);

    void Reset() override { Minimize(); }
    void SharedDataInit(const Game_ZHdl& game) override;
    void StreamDone(const Game_ZHdl& game, Node_Z& part) override { ParseHierarchy(part); }
    void StreamRemoving(const Game_ZHdl& game, Node_Z& part) override;
    void Minimize() override { markers.Flush(); }

    /// Adds a marker. If there is already one at that place, only its `withAction` changes.
    void AddActionHelper(const ActionHelperInfos& marker);
    /// The first marker on that node; null when there is none. Don't keep the pointer.
    ActionHelperInfos* GetActionHelper(const Node_Z* node);
    /// Hides or shows the node's markers. With a bone, only those on that bone; no caller gives one at present.
    void HideAllHelpersOnNode(const Node_Z* node, const BoneNode_Z* bone, bool hide);

    void Update(f32 dt) override;
    void Draw(const DrawInfo_Z& info) override;

private:
    void ParseHierarchy(const Node_Z& top);
    void RemoveAllOn(const Node_Z* node);

    DynArray_Z<ActionHelperInfos, 4> markers;
};

/// The only instance, which exists for the whole run.
ActionHelper_G& ActionHelper();
