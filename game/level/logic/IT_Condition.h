/// The things of a level that appear, vanish or move when something has happened: all its ConditionObj, checked in
/// every frame and at each event. Parts of the level that are streamed in later aren't searched for them.
#pragma once

#include "ConditionObj.h"
#include "LevelService_G.h"

class IT_Condition : public LevelService_G {
public:
    void Init() override;
    void Reset() override { Minimize(); }
    void SharedDataInit(const Game_ZHdl& newGame) override;
    void Minimize() override { objects.Flush(); }

    void Update(f32 dt) override { CheckOneCondition({}); }
    /// Checks all of them. What an event shows or hides stays so only until the next frame; what it moves or starts
    /// stays.
    void CheckOneCondition(const ConditionSet& set);

    /// For code that hides such a node for a while: its rules aren't checked meanwhile.
    void PauseConditionObject(const Node_ZHdl& node) { SetPaused(node, true); }
    void UnPauseConditionObject(const Node_ZHdl& node) { SetPaused(node, false); }
    /// The first of that name that is shown; null when there is none.
    const ConditionObj* GetFirstUnhidedConditionName(const Name_Z& name) const;

private:
    void SetPaused(const Node_ZHdl& node, bool paused);
    Name_Z GetLastCutscene() const;

    DynArray_Z<ConditionObj, 4> objects;
    Game_ZHdl game;
};

/// There is one for the whole run.
IT_Condition& Conditions();
