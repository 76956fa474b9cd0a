/// A model or a box. It casts a soft shadow, in the shape of its outline, on the ground below it. A box that stands on
/// the ground usually casts none, because its sides darken the ground instead.
#pragma once

#include "Shades.h"

class Body {
public:
    /// `newPlaces`: its corners in the world. `newIsFilmed`: a cutscene may lift it, and show the ground below it.
    Body(const SceneNode& newNode, std::vector<Vec3f> newPlaces, bool newIsBox, bool newIsFilmed);
    void Shade(const std::vector<const Side*>& grounds, Shades& shades);

private:
    bool Stands() const { return gap < Side::Touching; }
    bool IsNear(const Side& ground, f32 reach) const;
    const Side* FindGround(const std::vector<const Side*>& grounds) const;
    void Darken(const Side& ground, Shades& shades) const;

    const SceneNode& node;
    std::vector<Vec3f> places;
    bool isBox, isFilmed;
    Vec3f min, max, foot;
    f32 gap = 0; ///< between it and the ground
};
