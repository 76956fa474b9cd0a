/// Plays a cutscene in a world, on one viewport. InitRtc finds and copies the nodes. Then Start can play the cutscene
/// any number of times; at its end, the player calls the agent's End. ShutRtc removes the copies.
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
    /// Stops without playing the rest. The nodes stay bound.
    void Reset() override;

    // ---- Binding
    /// Finds the level's nodes that the cutscene uses, and copies the nodes that it brings along. A copy for which the
    /// cutscene names no parent becomes a child of `parent` or, if that is null, of the world's root. Called again
    /// before ShutRtc, InitRtc does nothing.
    virtual void InitRtc(const Handle_Z<World_Z>& newWorld, const Rtc_ZHdl& rtc, const RtcAgent_ZHdl& owner,
                         const Node_ZHdl& parent, s32 onViewport);
    void AfterInit();
    void ShutRtc();
    s32 GetNbNode() const { return nodes.GetSize(); }
    /// Null when there is no such node.
    Node_ZHdl GetNode(s32 index) const { return u32(index) < u32(GetNbNode()) ? nodes[index].node : Node_ZHdl(); }
    /// Whether the node is a copy that belongs to the cutscene, not a node of the level.
    bool OwnsNode(s32 index) const { return !nodes[index].existing; }

    // ---- Playing
    virtual void Start(const Handle_Z<Game_Z>& game);
    void Update(f32 dt) override;
    /// Plays the rest at once, without starting the sounds on the cutscene's tracks.
    void EndPlayRtc();
    void ActivateRtc();
    void DeactivateRtc();
    /// True: shows the actors, and keeps movers from changing the parents of the level's nodes that take part. False:
    /// hides the actors, and lets movers change these parents again.
    void MarkNodes(bool mark);
    void SetSpeed(f32 factor) { speed = factor; }
    f32 GetCurTime() const { return time; }
    f32 GetMaxTime() const { return duration; } ///< -1 before InitRtc
    /// Searches the cutscene's own messages between two times, for the first with the id and the value of `pattern`.
    bool GetMsg(f32 from, f32 to, const Message_Z& pattern, RegMessage_Z& out) const;
    /// Tells the agent which lines are spoken in the next `step` seconds, counted from where the last call ended, so
    /// that it can load them in time. Each line is announced only once, even if the cutscene is played again. False
    /// when there are none.
    bool LoadDlg(const Rtc_ZHdl& rtc, const RtcAgent_ZHdl& listener, f32 step);

    using ManipulatorDraw_Z::Draw;
    void Draw(const Viewport_Z* shown) override;

protected:
    struct Actor {
        PlayAnim_ZHdl player;
        Animation_ZHdl animation;
    };

    /// Updates the light, fog and shadow of the nodes that the cutscene moves, to match the ground below them. Leaves
    /// out nodes whose object has no levels of detail. Scripted cutscenes don't do this.
    virtual void UpdateLod(f32 dt);
    /// The actors that have an animation.
    const DynArray_Z<Actor>& GetActors() const { return actors; }
    /// The camera of the last cut; null when there was none. It isn't shown while the viewport keeps the game's camera.
    Node_ZHdl GetCameraNode() const { return GetNode(camera); }

    /// A subclass can set this to leave a loop: loops are ignored until the next start. None in this game does.
    bool ignoresLoops = false;

private:
    struct BoundNode {
        Node_ZHdl node;
        bool existing = false; ///< true: a node of the level; false: a copy, which belongs to the cutscene
    };
    struct Loop {
        f32 start = 0;
        bool inside = false;   ///< whether the loop's start has been reached
        bool counting = false; ///< whether its end has been reached, too, and `passesLeft` is set
        u16 passesLeft = 0;

        /// Called at the loop's end. Answers whether to play the loop again. The end marker's value says how many more
        /// times the loop is played after its first pass; 0 stands for 65,536.
        bool Repeats(u32 value);
    };

    // Binding
    Node_ZHdl Bind(const Rtc_Z& rtc, const RtcNode& entry) const;
    void Hang(const RtcNode& entry, Node_Z& copy, const Node_ZHdl& top) const;
    void AimCameras(const Rtc_Z& rtc) const;
    void Cast(const RtcPerso& actor);
    /// The camera of a track's node; null when the node has none.
    Camera_Z* GetCamera(const RtcTrack_Z& track) const;
    void UpdateWorld(const Rtc_Z& rtc) const;

    // Playing
    /// Handles the loop markers of this step. True when it has jumped back to the start of a loop.
    bool PassLoopMarkers(const Rtc_Z& rtc);
    void UpdateRange(const Rtc_Z& rtc, bool ending);
    void InterpNodeMessage(RegMessage_Z& message, bool ending);
    void InterpGlobalMessage(const Rtc_Z& rtc, RegMessage_Z& message, bool ending);
    void CutTo(s32 index);
    /// Null when the cutscene has no viewport.
    Viewport_Z* GetViewport() const;

    Rtc_ZHdl cutscene;
    Handle_Z<World_Z> world;
    RtcAgent_ZHdl agent;
    s32 viewport = -1;
    DynArray_Z<BoundNode, 16> nodes; ///< in the order of the cutscene's list
    DynArray_Z<Actor> actors;

    // Times are in seconds. A step plays the span from previousTime to time.
    f32 time = 0, previousTime = 0;
    f32 duration = -1;
    f32 speed = 1;
    f32 dialogTime = 0; ///< lines up to this time have been announced
    Loop loop;
    bool ended = true; ///< until the next start

    s32 camera = -1;          ///< index of its node
    bool keepsCamera = false; ///< whether the viewport keeps the game's camera
    RtcBands_Z bands;
    Material_Z overlay; ///< covers the viewport while it has a picture
};
using RtcPlayer_ZHdl = Handle_Z<RtcPlayer_Z>;
