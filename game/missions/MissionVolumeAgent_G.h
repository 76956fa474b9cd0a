/// Where a mission starts. Its node is named after the mission ("MISSION_SWITCH1"), its text says how that begins and
/// ends (MissionOptions), and what the mission plays with hangs below it.
///
/// To add a mission to a level takes no code (sample/README.md, "Add a mission"):
///   1. In the level, such a volume. The header of its type (types/) says what must hang below it.
///   2. In the disc's script, "AddMISSION SHED MISSION_SWITCH1" declares it,
///   3. and "UnlockNeed MISSION SHED MISSION_SWITCH1 ALWAYS" says when it is open.
///
/// Sources: MissionVolumeAgent_G.cpp (what it holds), MissionVolumeAgent_Start.cpp (the rules for starting),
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
    /// Of its son IT_MARKER.
    static void TellMarkerWords(WordList_G& words);

    // ---- All that are in a game. Searches answer the first, or null.
    static inline constinit InstanceList<MissionVolumeAgent_G> instances;
    static MissionVolumeAgent_G* GetVolumeForMissionDef(const MissionDef_G& mission);
    static MissionVolumeAgent_G* GetVolumeType(MISSION_TYPE type, s32 index);
    /// Where a mission waits to which the trail of smell leads; false when none does.
    static bool GetSmelloPos(Vec3f& out);
    /// Also after a reset of the level.
    static void InitAllVolumes();
    /// Each shows the state of its mission anew.
    static void CheckAnims();
    /// Those that start by themselves do, if they are open, and neither won nor given up.
    static void CheckAutostartMissions();
    /// The level's conditions hear of every mission that is won already.
    static void ReportWonMissions();
    /// After a reset of the level: what the start of a running mission has moved moves again.
    static void MoveForRunningMissions();
    /// The missions of the volumes of that name are opened and start anew, unless they are running.
    static void StartFromAnimation(const Name_Z& volume);
    /// Those that wait for it start, if he is in them.
    static void CheckPlayerPointJump(Player_G* player);
    /// Hides or shows the nodes that a volume links, up to its first empty link.
    static void VolumeHide(const CollisionVol_Z& volume, bool hide);
    /// Queues a text that pauses the game, and leaves a frame between it and the next line.
    static void PushText(s32 text);

    // ---- One of them
    ~MissionVolumeAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    /// A mission that still runs on it is removed.
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// Shows the state of its mission, and starts one that starts with the level.
    void InitVolume();

    // ---- Starting
    void Inside(const Agent_ZHdl& agent) override {}
    void DelayedEntering(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;
    /// Somebody has come in, and may act.
    void EnteringNOPIF(const Agent_ZHdl& agent);
    /// `force`: also when it is closed or won, and without asking.
    void StartMission(bool force);
    /// With the level or a container, and again after each loss.
    bool StartsByItself() const;

    // ---- Its mission
    /// NONE when its node isn't named like a mission.
    MISSION_TYPE GetMissionType() const { return id.type; }
    const MissionId_G& GetMissionId() const { return id; }
    /// Null when none is declared; then only a CHECK does anything.
    MissionDef_G* GetMissionDef() const { return mission; }
    /// Open, and not yet won.
    bool IsToBeWon() const { return mission && mission->IsOpened() && !mission->IsWon(); }
    /// While one of the missions runs that keep it from starting.
    bool IsPrevented() const;
    MissionOptions Options;
    bool GivenUp = false; ///< on this visit to the level: it doesn't start by itself again

    // ---- Its numbers. Seconds and distances grow with an easier game.
    /// Also one that sets no time gets what an easier game adds.
    f32 GetTotalTime() const;
    bool SetsTime() const { return GetFloatParam(TimeParam) > 0; }
    f32 GetAddedTime() const { return GetFloatParam(AddedTimeParam); }
    f32 GetGhostDistance() const;
    /// Rounded.
    s32 GetIntParam(s32 index) const { return TruncToS32(GetFloatParam(index) + 0.5f); }
    s32 GetNbMaterial() const;
    Handle_Z<MaterialAnim_Z> GetMaterial(s32 index) const;

    // ---- Its direct sons; null for what it lacks
    Node_Z* GetStartNode() const;
    /// The last, or the first of a name.
    SplineInfo_G GetSpline() const;
    SplineInfo_G GetSpline(const Name_Z& name) const;
    /// What turns over it while its mission waits.
    struct Marker {
        Node_ZHdl node;
        bool onlyWithPelo = false, onlyWithFennimar = false;
    };
    const Marker& GetMarker() const { return marker; }

    /// A thing to carry that stood below it when the level began.
    struct CarryingInfo_G {
        Handle_Z<IT_Carrying> thing;
        Node_ZHdl zone; ///< the end volume that was its parent, if one was
    };
    using Carryings = StaticArray_Z<CarryingInfo_G, 8>;
    const Carryings& GetCarryings() const { return carryings; }
    bool CarryingUnderVolume(const IT_Carrying* thing) const;

    // ---- Sons that are volumes of these names show the mission's state, by their animations or by what they link
    enum class StateVolume { Win, Open, OpenNotWon, Start, Abandon, HideByRtc, MissionUnHide, MissionHide, Count };
    /// `atEnd`: as if it had been won long ago.
    void StartVolumeWin(bool atEnd);
    void StartVolumeStart();
    void HideLinksOf(StateVolume which, bool hide);
    void HideAllVolumesSon(bool hide);
    /// The crowds of the zones among its sons.
    void HideGroups(bool hide);
    /// Its sons notice nobody any longer.
    void AbandonMission();
    /// What a win hides or takes away, the next start shows; a thing to carry is back at its place then.
    void BringBackAtStart(Node_Z& node) { toBringBack.Add(Node_ZHdl(node.GetHandle())); }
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
    bool IsItsTurn() const;
    bool Ask(Player_G& player) override;
    void PassCheckPoint();

    StateSon& SonOf(StateVolume which) { return stateSons[size_t(which)]; }
    CollisionVol_Z* GetStateVolume(StateVolume which);
    /// Its animations run once from the moment when it holds, and are reset while it doesn't.
    void ShowState(StateVolume which, bool holds);
    void InitLooks();
    void KillEnemyIfWon();

    MissionId_G id;
    MissionDef_G* mission = nullptr;
    bool playerInside = false;
    bool passed = false; ///< a CHECK, on this visit, which plays its animations only once
    StateSon stateSons[size_t(StateVolume::Count)];
    Node_ZHdl start, startForReplay, spline;
    Marker marker;
    Carryings carryings;
    DynArray_Z<Node_ZHdl> toBringBack;
};
