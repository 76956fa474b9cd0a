/// Rigid bodies in the current level. A test can step their physics alone, which is much faster than whole frames.
#pragma once

#include "Hero.h"
#include "IT_DYNBASE_G.h"
#include "ItemMgr_G.h"
#include "PhysicObj_G.h"
#include "PhysicWorld_G.h"

constexpr f32 PhysicsFrame = 1.0f / 60;

inline PhysicWorld_G& Physics() { return *PhysicWorld(); }

inline void StepPhysics(f32 seconds) {
    for (s32 i = TruncToS32(seconds / PhysicsFrame + 0.5f); i > 0; --i) Physics().Update(PhysicsFrame);
}

inline PhysicObj_G& BodyOf(const Agent_ZHdl& agent) { return *AgentCast<IT_DYNBASE_G>(agent.Get())->GetBody(); }
inline PhysicObj_G& BodyOf(const char* node) { return BodyOf(FindNode(node)->GetAgent()); }

/// Adds a thing from the library, awake and at rest exactly at `place`.
inline PhysicObj_G& AddBody(const char* item, const Vec3f& place, const Quat& rotation = QUAT_NULL) {
    PhysicObj_G& body = BodyOf(ItemMgr()->UseItem(Name_Z(item)));
    body.ResetAndSetPosAndRot(place, rotation);
    body.InitPhysics();
    body.HeightStabilized = true;
    body.SleepTimer = 0;
    return body;
}
