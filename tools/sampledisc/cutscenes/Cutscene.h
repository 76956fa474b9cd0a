/// Reads a cutscene: a scene whose own things exist only while it is loaded, and the keys that move them.
///
///     cutscene INTRO 4 in ATTIC
///     camera WIDE at 0 1 -2 sees 1 0.2 1
///       key 4 at 0.5 0.6 0
///     use BOX at 1 0.2 1
///       key 3 moved 0 0.3 0
///     at 0 bands 12 12 10
///
/// sample/scenes/README.md explains the usual words. These are the others:
/// - "near 0.05", "far 20", for a camera: it only draws what is between these distances.
/// - "acts DUSTER>MOVE_7", for a thing: it plays a move of DUSTER, a model that says "library SHARED". Things that act
///   are only visible while the cutscene plays, even if it is loaded earlier. If such a thing has a bone JAWDOWN, that
///   bone moves while the thing speaks (LipSynchData.h).
/// - "silences NAME", in a note: stops a sound.
/// - "effect FX_GLOW pauses", in a note: stops an effect that an earlier note of the same thing has started.
/// - "bands color #RRGGBB", after "at TIME": the colour of the bars, instead of black.
/// - "loop" and "again 2", after "at TIME": at "again 2", the cutscene goes back to "loop", twice.
/// - "says 130", in a note or after "at TIME": sends the cutscene this message of RtcMessage_G.h. "value N", "flags N",
///   "volume X" (it can be a fraction) and "name NAME" add to the message.
///
/// In user.tsc, AddRTC always needs a fourth word, such as NOCHECK. The name of a tune can follow. A script can also
/// play a cutscene straight from its archive: see sample/disc/intro.tsc.
#pragma once

#include "CutsceneScript.h"
#include "Motion.h"
#include "RtcWriter.h"
#include "Scene.h"
#include <optional>

class Cutscene : public Scene {
public:
    using Scene::Scene;

    /// Adds the archive RTC/<name>.DGC; its resources are called "RTC_INTRO>WIDE". The cutscene's level must have been
    /// added before.
    void AddCutscene(const std::filesystem::path& file);

private:
    /// What the cutscene does with a node.
    struct Role {
        enum Kind { Thing, Existing, Camera, Lamp } kind = Thing;
        Motion shift{}, turn{}, scale{};
        Motion aim{}, fov{}, roll{}, nearClip{}, farClip{};
        Motion color{}, full{}, reach{};
        bool steady = false;
        Keys<MessageWriter> notes{};
        std::string watched{};   ///< what the camera looks at, instead of `aim`
        std::string animation{}; ///< the resource of the animation that an actor plays
    };

    void ReadLine(SourceLine& line, s32 indent) override;
    bool ReadDetail(SourceLine& line, s32 indent);
    void ReadExisting(SourceLine& line, SceneNode& node);
    void ReadCamera(SourceLine& line, SceneNode& node);
    void ReadKey(SourceLine& line, SceneNode& node);
    static bool ReadLens(SourceLine& line, Role& role, f32 time);
    static bool ReadLamp(SourceLine& line, Role& role, f32 time);
    void ReadMessages(SourceLine& line, bool onNode, Keys<MessageWriter>& track);
    std::optional<MessageWriter> ReadDirection(SourceLine& line);

    Timing GetTiming(const Role& role) const { return {.duration = record.duration, .steady = role.steady}; }
    std::string GetResource(const SceneNode& node);
    void WriteNode(SceneNode& node);
    void WriteCamera(SceneNode& node, const Role& role, s16 index);
    void WriteLamp(const SceneNode& node, const Role& role, s16 index);

    std::map<const SceneNode*, Role> roles;
    RtcWriter record;
    CutsceneScript script{*this, record};
};
