/// What a type of mission can't be won without, and then what it only looks worse without: its CheckNeeds is the list.
///
///     void Mission_Darts::CheckNeeds(MissionNeeds_G& needs) {
///         needs.Links("DEF_BOARDS", 3);
///         needs.Ornaments();
///         needs.Camera();
///         needs.Materials(2);
///     }
///
/// The game reads it before a mission starts, and the disc's builder reads it while there is only the level's text: so
/// a list knows nothing but what it can ask here. Of the needs that aren't met the first is told, and the mission
/// doesn't start, nor is the disc built; each missing ornament is only told.
#pragma once

#include "Name_Z.h"

class MissionTemplate_G;
class UserDefine_Z;

/// In the level that is being played; the mission has its volume.
bool HasWhatItNeeds(const MissionTemplate_G& mission);

class MissionNeeds_G {
public:
    virtual ~MissionNeeds_G() = default;

    /// From here on the list has ornaments.
    void Ornaments() { areOrnaments = true; }

    // ---- Needs. Each answers whether it is met.
    /// `what`: as in "lacks a raft".
    bool That(bool isThere, const char* what, const char* name = "");
    /// Anywhere below the volume.
    bool Node(const char* name) { return That(CountSons(name) >= 0, "the node", name); }
    /// That node, with at least so many sons.
    bool Sons(const char* name, s32 count) { return Node(name) && That(CountSons(name) >= count, "a son of", name); }
    /// That volume, with at least so many links.
    bool Links(const char* name, s32 count) { return Node(name) && That(CountLinks(name) >= count, "a link of", name); }
    bool EndVolume();
    /// The two sons of SetFixCamera.
    bool Camera(s32 index = 0);
    bool Materials(s32 count);
    /// Declared for this level.
    bool Cutscene(const char* name);
    /// One in which the hero goes on playing.
    bool ActiveCutscene(const char* name);
    /// That which the volume's line RTCFAIL names, if it has one.
    bool FailureCutscene();

    bool AreMet() const { return met; }

    // ---- What there is. A node is one below the volume; without a name it is the volume itself.
    /// Of the node, or of its son of that number; null without one.
    virtual const UserDefine_Z* GetText(const char* node = "", s32 son = -1) const = 0;
    /// With a class, those whose agent is of it. -1 when there is no such node.
    virtual s32 CountSons(const char* node = "", const Name_Z& cls = {}) const = 0;
    virtual s32 CountLinks(const char* node, const Name_Z& cls = {}) const = 0;
    /// A thing to carry, however far below the volume it began.
    virtual bool HasLoad() const = 0;
    /// Sent out by a son, or by a node that the volume's list links to.
    virtual bool HasEnemy() const = 0;
    virtual bool HasSon(const char* name) const = 0;
    virtual bool HasMaterial(s32 index) const = 0;
    virtual bool HasSpline() const = 0;
    /// Every mission volume directly below this one has its AddMISSION.
    virtual bool AreMissionsDeclared() const = 0;
    // In the whole level.
    virtual s32 CountRafts() const = 0;
    /// One that can idle.
    virtual bool HasFigure(const char* name) const = 0;
    virtual bool HasCutscene(const char* name, bool active) const = 0;
    // On the disc.
    /// A character, or a clone of a class.
    virtual bool IsDeclared(const char* name) const = 0;
    virtual f32 GetParameter(s32 index) const = 0;

protected:
    virtual void Tell(const char* lack) = 0;
    bool AreOrnaments() const { return areOrnaments; }

private:
    bool met = true, areOrnaments = false;
};
