/// How three numbers change during an animation: values at certain times, with waves added to them. Turns this into the
/// keys that the program plays.
#pragma once

#include "SourceText.h"
#include "TrackWriter.h"
#include <map>

/// The timing that all motions of an animation share.
struct Timing {
    f32 duration = 1; ///< seconds
    bool loops = false;
    bool steady = false; ///< even speed from key to key, instead of easing

    /// Reads a time within the animation.
    f32 ReadTime(SourceLine& line) const { return line.Number("the time", 0, duration); }
};

class Motion {
public:
    struct Beat {
        f32 times; ///< waves in the whole animation
        f32 late;  ///< delay, as a fraction of one wave
    };

    /// Reads what may follow the size of a wave: "times N", "late PART".
    static Beat ReadBeat(SourceLine& line);
    /// Reads the angles around X, Y and Z, in degrees; they may be several turns.
    static Vec3f ReadAngles(SourceLine& line);
    static Quat ToRotation(const Vec3f& degrees);
    /// Keys with only the first of the three numbers.
    static CurveKeys<f32> FirstOf(const CurveKeys<Vec3f>& keys);

    void Set(f32 time, const Vec3f& value) { keys[time] = value; }
    /// Sets a value unless that time has one already.
    void Suggest(f32 time, const Vec3f& value) { keys.emplace(time, value); }
    /// Adds a wave that goes back and forth by `size`.
    void AddWave(const Vec3f& size, const Beat& beat) { waves.push_back({size, beat}); }
    bool IsEmpty() const { return keys.empty() && waves.empty(); }

    // These turn the motion into keys: a smooth curve, or straight lines. Without a key at 0, a motion begins at
    // `start`. In a loop without a key at the end, it returns to its beginning. `offset` is added to all values.
    CurveKeys<Vec3f> ToCurve(const Timing& timing, const Vec3f& start, const Vec3f& offset = VEC3F_NULL) const;
    Keys<Vec3f> ToLines(const Timing& timing, const Vec3f& start) const;
    /// Treats the values as angles, in degrees, by which a bone or a node turns around the axes of its parent. `rest`
    /// is its rotation at rest.
    Keys<Quat> ToRotations(const Timing& timing, const Quat& rest) const;
    /// The keys of a motion in steps: each value holds until the next key.
    CurveKeys<Vec3f> ToSteps(const Vec3f& start) const;

private:
    struct Wave {
        Vec3f size;
        Beat beat;
    };
    CurveKeys<Vec3f> JoinKeys(const Timing& timing, const Vec3f& start) const;
    /// Approximates the motion by straight lines. On each line, the value changes by at most `longest`, and is within
    /// `tolerance` of the motion. Very short lines may break these limits, because they aren't divided further.
    Keys<Vec3f> Sample(const Timing& timing, const Vec3f& start, f32 tolerance, f32 longest) const;

    std::map<f32, Vec3f> keys;
    std::vector<Wave> waves;
};

/// Whether the curve can be stored in 16 bits.
bool IsPackable(const CurveKeys<Vec3f>& keys);
