/// What a mission must find in its level. Each type lists it in CheckNeeds: first the needs, without which the mission
/// can't be won, then the ornaments, without which it only looks worse.
///
///     void Mission_Darts::CheckNeeds(MissionNeeds_G& needs) {
///         needs.Links("DEF_BOARDS", 3);
///         needs.Ornaments();
///         needs.Camera();
///         needs.Materials(2);
///     }
///
/// The game checks this list before a mission starts. The disc builder checks it, too, when there is only the level's
/// text: so CheckNeeds may ask about the level only through this class. The first need that isn't met is reported; the
/// mission doesn't start then, and the disc isn't built. If all are met, each missing ornament is reported, but changes
/// nothing else.
#pragma once

#include "Name_Z.h"

class MissionTemplate_G;
class UserDefine_Z;

/// Whether the level that is being played has everything that the mission needs. The mission must have its volume.
bool HasWhatItNeeds(const MissionTemplate_G& mission);

class MissionNeeds_G {
public:
    virtual ~MissionNeeds_G() = default;

    /// Makes everything that is checked after this call an ornament.
    void Ornaments() { areOrnaments = true; }

    // ---- Needs. Each answers whether it is met.
    /// For a need that has no function of its own below. It is met if `isThere` is true. If not, `what` and `name` say
    /// what is missing, as in "lacks the node TARGETS".
    bool That(bool isThere, const char* what, const char* name = "");
    /// A node with that name, at any depth under the volume.
    bool Node(const char* name) { return That(CountSons(name) >= 0, "the node", name); }
    /// A node with that name, and at least `count` children of it.
    bool Sons(const char* name, s32 count) {
        return Node(name) && That(CountSons(name) >= count, "a node directly below", name);
    }
    /// A volume with that name, and at least `count` links of it.
    bool Links(const char* name, s32 count) { return Node(name) && That(CountLinks(name) >= count, "a link of", name); }
    bool EndVolume();
    /// The two child nodes that MissionTemplate_G::SetFixCamera needs.
    bool Camera(s32 index = 0);
    bool Materials(s32 count);
    /// A cutscene that is declared for this level.
    bool Cutscene(const char* name);
    /// A cutscene during which the player can act.
    bool ActiveCutscene(const char* name);
    /// The cutscene that the volume's line RTCFAIL names, if there is such a line.
    bool FailureCutscene();

    bool AreMet() const { return met; }

    // ---- What the volume has. `node` is the name of a node at any depth under it; an empty name means the volume
    // itself.
    /// The text of the node or, if `son` isn't negative, of its child with that index. Null when there is none.
    virtual const UserDefine_Z* GetText(const char* node = "", s32 son = -1) const = 0;
    /// The number of the node's children. With a class, only those whose agent is of that class count. -1 when there is
    /// no such node.
    virtual s32 CountSons(const char* node = "", const Name_Z& cls = {}) const = 0;
    virtual s32 CountLinks(const char* node, const Name_Z& cls = {}) const = 0;
    /// Whether a thing that can be carried was a descendant of the volume's node when the level started.
    virtual bool HasLoad() const = 0;
    /// Whether an enemy appears at a child of the volume, or at a node to which the volume's child NodeVolumeAgent_G
    /// links. The disc builder doesn't look at these links: if there is a NodeVolumeAgent_G, it answers true.
    virtual bool HasEnemy() const = 0;
    virtual bool HasSon(const char* name) const = 0;
    virtual bool HasMaterial(s32 index) const = 0;
    virtual bool HasSpline() const = 0;
    /// Whether there is a mission for each mission volume among the children. Usually, an AddMISSION line in a script
    /// declares it. The disc builder checks this elsewhere, and always answers true here.
    virtual bool AreMissionsDeclared() const = 0;
    // For the whole level:
    virtual s32 CountRafts() const = 0;
    /// Whether there is an animated figure with that name that has an idle animation.
    virtual bool HasFigure(const char* name) const = 0;
    virtual bool HasCutscene(const char* name, bool active) const = 0;
    // For the whole disc:
    /// `name`: a character, or a class made by a CloneClass line in a script.
    virtual bool IsDeclared(const char* name) const = 0;
    virtual f32 GetParameter(s32 index) const = 0;

protected:
    virtual void Tell(const char* lack) = 0;
    bool AreOrnaments() const { return areOrnaments; }

private:
    bool met = true, areOrnaments = false;
};
