/*
 * Merges the keys of all bones, materials, parts and morphs into one shared track per property;
 * each item's record refers to its keys by a start and a count. The records go to a buffer of
 * their own first, because building them fills the tracks, which precede them in the output.
 */
#include "AnimationWriter.h"
#include "Keyframer_Z.h"

/// Adds an item's keys to the track that all items share, and writes their range into the item's record.
template <class Key>
static void AddRange(ByteWriter& item, std::vector<Key>& track, const std::vector<Key>& keys) {
    // The start is the track's size before the insertion, so this must come first: with 5 keys in
    // the track, an item with 3 writes 5 and 3. Without keys, it writes a count of 0.
    item.S16(s16(track.size())).S16(s16(keys.size()));
    track.insert(track.end(), keys.begin(), keys.end());
}

static CurveKeys<f32> AddChannels(ByteWriter& items, const std::vector<AnimationWriter::Channel>& channels) {
    CurveKeys<f32> track;
    items.U32(u32(channels.size()));
    for (const AnimationWriter::Channel& channel : channels)
        AddRange(items.Name(channel.name).Zeros(4), track, channel.keys);
    return track;
}

AnimationWriter::operator ByteWriter() const {
    ByteWriter items;
    // Serves only as a set of shared tracks; its name and defaults are never written.
    Bone allBones;
    items.U32(u32(bones.size()));
    for (const Bone& bone : bones) {
        items.Name(bone.name).S16(0).U16(bone.defaults);
        AddRange(items, allBones.translation, bone.translation);
        AddRange(items, allBones.rotation, bone.rotation);
        AddRange(items, allBones.angles, bone.angles);
        AddRange(items, allBones.scale, bone.scale);
        AddRange(items, allBones.messages, bone.messages);
    }
    Material allMaterials;
    items.U32(u32(materials.size()));
    for (const Material& material : materials) {
        items.Name(material.name).Zeros(4);
        // The record's order of ranges differs from the order of the tracks in the output.
        AddRange(items, allMaterials.u, material.u);
        AddRange(items, allMaterials.emissive, material.emissive);
        AddRange(items, allMaterials.diffuse, material.diffuse);
        AddRange(items, allMaterials.rotation, material.rotation);
        AddRange(items, allMaterials.v, material.v);
    }
    // Both calls append to `items`, so parts precede morphs.
    const CurveKeys<f32> visibility = AddChannels(items, parts), weights = AddChannels(items, morphs);

    ByteWriter out;
    out.F32(duration).F32(blendFactor).U16(flags).U16(0);
    for (const ByteWriter& track :
         {RotationTrack(allBones.rotation), AngleTrack(allBones.angles), PackedCurveTrack(allBones.scale),
          PackedCurveTrack(allBones.translation), MessageTrack(allBones.messages), PackedCurveTrack(allMaterials.u),
          PackedCurveTrack(allMaterials.v), PackedCurveTrack(allMaterials.diffuse),
          PackedCurveTrack(allMaterials.emissive), PackedCurveTrack(allMaterials.rotation),
          PackedCurveTrack(visibility, KeyTrackFlag::Step), PackedCurveTrack(weights)})
        out.Append(track);
    return out.Append(items);
}
