/*
 * Serializes a cutscene as one run of counted lists: tracks for nodes, cameras and omnis, then the
 * nodes that they index, the actors and the linked resources. Nothing marks where a list begins,
 * so the order of the loops and of the fields in them is the format.
 */
#include "RtcWriter.h"

static ByteWriter FrameTrack(const CurveKeys<Vec3f>& keys) {
    ByteWriter out;
    out.U16(CurveFlags).U32(u32(keys.size()));
    // Times are whole sixtieths: 0.5 becomes 30. They have 16 bits, so a key can be at most about
    // 546 seconds in.
    for (const auto& key : keys) out.S16(s16(std::lround(key.time * 60))).U16(0).V3(key.value).V3(key.in).V3(key.out);
    return out;
}

static ByteWriter FloatTrack(const CurveKeys<f32>& keys) {
    ByteWriter out;
    out.U16(CurveFlags).U32(u32(keys.size()));
    for (const auto& key : keys) out.F32(key.time).F32(key.value).F32(key.in).F32(key.out);
    return out;
}

RtcWriter::operator ByteWriter() const {
    ByteWriter out;
    out.F32(duration).U32(u32(nodeTracks.size()));
    for (const NodeTrack& track : nodeTracks) {
        out.Name(track.name).S16(track.node).Append(RotationTrack(track.rotation)).Append(FrameTrack(track.scale));
        out.Append(FrameTrack(track.translation)).Append(MessageTrack(track.messages));
    }
    out.U32(u32(cameraTracks.size()));
    for (const CameraTrack& track : cameraTracks) {
        out.Name(track.name).S16(track.node).Append(PackedCurveTrack(track.roll)).Append(PackedCurveTrack(track.fov));
        out.Append(FloatTrack(track.farClip)).Append(PackedCurveTrack(track.nearClip));
    }
    out.U32(u32(omniTracks.size()));
    for (const OmniTrack& track : omniTracks) {
        out.Name(track.name).S16(track.node).Append(PackedCurveTrack(track.color));
        out.Append(PackedCurveTrack(track.start)).Append(PackedCurveTrack(track.end));
    }
    out.U32(u32(nodes.size()));
    for (const Node& node : nodes) {
        out.Name(node.parentName).Name(node.name).Name(node.resource).S32(node.parent).U8(node.existing);
        // Only a node of the cutscene's own is linked. For an existing one, the link stays empty
        // and the resource is given by name alone.
        out.Link(node.existing ? "" : node.resource).Zeros(4);
    }
    out.U32(u32(actors.size()));
    for (const Actor& actor : actors) out.S32(actor.node).Name(actor.name).Link(actor.object).Link(actor.animation);
    return out.Links(animations).Links(sounds).Append(MessageTrack(messages));
}
