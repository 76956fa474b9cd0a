/// How enemies that keep watch look for the hero: like a guard (GuardAgent_G), but in every frame and in a wide cone.
/// When they see him, they are startled. What they see is noted in their `EventFlags` and in his Stealth_G.
#pragma once

class CreaturesMove_G;

/// Whether the enemy may look out for the hero: he must be able to act and, if its dummy has a volume, be inside it.
bool MayKeepWatch(const CreaturesMove_G* c);
/// For an enemy that wanders: looks for the hero within its `SeeDist`. True while it notices him, by sight or by touch.
bool WatchAsWanderer(CreaturesMove_G* c);
/// For an enemy that throws: looks for the hero at any distance. True while it sees him.
bool WatchAsThrower(CreaturesMove_G* c);
/// For a frame in which the enemy doesn't look: notes that it sees nothing.
void StopWatching(CreaturesMove_G* c);
