/// How enemies that keep watch look for the hero: like a guard (GuardAgent_G), but in every frame and in a wide cone.
/// When they see him, they are startled. What they see is noted in their `EventFlags` and in his Stealth_G.
#pragma once

class CreaturesMove_G;

/// False while the hero is outside its dummy's volume, or can't act.
bool MayKeepWatch(const CreaturesMove_G* c);
/// True while the enemy sees the hero within its `SeeDist`, or is touched by him.
bool WatchAsWanderer(CreaturesMove_G* c);
/// True while it sees him, however far away.
bool WatchAsThrower(CreaturesMove_G* c);
/// Notes that it sees nothing, in a frame in which it doesn't look.
void StopWatching(CreaturesMove_G* c);
