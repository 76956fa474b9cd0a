/// Who sees a player, and how near he is to being caught. His viewers report here: guards, and enemies that keep watch.
/// His mover updates it once a frame.
///
/// - `SeenLevel` rises while somebody sees him. Only the first viewer on the list counts, and guards are listed before
///   creatures. The nearer the player is to this viewer, the faster the level rises. For a guard whose text says
///   KILLS, the distance doesn't matter. When another viewer becomes the first, the level starts again from 0.
/// - A viewer is listed once, however often it reports. One that is hidden, beaten or gone is dropped.
/// - The HUD shows all this, but only in a game for one player.
#pragma once

#include "Agent_Z.h"
#include "DynArray_Z.h"
#include "Handle_Z.h"
#include "Math_Z.h"
#include "StaticArray_Z.h"

class GuardAgent_G;
class PlayerMove_G;

class Stealth_G {
public:
    using Places = StaticArray_Z<Vec3f, 32>;

    // ---- What viewers report. A player is in danger while he is in a view cone, seen or not.
    void OnSightGuard(bool add, const GuardAgent_G& guard);
    void OnDangerGuard(bool add, const GuardAgent_G& guard);
    void OnSightCreatures(bool add, const Agent_Z& creature) { sight.Set(creature, add); }
    void OnDangerCreatures(bool add, const Agent_Z& creature) { danger.Set(creature, add); }
    void FlushOnSight() { sight = {}; }
    void ForgetSeen() { SeenLevel = ForgetDelay = 0, Seen = false; }
    /// Makes most enemies leave him alone for 5.5 seconds, or longer if he has been hit very often lately.
    void StartGraceTime();

    void Update(PlayerMove_G& player, f32 dt);

    // ---- What others ask
    bool IsOnSightCreatures(const Agent_Z& creature) const { return sight.Has(creature); }
    bool IsOnDangerCreatures(const Agent_Z& creature) const { return danger.Has(creature); }
    /// Those who see him, guards first.
    const auto& GetViewers() const { return sight.agents; }
    /// The positions of those who see him, creatures first.
    Places GetOnSightViewer() const;
    bool IsOnSightInterface() const { return SeenLevel > 0; }
    /// How long the HUD has been showing that he is seen, in seconds.
    static f32 GetPaintTimeHumanInterface();
    /// Whether the HUD began to show this within the last second.
    static bool IsStartingHumanInterface();

    f32 SeenLevel = 0;   ///< from 0 to 1; at 1, he is caught or shot at
    f32 ForgetDelay = 0; ///< seconds until SeenLevel begins to sink
    bool Seen = false, InDanger = false;
    bool JustReleased = false; ///< he was caught and let go, and hasn't stood on the ground since
    f32 UnseenTime = 0;        ///< seconds left in which CanBeSeen is false
    f32 AttackGraceTime = 0;   ///< seconds left in which most enemies don't attack him
    /// The viewer that last raised SeenLevel: CatcherGuard if it is a guard, otherwise CatcherCreature. The other one
    /// is null.
    Handle_Z<Agent_Z> CatcherGuard, CatcherCreature;

private:
    struct Viewers {
        bool Has(const Agent_Z& viewer) const;
        void Set(const Agent_Z& viewer, bool listed);
        void DropAbsent();
        /// Null when there is none.
        Agent_Z* First() const { return agents.IsEmpty() ? nullptr : agents[0].Get(); }

        DynArray_Z<Handle_Z<Agent_Z>, 2> agents;
    };

    void Notice(const PlayerMove_G& player, Agent_Z& viewer, f32 dt);
    void Drain(const PlayerMove_G& player, f32 dt);

    Viewers sight, danger;
    Handle_Z<Agent_Z> lastViewer;
    f32 SightHoldTime = 0; ///< seconds left in which the HUD doesn't start over if the same viewer sees him again
    bool SeenLastFrame = false;
};
