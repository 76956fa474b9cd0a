/// What a type of mission can't do without. The first thing that its volume lacks is logged, and it doesn't start.
///
///     void Mission_Darts::CheckNeeds(MissionNeeds_G& needs) const {
///         needs.Camera();
///         needs.Links("DEF_BOARDS", 3);
///         needs.Materials(2);
///     }
///
/// Each answers whether that need is met.
#pragma once

#include "NumberTypes.h"

class MissionTemplate_G;

class MissionNeeds_G {
public:
    explicit MissionNeeds_G(const MissionTemplate_G& asker) : mission(asker) {}

    /// `what`: as in "lacks a raft".
    bool That(bool isThere, const char* what, const char* name = "");
    /// Anywhere below the volume.
    bool Node(const char* name);
    /// That node, with at least so many sons.
    bool Sons(const char* name, s32 count);
    /// That volume, with at least so many links.
    bool Links(const char* name, s32 count);
    bool EndVolume();
    bool Spline();
    /// The two sons of SetFixCamera.
    bool Camera(s32 index = 0);
    bool Materials(s32 count);
    /// Declared for this level.
    bool Cutscene(const char* name);

    bool AreMet() const { return met; }

private:
    const MissionTemplate_G& mission;
    bool met = true;
};
