/// The things of a level that appear, vanish or move when something has happened: all its ConditionObj, checked in
/// every frame and at each event. Those in parts of the level that are streamed in later aren't found.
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
    /// Checks all the objects. `set` tells which event has just happened, if any. Rules about an event hold only in
    /// this check. So an object that they show or hide changes back at the next check, usually in the next frame.
    /// Teleports and started animations aren't undone.
    void CheckOneCondition(const ConditionSet& set);

    /// For code that hides a condition object for a while: the object's rules aren't checked until
    /// UnPauseConditionObject.
    void PauseConditionObject(const Node_ZHdl& node) { SetPaused(node, true); }
    void UnPauseConditionObject(const Node_ZHdl& node) { SetPaused(node, false); }
    /// The first object of that name that isn't hidden; null when there is none.
    const ConditionObj* GetFirstUnhidedConditionName(const Name_Z& name) const;

private:
    void SetPaused(const Node_ZHdl& node, bool paused);
    Name_Z GetLastCutscene() const;

    DynArray_Z<ConditionObj, 4> objects;
    Game_ZHdl game;
};

/// The only instance, which exists for the whole run.
IT_Condition& Conditions();
