/// Sparkles over the things that the hero can use, and the action button's sign for who lingers before one. Their
/// owners add them, and hide them while they are in use; a level adds its own with nodes named ACTIONHELPER, whose text
/// may say WITHACTION. A marker goes with its node.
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

    s32 picture = 0; ///< which of the HUD's three
    Vec2f offset = VEC2F_NULL;
    f32 delay = -1; ///< until the next flash
    f32 life = -1, lifeTotal = 0;
    f32 angle = 0, baseSize = 0;
    f32 fraction = 0; ///< of the flash, that is left
};

struct ActionHelperInfos {
    // ---- What its owner says
    Handle_Z<Node_Z> node{};
    const BoneNode_Z* bone = nullptr; ///< of that node; null: the node itself
    Vec3f offset = VEC3F_NULL;        ///< turns with the node
    bool withAction = false;          ///< it takes the action button
    bool hidden = false;
    f32 pullDistance = 0.1f;               ///< it is drawn so much nearer to the camera
    const MissionDef_G* mission = nullptr; ///< it shows only while that is open and not won

    /// Its node must be there.
    Vec3f GetPos() const;
    void StartOnScreen();
    void Update(f32 dt);

    // ---- While it is in view
    u32 viewports = 0; ///< a bit for each that shows it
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

    /// One that stands there already only takes its `withAction`.
    void AddActionHelper(const ActionHelperInfos& marker);
    /// The first on that node; null when it has none. Don't keep it.
    ActionHelperInfos* GetActionHelper(const Node_Z* node);
    /// Without a bone, those on all of its bones too; nobody names one today.
    void HideAllHelpersOnNode(const Node_Z* node, const BoneNode_Z* bone, bool hide);

    void Update(f32 dt) override;
    void Draw(const DrawInfo_Z& info) override;

private:
    void ParseHierarchy(const Node_Z& top);
    void RemoveAllOn(const Node_Z* node);

    DynArray_Z<ActionHelperInfos, 4> markers;
};

/// The one of the whole run.
ActionHelper_G& ActionHelper();
