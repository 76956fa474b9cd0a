/// The smell trail. While the hero sniffs, the screen dims, and a ribbon leads along the level's network of paths to
/// his next goal. The route is searched once for each sniff. A level without such a network shows no ribbon.
#pragma once

#include "LevelService_G.h"
#include "Spline_Z.h"
#include <optional>

class Player_G;
class World_Z;

class Smell_G : public LevelService_G {
public:
    void Init() override;
    void Reset() override;
    void Minimize() override { Reset(); }

    void Begin();
    /// Lets the trail fade out. This also happens when the hero leaves the state of sniffing.
    void End() { active = false; }
    void DisableNow();

    void Update(f32 dt) override;
    void Draw(const DrawInfo_Z& info) override;

    /// How strong the trail is, from 0 to 1.
    f32 GetStrength() const;
    /// The path of the trail in world space; its length is 0 when there is none.
    const Spline_Z& GetPath() const { return path; }
    /// Where a sniff would lead now. No value when it would lead nowhere.
    static std::optional<Vec3f> FindObjective();

private:
    void LeadTo(const Vec3f& objective, Player_G& player);
    void ComputePathToPoint(const World_Z& world, const Vec3f& from, const Vec3f& to);
    /// The point that is one unit farther along the path than the point nearest to `position`.
    Vec3f GetTargetPathPoint(const Vec3f& position) const;

    Spline_Z path;
    f32 time = 0;      ///< seconds since the trail became visible
    f32 intensity = 0; ///< seconds for which the trail has been fading in; counts down while it fades out
    bool active = false, pathComputed = false;
};

/// The only instance, which exists for the whole run.
Smell_G& Smell();
