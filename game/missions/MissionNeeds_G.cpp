#include "MissionNeeds_G.h"
#include "Log_Z.h"
#include "MissionTemplate_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "ScriptManager_G.h"

bool MissionNeeds_G::That(bool isThere, const char* what, const char* name) {
    if (!isThere && std::exchange(met, false))
        LogLine("Mission volume %s lacks %s%s%s", mission.Volume->GetMissionId().GetName().Get(), what,
                *name ? " " : "", name);
    return isThere;
}

bool MissionNeeds_G::Node(const char* name) { return That(mission.FindNode(Name_Z(name)), "the node", name); }

bool MissionNeeds_G::Sons(const char* name, s32 count) {
    return Node(name) && That(mission.GetSonsOf(Name_Z(name)).GetSize() >= count, "a son of", name);
}

bool MissionNeeds_G::Links(const char* name, s32 count) {
    return Node(name) && That(mission.GetLinksOf(Name_Z(name)).GetSize() >= count, "a link of", name);
}

bool MissionNeeds_G::EndVolume() {
    return That(mission.GetNbVolume(MissionTemplate_G::EndVolumes) > 0, "an end volume");
}

bool MissionNeeds_G::Spline() { return That(mission.Volume->GetSpline().spline, "a spline"); }

bool MissionNeeds_G::Camera(s32 index) {
    const auto [eye, target] = mission.GetCameraSons(index);
    return That(eye, "the son", CameraSonName("CAMERA_POS", index)) &&
           That(target, "the son", CameraSonName("CAMERA_TARGET", index));
}

bool MissionNeeds_G::Materials(s32 count) {
    for (s32 index = 0; index < count; ++index) {
        String_Z<16> number;
        number.Sprintf("%d", index);
        if (!That(mission.Volume->GetMaterial(index).IsValid(), "material", number)) return false;
    }
    return true;
}

bool MissionNeeds_G::Cutscene(const char* name) {
    return That(*name && ScriptMgr().GetLevelRtc(name), *name ? "the cutscene" : "a cutscene", name);
}
