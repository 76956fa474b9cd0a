/*
 * Gives each class of raft its constants and keeps the list in which rafts are searched. Init
 * makes the body and hands it the constants of the agent's class; the searches then go through
 * `instances` and return bodies, not agents.
 */
#include "V_RAFT.h"
#include "Anim_G.h"
#include "NodeTools_G.h"
#include "V_RaftMove.h"

static constexpr RaftKind_G Raft = {.WaitAnim = Anim::RaftWait};
static constexpr RaftKind_G LevelRaft = {.WaitAnim = Anim::RaftWait, .HasNonPlanarAccuracte = false};
static constexpr RaftKind_G Book = {.WaitAnim = Anim::BookWait,
                                    .PersoHeight = -0.075f,
                                    .PersoFront = 0.13f,
                                    .HasRebound = true,
                                    .RotationSpeed = 0.5f,
                                    .ForwardSpeed = 0.5f,
                                    .MinUpStreamSpeed = 0.5f};

const RaftKind_G& V_RAFT::GetRaftKind() const { return Raft; }
const RaftKind_G& V_RAFTM::GetRaftKind() const { return LevelRaft; }
const RaftKind_G& V_Book::GetRaftKind() const { return Book; }

void V_RAFT::Init() {
    IT_DYNBASE_G::Init();
    NewObjectMove("V_RaftMove");
    // GetRaftKind is virtual, so the subclasses need no Init of their own. The body reads Kind
    // without a null check and keeps only the pointer, so the constants must outlive it, as static
    // ones do.
    if (V_RaftMove* raft = V_RaftMove::Of(this)) raft->Kind = &GetRaftKind();
}

void V_RAFT::RegisterWithGame(const Game_ZHdl& newGame) {
    IT_DYNBASE_G::RegisterWithGame(newGame);
    instances.Add(this);
}

void V_RAFT::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    IT_DYNBASE_G::UnRegisterFromGame(oldGame);
}

V_RaftMove* V_RAFT::RiddenBy(const PlayerMove_G& player) {
    for (V_RAFT* agent : instances)
        if (V_RaftMove* raft = V_RaftMove::Of(agent); raft && raft->IsControlledByPlayer(&player)) return raft;
    return nullptr;
}

V_RaftMove* V_RAFT::NearestFree(const Vec3f& place, f32 within, bool shownFirst) {
    constexpr f32 BehindAll = 1e5f; // farther than any raft in a level
    V_RaftMove* nearest = nullptr;
    for (V_RAFT* agent : instances) {
        V_RaftMove* raft = V_RaftMove::Of(agent);
        if (!raft || raft->IsControlledByPlayer()) continue;
        // The addition also counts against `within`: a hidden raft 3 away is taken as 100003 away,
        // so it is only found if `within` is larger than that.
        const f32 more = shownFirst && !IsShown(agent) ? BehindAll : 0;
        // Lowering `within` to the distance found makes each later raft beat the nearest so far.
        if (const f32 distance = (raft->GetPos() - place).GetNorm() + more; distance < within)
            nearest = raft, within = distance;
    }
    return nearest;
}
