/// A springboard. It only plays its animations and says where it holds the hero: at its bone LINK. The hero's states
/// make him fly (states/air/Springboards_G.cpp).
#pragma once

#include "Flags_G.h"
#include "InstanceList.h"
#include "LightVolAnimatedAgent_Z.h"

class WordList_G;

enum class BumperKind {
    Plain,    ///< sinks under him, then throws him
    Instant,  ///< throws him as soon as he touches it
    Charged,  ///< throws him higher if he holds the button longer
    Catapult, ///< throws him to its child node DESTINATION, if he presses the button
    Disabled, ///< its texts name no kind, or it is a catapult without the nodes DESTINATION and CANCEL
};

class IT_Bumper : public LightVolAnimatedAgent_Z {
    AGENT_Z(IT_Bumper, LightVolAnimatedAgent_Z);

public:
    static void TellWords(WordList_G& words);

    /// How a catapult throws him, and where to.
    struct Throw {
        Node_ZHdl target;
        f32 speedFactor; ///< multiplies his run speed
        f32 height;
    };

    /// When a part of the level is unloaded, its springboards lose their nodes, but stay in the list until they are
    /// deleted.
    static inline constinit InstanceList<IT_Bumper> instances;
    /// Null for a node without one.
    static IT_Bumper* Of(const Node_Z* node);
    /// Also finds hidden ones; null when there is none.
    static IT_Bumper* GetNearestBumper(const Vec3f& point);
    /// Whether the node is a springboard that throws him without the button (Plain or Instant). No fall hurts him
    /// there.
    static bool ThrowsBackAtOnce(const Node_Z* node);

    IT_Bumper() { EnableKind(AgentKind::Springboard); }
    ~IT_Bumper() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;

    void StartCompression();
    void StartEjection();
    /// Plays the animation of a cancelled throw after the current one has ended.
    void StartCancel();
    /// In seconds; 0 when it has no such animation.
    f32 GetCompressionDuration() const;
    /// Whether the ejection animation has reached the moment at which the hero is thrown. Also true when there is no
    /// such animation.
    bool IsPlayerEjected() const;

    /// Where it holds the hero, in the world; false without the bone LINK.
    bool GetLinkInfos(Vec3f& position, Quat& rotation) const;
    /// Finds the point to which the springboard pulls a jumping creature on its way down: its bone MAGNET. Without that
    /// bone, answers false and sets `point` to the origin.
    bool GetMagnetPos(Vec3f& point) const;

    BumperKind GetBumperKind() const { return bumperKind; }
    const Throw& GetEjection() const { return ejection; }
    const Throw& GetCancel() const { return cancel; }

private:
    struct TextWords;

    void InitFromUserDefined(const Node_Z& own);
    void FindTargets(Node_Z& own);
    BoneNode_Z* GetBone(s32 id) const;
    BoneNode_Z* GetMagnet() const { return GetBone(magnetId); }

    BumperKind bumperKind = BumperKind::Disabled;
    Throw ejection = {}, cancel = {};
    s32 magnetId = -1;
};
