/// Records the movement of a node during a run, keeps the best run, and lets another node repeat it. This is for races
/// against the clock. This game doesn't use it.
#pragma once

#include "Node_Z.h"
#include "PlayAnim_Z.h"

class File_Z;

class Ghost_Z : public Manipulator_Z {
public:
    void Init() override;
    bool MarkHandles() override;
    /// Ends recording and playing, and removes the ghost's node from the scene. Both runs are kept.
    void Reset() override;
    void Update(f32 dt) override;

    /// Starts recording a new run, with a sample in every frame. False when the node is gone.
    virtual bool StartSave(const Node_ZHdl& node);
    /// Forgets the current run.
    virtual void ResetGhost() { currentRun.Flush(); }
    /// Makes the current run the best one. The caller decides whether it is better.
    virtual void UpdateBestGhost() { bestRun = currentRun; }
    /// Moves the node along the best run, from its start. After the end, the node continues in a straight line.
    /// Recording uses the same clock, so start both together. False when the node is gone.
    bool StartPlay(const Node_ZHdl& node);

    // Save and load the best run: the number of its samples, then 32 bytes for each. False when not all of it was
    // written or read; the samples before the damage are kept.
    virtual bool SaveToFile(File_Z& file);
    virtual bool LoadFromFile(File_Z& file);

protected:
    virtual void Save(f32 dt);
    virtual void Play(f32 dt);
    /// What the figure is doing at `time` of the best run. For subclasses that animate the figure; this game has none.
    virtual u8 GetPlayerState(f32 time) { return 0; }
    void UpdateState(u8 newState) { state = newState; }

    PlayAnim_ZHdl player;
    u8 state = 0;

private:
    struct NodeState {
        f32 time; ///< seconds since the run began
        Vec3f position;
        Quat rotation; ///< in the world, like the position
    };

    Node_ZHdl recordedNode; ///< null while nothing is recorded
    Node_ZHdl ghostNode;    ///< null while nothing is played
    s32 nextSample = 0;     ///< the sample that the ghost is moving to
    DynArray_Z<NodeState, 64> currentRun, bestRun;
};
