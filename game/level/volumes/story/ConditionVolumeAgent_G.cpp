/*
 * Evaluates the conditions in a volume's text and applies the result to its child volumes.
 * IsConditionOK gives true, false or no value; CheckConditions picks the set of child names that
 * belongs to the result, and does nothing without a value. Volumes that pass their first check
 * join the shared list, through which CheckAllConditions repeats the work.
 */
#include "ConditionVolumeAgent_G.h"
#include "CollisionVol_Z.h"
#include "EditorText_G.h"
#include "Log_Z.h"
#include "MissionVolumeAgent_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"

namespace {

struct SonNames {
    Name_Z hide, show, start;
};
constexpr Words_G OkWords({{"OK", Takes::Condition}, {"NOTOK", Takes::Condition}});

constexpr SonNames WhenOk = {Name_Z("OK_HIDE"), Name_Z("OK_UNHIDE"), Name_Z("OK_START")};
constexpr SonNames WhenNotOk = {Name_Z("NOTOK_HIDE"), Name_Z("NOTOK_UNHIDE"), Name_Z("NOTOK_START")};

} // namespace

void ConditionVolumeAgent_G::TellWords(WordList_G& words) { words.Add(OkWords); }

void ConditionVolumeAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeAgent_Z::RegisterWithGame(newGame);
    // This first check already changes the level. A volume whose text can't be evaluated stays off
    // the list, so later rounds don't log the same error again.
    if (CheckConditions()) instances.Add(this);
}

void ConditionVolumeAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    VolumeAgent_Z::UnRegisterFromGame(oldGame);
}

void ConditionVolumeAgent_G::CheckAllConditions(bool animates) {
    for (ConditionVolumeAgent_G* volume : instances) volume->CheckConditions(animates);
}

std::optional<bool> ConditionVolumeAgent_G::IsConditionOK() const {
    const Node_Z* place = GetNode().Get();
    if (!place || ScriptMgr().GetNbLevels() == 0) return {}; // a script without levels has no story, either
    // Stays true if the text has no condition lines, so such a volume counts as OK.
    bool holds = true;
    for (const EditorLine& line : EditorLines(place->GetUserDefine())) {
        const bool isWanted = line.Is(OkWords["OK"]);
        if (!isWanted && !line.Is(OkWords["NOTOK"])) continue;
        UnlockInfo_G condition;
        if (!condition.GetValues(place->GetDebugName(), line.Word(1), line.Word(2), line.Word(3))) return {};
        if (condition.kind == UnlockInfo_G::Kind::Mission && !condition.GetMission()) {
            LogLine("%s: there is no mission %s %s", place->GetDebugName(), line.Word(2), line.Word(3));
            return {};
        }
        // A NOTOK line whose condition is met compares true with false, so the whole result
        // becomes false. The loop goes on, because a faulty later line must still give no value.
        if (condition.ConditionOkToUnlock() != isWanted) holds = false;
    }
    return holds;
}

bool ConditionVolumeAgent_G::CheckConditions(bool animates) {
    const std::optional<bool> holds = IsConditionOK();
    if (!holds) return false;
    const SonNames& names = *holds ? WhenOk : WhenNotOk;
    // The node can't be null here, because IsConditionOK gives no value without one.
    for (const Node_Z* son = GetNode().Get()->GetHeadSon(); son; son = son->GetNext()) {
        CollisionVol_Z* volume = CollisionVol_Z::Of(son);
        if (!volume) continue;
        const Name_Z& name = son->GetName();
        if (name == names.hide || name == names.show) MissionVolumeAgent_G::VolumeHide(*volume, name == names.hide);
        if (!animates) continue;
        // Resets the child volumes of both outcomes, so animations that the opposite result
        // started don't stay as they were.
        volume->ResetNodeAnims();
        if (name == names.start) volume->StartNodeAnims();
    }
    return true;
}
