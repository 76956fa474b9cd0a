/// Plays sounds, streams and music. This one is silent; the console's own derives from it.
#pragma once

#include "ClassNameResManager_Z.h"

class BoneNode_Z;
class Node_Z;

class SoundManager_Z : public ClassNameResManager_Z {
public:
    virtual bool Init() { return true; }
    virtual void CloseFrame() {}
    /// A level goes: nothing of it sounds any more.
    virtual void Clean() {}
    virtual void Update(f32 dt) {}
    /// The archive of spoken lines; it changes with the language.
    virtual void OpenStreamBF(const char* folder) {}
    virtual void CloseStreamBF() {}
    /// What plays, for the statistics on the screen.
    virtual const char* GetUsedTrackString() { return ""; }
    /// `onlyLooping`: the others play to their end.
    virtual void StopSoundOnNode(const Handle_Z<Node_Z>& node, bool onlyLooping) {}
    // The sounds that an object's table knows by number; `bone` null: heard from the node. A table below 0 has none.
    void PlaySoundInClass(const Handle_Z<Node_Z>& node, s32 table, s32 sound, u32 flags, BoneNode_Z* bone) {}
    void StopSoundInClass(const Handle_Z<Node_Z>& node, s32 table, s32 sound) {}
    void SetPitchRatioInClass(const Handle_Z<Node_Z>& node, s32 table, s32 sound, f32 ratio, BoneNode_Z* bone) {}
    void SetVolumeFactorInClass(const Handle_Z<Node_Z>& node, s32 table, s32 sound, f32 factor, BoneNode_Z* bone) {}
    bool GetSoundIsPlayingInClass(const Handle_Z<Node_Z>& node, s32 table, s32 sound, BoneNode_Z* bone) const {
        return false;
    }
    // To build: sounds, tracks and streams.
};
