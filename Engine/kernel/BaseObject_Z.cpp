/*
 * Gives objects their common name and message functions, mostly by passing the work on: marking
 * and renaming go to the class manager and timed messages to the script manager, while Send calls
 * the target's Receive directly.
 */
#include "BaseObject_Z.h"
#include "ABC_Agent.h"
#include "ABC_ScriptManager.h"
#include "ClassManager_Z.h"
#include "DataReader_Z.h"
#include "Globals_Z.h"
#include "NameText_Z.h"
#include <cstdio>

void BaseObject_Z::LoadLinks(DataReader_Z& in) { name = in.Name(); }

bool BaseObject_Z::MarkHandles() { return gData.ClassMgr->MarkHandle(handle); }

void BaseObject_Z::SetName(const Name_Z& newName, bool rename) {
    name = newName;
    if (rename) gData.ClassMgr->ChangeHandleName(handle, newName);
}

const char* BaseObject_Z::GetDebugName() const { return NameText(name); }

const char* BaseObject_Z::GetDebugRscName() const {
    // Twelve bytes hold the longest value, -2147483648, with its final zero. Each call overwrites
    // the text of the one before.
    static char number[12];
    std::snprintf(number, sizeof number, "%d", s32(gData.ClassMgr->GetHandleName(handle).GetID()));
    return number;
}

void BaseObject_Z::Send(s32 message, ABC_Agent* target, f32 param) const {
    if (target) target->Receive(message, handle, param);
}

void BaseObject_Z::SendTimed(s32 message, ABC_Agent* target, f32 delay, f32 param) const {
    gData.ScriptMgr->SendTimed(message, target, delay, param);
}
