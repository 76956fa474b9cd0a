/// A face that may stand on another, and then darkens it along the line where they meet: a box and its floor, a wall
/// and the ceiling.
#pragma once

#include "Shades.h"

class Meeting {
public:
    Meeting(const Side& newOnto, const Side& newBy) : onto(newOnto), by(newBy), away(GetAway(newBy)) {}
    /// `sides`: all that there are, among which it may go on.
    void Shade(const std::vector<Side>& sides, Shades& shades);

private:
    /// Of the line where they meet.
    struct End {
        Vec3f foot{};  ///< in the world
        Vec2f place{}; ///< on the darkened face, like the next
        Vec2f way{};   ///< along which the shade ends there
        f32 reach = 0, strength = 0;
        bool goesOn = false; ///< with the next panel

        Spot At(const Vec2f& towards, f32 along) const { return {place + towards * (along * reach), along, strength}; }
    };

    /// Which way a face that stands there looks.
    Vec2f GetAway(const Side& standing) const;
    /// False when they don't meet, or lie nearly in one plane.
    bool FindFoot();
    /// The higher it rises, the farther it darkens. False when there is no room.
    bool FindReach();
    void JoinNext(End& end, const std::vector<Side>& sides) const;
    void LayAlong(Shades& shades) const;
    void LayAround(const End& end, const End& other, Shades& shades) const;
    void Lay(const Piece& piece, Shades& shades) const;

    const Side &onto, &by;
    const Vec2f away; ///< from the line, on the darkened face
    End ends[2];
};
