/// A level with Nib in it, and what the tests of things ask about them.
#pragma once

#include "NibPlay.h"
#include "Strip.h"
#include "ThingTools_G.h"

template <class Agent>
Agent& AgentOn(const char* node) {
    return *AgentCast<Agent>(FindNode(node)->GetAgent().Get());
}

inline bool Shows(const char* node) { return IsShown(FindNode(node)); }
inline Color ColorOf(const char* node) { return FindNode(node)->GetObjectDatas()->GetDfltColor(); }

inline auto IsGone(const char* node) {
    return [=] { return !Shows(node); };
}

struct ShedPlay : NibPlay {
    ShedPlay() : NibPlay("SHED") {}

    /// He stands so far before it, looking at it and at the left wall behind it.
    void BeginBefore(const char* node, f32 distance) { Begin(Place(node) + Vec3f(-distance, 0, 0), {1, 0, 0}); }
};
