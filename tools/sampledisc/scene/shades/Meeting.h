/// Two faces that may touch, such as a wall and the floor. Where they do, the face `by` casts a soft shadow on the face
/// `onto`.
#pragma once

#include "Shades.h"

class Meeting {
public:
    Meeting(const Side& newOnto, const Side& newBy) : onto(newOnto), by(newBy), away(GetAway(newBy)) {}
    /// Adds the shade if the faces meet. `sides`: all faces, because the next panel of a wall or floor may continue the
    /// shade.
    void Shade(const std::vector<Side>& sides, Shades& shades);

private:
    /// An end of the line where they meet.
    struct End {
        Vec3f foot{};  ///< in the world
        Vec2f place{}; ///< on the darkened face, as is `way`
        Vec2f way{};   ///< the direction of the shade's edge at this end
        f32 reach = 0, strength = 0;
        bool goesOn = false; ///< whether the next panel continues the shade

        Spot At(const Vec2f& towards, f32 along) const { return {place + towards * (along * reach), along, strength}; }
    };

    /// The direction that `standing` faces, projected onto the darkened face.
    Vec2f GetAway(const Side& standing) const;
    /// Finds the line where the faces meet. False when they don't, or when they face in similar or opposite directions.
    bool FindFoot();
    /// Finds how far and how strongly `by` darkens `onto`: the higher it rises, the farther. False when there is no
    /// room for a shade.
    bool FindReach();
    void JoinNext(End& end, const std::vector<Side>& sides) const;
    void LayAlong(Shades& shades) const;
    void LayAround(const End& end, const End& other, Shades& shades) const;
    void Lay(const Piece& piece, Shades& shades) const;

    const Side &onto, &by;
    const Vec2f away; ///< the direction across the darkened face, away from the line where they meet
    End ends[2];
};
