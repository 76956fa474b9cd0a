/// The volume where a mission starts. Its node is named after the mission ("MISSION_SWITCH1"), its text says how the
/// mission starts and ends (MissionOptions), and the things that the mission uses are attached to it.
///
/// To add a mission to a level takes no code (sample/README.md, "Add a mission"):
///   1. Put such a volume into the level. The header of its type (types/) says what must be attached to it.
///   2. Declare the mission in the disc's script: "AddMISSION SHED MISSION_SWITCH1".
///   3. Say there when it is open: "UnlockNeed MISSION SHED MISSION_SWITCH1 ALWAYS".
///
/// Sources: MissionVolumeAgent_G.cpp (what the volume holds), MissionVolumeAgent_Start.cpp (the rules for starting),
/// MissionVolumeAgent_Looks.cpp (how the level shows the mission's state).
#pragma once

#include "InstanceList.h"
#include "MissionDef_G.h"
#include "MissionOptions.h"
#include "SplineInfo_G.h"
#include "VolumeDelayedStart_G.h"

class MaterialAnim_Z;
class WordList_G;

class MissionVolumeAgent_G : public VolumeDelayedStart_G, public Numbered_G<MissionVolumeAgent_G> {
    AGENT_Z(MissionVolumeAgent_G, VolumeDelayedStart_G);

public:
    static void TellWords(WordList_G& words);
    /// Adds the words that the text of the child node IT_MARKER may have.
    static void TellMarkerWords(WordList_G& words);

    // ---- All mission volumes in a game. The searches answer the first match, or null.
    static inline constinit InstanceList<MissionVolumeAgent_G> instances;
    static MissionVolumeAgent_G* GetVolumeForMissionDef(const MissionDef_G& mission);
    static MissionVolumeAgent_G* GetVolumeType(MISSION_TYPE type, s32 index);
    /// Finds the nearest volume above the node.
    static const MissionVolumeAgent_G* GetVolumeAbove(const Node_Z& node);
    /// Finds the position of a mission that is still to be won and to which the trail of smell leads. False when there
    /// is none.
    static bool GetSmelloPos(Vec3f& out);
    /// Called when a level starts and after each of its resets.
    static void InitAllVolumes();
    /// Makes each volume show the current state of its mission.
    static void CheckAnims();
    /// Starts the missions that start by themselves, if they are open and neither won nor given up. Does nothing while
    /// a won mission is still ending.
    static void CheckAutostartMissions();
    /// Tells the level's conditions which of the level's missions are won already.
    static void ReportWonMissions();
    /// After a reset of the level, repeats the changes that each running mission made when it started: informs the
    /// level's conditions of the start, and calls ShowStart.
    static void MoveForRunningMissions();
    /// Called when a cutscene ends. If a mission has ended meanwhile, shows the nodes that HIDEBYRTC has hidden for it,
    /// except those that MISSIONUNHIDE shows only while the mission is running.
    static void ShowAfterRtc();
    /// Opens the missions of the volumes with that name, forgets their wins and starts them, unless they are running.
    static void StartFromAnimation(const Name_Z& volume);
    /// Called while the player lands on a perch. Starts the missions that wait for this, if he is in their volumes.
    static void CheckPlayerPointJump(Player_G* player);
    /// Hides or shows the nodes to which a volume links, up to its first empty link.
    static void VolumeHide(const CollisionVol_Z& volume, bool hide);
    /// Queues a text that pauses the game, and after it a wait of one frame before the next console line.
    static void PushText(s32 text);

    // ---- A single volume
    ~MissionVolumeAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    /// Also removes a mission that is still running on the volume.
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// Shows the state of the mission, and starts it if it starts with the level.
    void InitVolume();

    // ---- Starting
    void Inside(const Agent_ZHdl& agent) override {}
    void DelayedEntering(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;
    /// Reacts to a visitor, without testing whether the player may act.
    void EnteringNOPIF(const Agent_ZHdl& agent);
    /// `force`: starts it even if it is closed or won, and without asking the player.
    void StartMission(bool force);
    /// Whether the mission starts by itself while the hero plays, without him entering the volume. The volume's text or
    /// an active Mission_Container can make it do so.
    bool StartsByItself() const;

    // ---- Its mission
    /// NONE when the node isn't named like a mission.
    MISSION_TYPE GetMissionType() const { return id.type; }
    const MissionId_G& GetMissionId() const { return id; }
    /// Null when no such mission is declared. Then the volume starts nothing, unless it is of type CHECK.
    MissionDef_G* GetMissionDef() const { return mission; }
    /// Open, and not yet won.
    bool IsToBeWon() const { return mission && mission->IsOpened() && !mission->IsWon(); }
    /// True while another mission runs that keeps this one from starting.
    bool IsPrevented() const;
    MissionOptions Options;
    bool AutoStartBlocked = false; ///< the player has given the mission up on this visit to the level

    // ---- The volume's numbers. In an easier game, the total time is longer, and the hero may fall farther behind the
    // ghost of a raft ride.
    /// The mission's time in seconds. A volume that sets none still gets the seconds that an easier game adds.
    f32 GetTotalTime() const;
    bool SetsTime() const { return GetFloatParam(TimeParam) > 0; }
    f32 GetAddedTime() const { return GetFloatParam(AddedTimeParam); }
    f32 GetGhostDistance() const;
    /// Rounded.
    s32 GetIntParam(s32 index) const { return TruncToS32(GetFloatParam(index) + 0.5f); }
    s32 GetNbMaterial() const;
    Handle_Z<MaterialAnim_Z> GetMaterial(s32 index) const;

    // ---- The volume's direct children. Null when there is none.
    Node_Z* GetStartNode() const;
    /// The volume's spline; if it has several, the last one.
    SplineInfo_G GetSpline() const;
    /// The first spline with that name.
    SplineInfo_G GetSpline(const Name_Z& name) const;
    /// The node that turns above the volume while the mission is open and neither won nor running.
    struct Marker {
        Node_ZHdl node;
        bool onlyWithPelo = false, onlyWithFennimar = false;
    };
    const Marker& GetMarker() const { return marker; }

    /// A thing that can be carried. When the level started, it was a descendant of the volume's node.
    struct CarryingInfo_G {
        Handle_Z<IT_Carrying> thing;
        Node_ZHdl zone; ///< the thing's parent when the level started, if that was an end volume
    };
    using Carryings = StaticArray_Z<CarryingInfo_G, 8>;
    const Carryings& GetCarryings() const { return carryings; }
    bool CarryingUnderVolume(const IT_Carrying* thing) const;

    // ---- The child volumes WIN, OPEN, START and so on show the mission's state: they start animations, or hide and
    // show the nodes to which they link
    enum class StateVolume { Win, Open, OpenNotWon, Start, Abandon, HideByRtc, MissionUnHide, MissionHide, Count };
    /// Starts the animations of the child volume WIN, if the mission is won. `atEnd`: shows only their last frame, for
    /// a mission that was won earlier.
    void StartVolumeWin(bool atEnd);
    void StartVolumeStart();
    /// Starts the animations of the child volume START. Shows the nodes to which MISSIONUNHIDE links, and hides those
    /// to which MISSIONHIDE links.
    void ShowStart();
    void HideLinksOf(StateVolume which, bool hide);
    void HideAllVolumesSon(bool hide);
    /// Hides or shows the crowds whose zones are children of the volume.
    void HideGroups(bool hide);
    /// Called after a win, despite its name. Hides the child volumes until the mission starts again, so that they no
    /// longer notice anybody. Also puts the animations of the child volume ABANDON back to their start.
    void AbandonMission();
    /// Makes the next start of the mission show the node again. A thing that can be carried also returns to its place.
    void BringBackAtStart(Node_Z& node) { toBringBack.Add(Node_ZHdl(node.GetHandle())); }
    /// Called when the mission starts. Does what BringBackAtStart has asked for, and shows the creatures below the
    /// volume.
    void BringBack();

private:
    enum Param : s32 { TimeParam = 0, AddedTimeParam = 1, GhostDistanceParam = 4, EntryTextParam = 5 };
    struct StateSon {
        Node_ZHdl node;
        bool started = false;
    };

    void FindMission(const Node_Z& own);
    void FindSons(const Node_Z& own);
    void InitCarrying(Node_Z* first);

    bool HasAutoStart() const;
    bool CanStartWhenWon() const;
    void StartWithLevel();
    /// Whether the volume may react to the player now.
    bool MayStart() const;
    bool IsItsTurn() const;
    bool Ask(Player_G& player) override;
    void PassCheckPoint();

    StateSon& SonOf(StateVolume which) { return stateSons[size_t(which)]; }
    CollisionVol_Z* GetStateVolume(StateVolume which);
    /// Starts the animations of that child volume when `holds` becomes true, and resets them while it is false.
    void ShowState(StateVolume which, bool holds);
    /// Hides the mission's things and crowds, unless it is being played while the level is reset.
    void HideThings();
    void InitLooks();
    void KillEnemyIfWon();

    MissionId_G id;
    MissionDef_G* mission = nullptr;
    bool playerInside = false;
    /// For a mission of type CHECK: the hero has reached it on this visit to the level, and its animations aren't to
    /// play again.
    bool passed = false;
    StateSon stateSons[size_t(StateVolume::Count)];
    bool hidesByRtc = false; ///< the nodes to which HIDEBYRTC links are hidden
    Node_ZHdl start, startForReplay, spline;
    Marker marker;
    Carryings carryings;
    DynArray_Z<Node_ZHdl> toBringBack;
};
