/// Plays one cutscene in a world, on one viewport. Its life: InitRtc binds; Start plays, as often as wanted, until the
/// end calls the agent's End; ShutRtc lets go.
///
/// Sources
///   RtcPlayer_Z.cpp        start, end, drawing
///   RtcPlayer_Binding.cpp  nodes, cameras and actors in the world
///   RtcPlayer_Playing.cpp  the clock, loops, tracks and messages
#pragma once

#include "Material_Z.h"
#include "PlayAnim_Z.h"
#include "RtcBands_Z.h"
#include "Rtc_Z.h"

class Game_Z;
class RtcAgent_Z;
class World_Z;
using RtcAgent_ZHdl = Handle_Z<RtcAgent_Z>;

class RtcPlayer_Z : public ManipulatorDraw_Z {
public:
    void Init() override;
    bool MarkHandles() override;
    /// Stops without an end; the nodes stay bound.
    void Reset() override;

    // ---- Binding
    /// The cutscene's own nodes hang below `parent`, or without one below the world's root. Once, until ShutRtc.
    virtual void InitRtc(const Handle_Z<World_Z>& newWorld, const Rtc_ZHdl& rtc, const RtcAgent_ZHdl& owner,
                         const Node_ZHdl& parent, s32 onViewport);
    void AfterInit();
    void ShutRtc();
    s32 GetNbNode() const { return nodes.GetSize(); }
    /// Null for one that isn't there.
    Node_ZHdl GetNode(s32 index) const { return u32(index) < u32(GetNbNode()) ? nodes[index].node : Node_ZHdl(); }
    /// Whether it is the cutscene's own copy, and no node of the level.
    bool OwnsNode(s32 index) const { return !nodes[index].existing; }

    // ---- Playing
    virtual void Start(const Handle_Z<Game_Z>& game);
    void Update(f32 dt) override;
    /// Plays what is left at once, without starting sounds.
    void EndPlayRtc();
    void ActivateRtc();
    void DeactivateRtc();
    /// While it plays, actors show, and nothing else may hang the level's nodes elsewhere.
    void MarkNodes(bool mark);
    void SetSpeed(f32 factor) { speed = factor; }
    f32 GetCurTime() const { return time; }
    f32 GetMaxTime() const { return duration; } ///< -1 until it is bound
    /// The first of the cutscene's own messages in a span that has the pattern's id and value.
    bool GetMsg(f32 from, f32 to, const Message_Z& pattern, RegMessage_Z& out) const;
    /// Tells the agent of the spoken lines of the next `step` seconds, so that they are there in time. Each is told
    /// once in the player's life. False when there are none.
    bool LoadDlg(const Rtc_ZHdl& rtc, const RtcAgent_ZHdl& listener, f32 step);

    using ManipulatorDraw_Z::Draw;
    void Draw(const Viewport_Z* shown) override;

protected:
    struct Actor {
        PlayAnim_ZHdl player;
        Animation_ZHdl animation;
    };

    /// Objects with levels of detail take light and shadow from the ground that their tracks have moved them over.
    virtual void UpdateLod(f32 dt);
    /// Those with an animation.
    const DynArray_Z<Actor>& GetActors() const { return actors; }
    /// Null while none of the cutscene's is chosen.
    Node_ZHdl GetCameraNode() const { return GetNode(camera); }

    /// Until the next start, for a subclass that has to get past a loop; this game's cutscenes wait in them.
    bool ignoresLoops = false;

private:
    struct BoundNode {
        Node_ZHdl node;
        bool existing = false; ///< else a copy, which the player owns
    };
    struct Loop {
        f32 start = 0;
        bool inside = false;   ///< its start has been passed
        bool counting = false; ///< its end has been, too
        u16 passesLeft = 0;

        /// The end marker's value v plays the section v + 1 times; 0 stands for 65,536. False when it goes on.
        bool Repeats(u32 value);
    };

    // Binding
    Node_ZHdl Bind(const Rtc_Z& rtc, const RtcNode& entry) const;
    void Hang(const RtcNode& entry, Node_Z& copy, const Node_ZHdl& top) const;
    void AimCameras(const Rtc_Z& rtc) const;
    void Cast(const RtcPerso& actor);
    /// What a track's node shows; null when it is something else.
    Camera_Z* GetCamera(const RtcTrack_Z& track) const;
    void UpdateWorld(const Rtc_Z& rtc) const;

    // Playing
    /// True when it has jumped back.
    bool PassLoopMarkers(const Rtc_Z& rtc);
    void UpdateRange(const Rtc_Z& rtc, bool ending);
    void InterpNodeMessage(RegMessage_Z& message, bool ending);
    void InterpGlobalMessage(const Rtc_Z& rtc, RegMessage_Z& message, bool ending);
    void CutTo(s32 index);
    /// Null when it has none.
    Viewport_Z* GetViewport() const;

    Rtc_ZHdl cutscene;
    Handle_Z<World_Z> world;
    RtcAgent_ZHdl agent;
    s32 viewport = -1;
    DynArray_Z<BoundNode, 16> nodes; ///< in the order of the cutscene's list
    DynArray_Z<Actor> actors;

    // Seconds. A step plays the span from previousTime to time.
    f32 time = 0, previousTime = 0;
    f32 duration = -1;
    f32 speed = 1;
    f32 dialogTime = 0; ///< lines are announced up to here
    Loop loop;
    bool ended = true; ///< until the next start

    s32 camera = -1;          ///< among the nodes
    bool keepsCamera = false; ///< the viewport goes on showing the game's
    RtcBands_Z bands;
    Material_Z overlay; ///< covers the viewport while it has a picture
};
using RtcPlayer_ZHdl = Handle_Z<RtcPlayer_Z>;
