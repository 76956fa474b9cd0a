/// Writes a cutscene. The `node` of a track or an actor is an index into `nodes`.
#pragma once

#include "TrackWriter.h"

struct RtcWriter {
    struct Node {
        std::string name{};     ///< the node's name
        std::string resource{}; ///< a node of the level if `existing` is set, otherwise one of the cutscene's own
        bool existing = false;
        s32 parent = -1;
        std::string parentName{}; ///< the level's node to which it is attached, if it has no `parent`
    };
    struct NodeTrack {
        std::string name{};
        s16 node = -1;
        CurveKeys<Vec3f> translation{}, scale{}; ///< their times are rounded to sixtieths
        Keys<Quat> rotation{};
        Keys<MessageWriter> messages{};
    };
    struct CameraTrack {
        std::string name{};
        s16 node = -1;
        CurveKeys<f32> roll{}, fov{}, farClip{}, nearClip{};
    };
    struct OmniTrack {
        std::string name{};
        s16 node = -1;
        CurveKeys<Vec3f> color{};
        CurveKeys<f32> start{}, end{};
    };
    struct Actor {
        std::string name{};
        s32 node = -1;
        std::string object{}, animation{};
    };

    f32 duration = 1;
    std::vector<Node> nodes{};
    std::vector<NodeTrack> nodeTracks{};
    std::vector<CameraTrack> cameraTracks{};
    std::vector<OmniTrack> omniTracks{};
    std::vector<Actor> actors{};
    std::vector<std::string> animations{}, sounds{};
    Keys<MessageWriter> messages{};

    operator ByteWriter() const;
};

struct CameraWriter {
    f32 fov = 1, roll = 0; ///< radians
    std::string target{};  ///< the resource of a node, which may be in another archive

    operator ByteWriter() const { return ByteWriter().F32(fov).F32(roll).Name(target); }
};
