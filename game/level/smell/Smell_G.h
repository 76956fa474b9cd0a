/// The smell trail. While the hero sniffs, the screen dims, and a ribbon leads along the level's ways to what he should
/// seek next. The route is searched once for each sniff. A level without ways shows no ribbon.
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
    /// Lets the trail fade out. Leaving the state of sniffing does the same.
    void End() { active = false; }
    void DisableNow();

    void Update(f32 dt) override;
    void Draw(const DrawInfo_Z& info) override;

    /// From 0 to 1.
    f32 GetStrength() const;
    /// In world space; its length is 0 when there is none.
    const Spline_Z& GetPath() const { return path; }
    /// Where a sniff would lead now. No value when it would lead nowhere.
    static std::optional<Vec3f> FindObjective();

private:
    void LeadTo(const Vec3f& objective, Player_G& player);
    void ComputePathToPoint(const World_Z& world, const Vec3f& from, const Vec3f& to);
    /// The point of the path that is one unit ahead of the one nearest to `position`.
    Vec3f GetTargetPathPoint(const Vec3f& position) const;

    Spline_Z path;
    f32 time = 0;      ///< since it became visible
    f32 intensity = 0; ///< seconds for which the trail has built up
    bool active = false, pathComputed = false;
};

/// There is one for the whole run.
Smell_G& Smell();
