/// How enemies that keep watch look for the hero: like a guard (GuardAgent_G), but in every frame and in a wide cone.
/// What they see goes to their own `EventFlags` and to his Stealth_G, and startles them.
#pragma once

class CreaturesMove_G;

/// Not while the hero is outside its dummy's volume, or has no say.
bool MayKeepWatch(const CreaturesMove_G* c);
// True while it sees him.
/// Within its `SeeDist`, or when he touches it.
bool WatchAsWanderer(CreaturesMove_G* c);
/// However far away.
bool WatchAsThrower(CreaturesMove_G* c);
/// For a frame in which it doesn't look.
void StopWatching(CreaturesMove_G* c);
