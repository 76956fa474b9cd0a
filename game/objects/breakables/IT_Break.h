/// A thing that can be broken. It pulses to attract attention. When the right kind of attack hits it, it runs its
/// action lines, and shows its child nodes: shards and things to collect. Unless its text says HIDE, it stays, and
/// breaks again at the next blow.
#pragma once

#include "Agent_Z.h"
#include "ColPrimitive_Z.h"
#include "InstanceList.h"
#include "Manipulator_Z.h"
#include "Segment_Z.h"
#include "ThingTools_G.h"
#include "UserDefineInfo_G.h"

class CreaturesMove_G;
class IT_BreakMove;
class WordList_G;
struct LevelBits_G;

class IT_Break : public Agent_Z {
    AGENT_Z(IT_Break, Agent_Z);

public:
    static void TellWords(WordList_G& words);

    // ---- For all kinds of things (ThingTexts_G.cpp)
    /// Reads into `info` what the text of the object and then the text of the node say about breaking the thing.
    /// Answers `info.actions`: what can break it.
    static u32 GetActionFlags(const Node_Z& node, UserDefineInfo_G& info);
    static void InterPretUserDefine(const Node_Z& node, const UserDefine_Z* text, UserDefineInfo_G& info);
    /// A sphere of the node's model or mesh, in the node's space; null when there is none.
    static const SphereCol_Z* FindNamedSphere(const Node_Z& node, const Name_Z& name);
    /// The sphere in which creatures can reach the thing, in the world. This is its sphere ACTION or, if it has none,
    /// its bounding sphere. With `orBody`, the sphere DURL is tried before the bounding sphere.
    static Sphere_Z ComputeActionSphere(const Node_Z& node, bool orBody);
    /// Does what its texts ask for when it is broken or taken. `fromSave`: does only what lasts, without a sound.
    static void InterUserDef(Node_Z& node, bool fromSave);
    static void TellActions(WordList_G& words);

    // ---- All breakables. When a part of the level is unloaded, its breakables lose their nodes, but stay in
    // `instances` until they are deleted. Deleting one lowers the indices of those after it.
    static inline constinit InstanceList<IT_Break> instances;
    /// The number of its bit in the save; -1 for a node without a breakable.
    static s32 GetIdFromBreak(const Node_Z* node);
    /// Breaks the things that a blow of the first player hits: those on the line from his chest to his chest plus
    /// `offset`.
    static void CollisionWithPlayer(u32 blow, const Vec3f& offset);
    /// Breaks everything within `radius` that a bomb can break.
    static void BreakByBlast(const Vec3f& center, f32 radius);
    static void SetBreakFromSave(const LevelBits_G& broken);
    static void ResetAll();

    // ---- One breakable
    IT_Break() { EnableFlag(AgentFlag::Sounds); }
    ~IT_Break() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// Makes it whole again. A pulse that has stopped doesn't start again.
    void Reset() override;
    bool MarkHandles() override;

    /// Breaks it if `blow` (of BreakBy) can do so and `line` hits it. `by` may be null. True when it has broken.
    bool TestBreak(u32 blow, const Segment_Z& line, CreaturesMove_G* by);
    virtual void Break(bool fromSave);
    virtual void OnHit();
    /// Switches it on or off. One that is off is transparent or hidden, and TestBreak doesn't break it.
    void ActiveThisBreak(bool on);

    /// Starts or stops its pulse. Without the pulse, it has its normal colour.
    void SetPulsing(bool on);

    /// Whether this kind of blow can break it. False while it is hidden.
    bool BreaksBy(u32 blow) const;
    bool NeedsSave() const { return info.needsSave; }
    /// Whether it has been broken since the last reset.
    bool IsBroken() const { return broken; }
    /// Whether it has been broken and is gone, because its text says HIDE.
    bool IsGone() const;

private:
    void AddToStaticList(Node_Z& own);
    bool IsFirstOnLine(const Segment_Z& line, CreaturesMove_G& by) const;
    void StopPulse();

    UserDefineInfo_G info;
    bool active = false;
    bool broken = false;
    /// The last blow that broke the thing, so that the same blow doesn't break it twice. Stored as the `StayNumber` of
    /// the attacker; 0 before the first blow.
    u32 lastBlow = 0;
    Sphere_Z actionSphere = {VEC3F_NULL, 0.0f}; ///< in the world, where it was at the start
    Handle_Z<IT_BreakMove> pulse;
};

/// Makes a breakable grow brighter and darker.
class IT_BreakMove : public Manipulator_Z {
public:
    void Init() override;
    void Update(f32 dt) override;
    void SetColor(f32 brightness);

    Handle_Z<IT_Break> Owner;

private:
    Pulse_G pulse;
};
