/// A volume in which a group of small creatures lives. The level contains only the first member, which is the volume's
/// link 0; the others are copies of the library's object of the same name. Float 0 is the size of the group, except for
/// pigeons: there is one for each perch.
///
/// - The class of the zone decides what the members do. When the zone joins the game, and after each reset, it starts a
///   behaviour of their movers (CreaturesGroupMove_G). From then on, the members act by themselves, and ask the zone
///   who is inside.
/// - A zone forms its group when it joins a game, and removes the copies when it leaves.
/// - Crawlers walk at the height of the zone's node, and stay in its first box unless they flee.
/// - Like most things that move, a member stands still while it isn't drawn.
///
/// A hero who rides a ball can crush clams, ants and the dangerous swarm. Then the member's sound 18 plays, and the
/// library's effect FX_BreakClams or, for the others, FX_BreakAnts.
///
/// The animations that the members need (Anim_G.h):
/// - flyers (Hovering...): 7 flies, 5 rests
/// - birds (Pigeon...): 1 stands, 428 takes off, 7 flies, 429 lands
/// - clams (SwarmClams...): 0 and 7 walk, 5 snaps
/// - ants (AntSwarm...): 0 and 7 walk
/// - the dangerous swarm (SwarmMean...): 0, 5 and 7 walk
/// Flyers and birds must not have an animation 0, because a reset would start it instead of the one that they need.
#pragma once

#include "Box_Z.h"
#include "GroupAgent_G.h"
#include "InsideList_G.h"
#include "VolumeAgent_Z.h"

class WordList_G;

class GroupTriggerZone_G : public VolumeAgent_Z {
    AGENT_Z(GroupTriggerZone_G, VolumeAgent_Z);

public:
    static void TellWords(WordList_G& words);

    using Members = DynArray_Z<GroupAgent_GHdl>;
    static constexpr s32 MaxMembers = 1000;

    GroupTriggerZone_G() { EnableKind(AgentKind::GroupZone); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    bool MarkHandles() override;

    // ---- Who is inside
    void Entering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override { inside.Add(agent); }
    void Exiting(const Agent_ZHdl& agent) override { inside.Remove(agent); }
    bool IsPlayerIn() const { return inside.HasPlayer(); }
    const InsideList_G& GetInside() const { return inside; }
    const Members& GetMembers() const { return members; }

    // ---- Places
    const Box_Z& GetBox() const { return zoneBox; }
    Vec3f GetPosition() const;
    /// The position in the world of a point in the zone's box. `local` goes from -0.5 to 0.5 along each side.
    Vec3f GetPointInBox(const Vec3f& local) const;
    /// The same, but at the height of the zone's node.
    Vec3f GetPointOnGround(f32 x, f32 z) const;
    /// The position of a random child of the zone, or of the zone itself when it has no children.
    Vec3f GetDestination() const;
    virtual void SetNodePosition(Node_Z& member, s32 index) const;

    // ---- Switches for the whole group. Each answers whether it has changed anything, except HideManagement.
    /// Hides or shows the group for the mission volume to which the zone belongs. Always answers true. While the group
    /// is hidden like this, the other switches do nothing.
    bool HideManagement(bool hide);
    bool IsHiddenByOwner() const { return hiddenByOwner; }
    bool DeactivateGroupMove();
    bool ActivateGroupMove();
    bool HideGroupMove();
    /// Shows the members, but they don't move until ActivateGroupMove.
    bool UnHideGroupMove();

    bool pairsUpdated = false; ///< UpdateLigne has run in this frame; only for swarms

protected:
    using MemberAction = void (*)(GroupAgent_G& member);
    static void ForEach(const Members& list, MemberAction act);
    virtual void ForEachMember(MemberAction act) const { ForEach(members, act); }

    virtual void FormGroup();
    /// Starts the members' behaviour.
    virtual void InitialParameters() {}
    /// Adds copies of link 0 until the list has `count` members.
    void AddCopies(Members& list, s32 count);
    /// Calls `start(mover)` for each member that has a mover.
    template <class Start>
    static void StartEach(const Members& list, Start start) {
        for (const GroupAgent_GHdl& member : list)
            if (CreaturesGroupMove_G* mover = member.IsValid() ? member.Get()->GetMover() : nullptr) start(*mover);
    }
    void Complain(const char* what) const;

    f32 hideDistance = 0, deactivateDistance = 0; ///< from the player; only swarms use them
    s32 memberCount = 0;                          ///< the size of the group, only for FormGroup; 0 until it is known

private:
    void Start();
    void Enlist(Members& list, GroupAgent_G& member);
    bool Switch(bool& current, bool on, MemberAction act);

    Name_Z memberKind; ///< the name of the members' object and of their class
    Members members;
    InsideList_G inside;
    Box_Z zoneBox = {};
    DynArray_Z<Agent_ZHdl> copies;
    bool hiddenByOwner = false, moveDeactivated = false, moveHidden = false;
};

/// A plain volume. The class exists for levels that name it.
class GroupWanderingZone_G : public VolumeAgent_Z {
    AGENT_Z(GroupWanderingZone_G, VolumeAgent_Z);
};
