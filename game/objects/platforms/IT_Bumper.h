/// A springboard. It only plays its animations and says where it holds the hero, at its bone LINK; the flight is his
/// own (states/air/Springboards_G.cpp).
#pragma once

#include "Flags_G.h"
#include "InstanceList.h"
#include "LightVolAnimatedAgent_Z.h"

class WordList_G;

enum class BumperKind {
    Plain,    ///< sinks under him, then throws him
    Instant,  ///< throws him as he touches it
    Charged,  ///< as high as he has held the button long
    Catapult, ///< to the node DESTINATION below it, if he holds the button
    Disabled, ///< its texts name no kind, or a catapult lacks a node
};

class IT_Bumper : public LightVolAnimatedAgent_Z {
    AGENT_Z(IT_Bumper, LightVolAnimatedAgent_Z);

public:
    static void TellWords(WordList_G& words);

    /// Where a catapult sends him.
    struct Throw {
        Node_ZHdl target;
        f32 speedFactor; ///< of his run speed
        f32 height;
    };

    /// Those of a part of the level that has left keep their place, without a node.
    static inline constinit InstanceList<IT_Bumper> instances;
    /// Null for a node without one.
    static IT_Bumper* Of(const Node_Z* node);
    /// Hidden ones too; null when there is none.
    static IT_Bumper* GetNearestBumper(const Vec3f& point);
    /// Whether the node is one that throws him back as he lands on it: no fall hurts there.
    static bool ThrowsBackAtOnce(const Node_Z* node);

    IT_Bumper() { EnableKind(AgentKind::Springboard); }
    ~IT_Bumper() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;

    void StartCompression();
    void StartEjection();
    /// After the animation that plays.
    void StartCancel();
    /// Seconds; 0 without that animation.
    f32 GetCompressionDuration() const;
    /// Whether the ejection has passed the action key of the bone LINK.
    bool IsPlayerEjected() const;

    /// In the world; false without that bone.
    bool GetLinkInfos(Vec3f& position, Quat& rotation) const;
    /// Where its bone MAGNET draws a jump to; false, and the origin, without one.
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
