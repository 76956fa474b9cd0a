#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "HFog_Z.h"
#include "Light_Z.h"
#include "Omni_Z.h"

namespace {
/// How far the sun is from each object: near enough for the precision of floats, far enough for nearly parallel rays.
constexpr f32 SunDistance = 1000;
/// The ambient light of an object that has no light source. Usually also that of an object whose light is painted into
/// a texture.
constexpr Vec3f PaintedAmbient = {128 / 255.0f, 128 / 255.0f, 128 / 255.0f};
/// How much brighter a spot light is than its colour, and the fraction of this brightness that is left at its end
/// distance.
constexpr f32 SpotGain = 1.3f, SpotRest = 0.2f;
/// A lower limit for the horizontal part of the view direction, which is 0 when the camera looks straight down.
constexpr f32 MinLevelView = 0.001f;

GXVec ToGXVec(const Vec3f& v) { return {v.x, v.y, v.z}; }
GXColor LightColor(const Vec3f& color) { return ToGXColor({color.x, color.y, color.z, 1}); }
} // namespace

// ---- Lights

bool GCRenderer_Z::SetLights(const DrawInfo_Z& info, const Color& color) {
    SetOmnis(info);
    return SetLight(info, color);
}

bool GCRenderer_Z::SetLight(const DrawInfo_Z& info, const Color& color) {
    lighting.object = {color.r, color.g, color.b, info.alpha};
    SetRadiosity(info.node);

    Vec3f ambient = PaintedAmbient, diffuse = VEC3F_NULL, towardsLight = VEC3F_UP;
    if (info.light) {
        const LightValues_Z& light = info.light->Values;
        towardsLight = light.Direction;
        const bool vision = IsEffectFlag(EffectFlag::SpecialVision | EffectFlag::SpecialVision2) &&
                            !(info.flags & DrawFlag::NoLighting);
        if (vision || !lighting.radiosity || light.Flags & ObjectFlag::LightsPainted)
            ambient = light.Ambient, diffuse = light.Color;
        if (vision) GetSpecialVisionColor(ambient, diffuse, info.node);
    }
    const Vec3f place = info.node ? info.node->GetWorldTranslation() : VEC3F_NULL;
    lighting.ambient = LightColor(ambient);
    lighting.directional = {.color = LightColor(diffuse),
                            .position = transformPoint(worldToCam, ToGXVec(place + towardsLight * SunDistance))};
    setChannelAmbient(GXChannelID::Lit, lighting.ambient);
    loadLight(lighting.directional, 0);

    SetFog(info);
    return info.alpha < 1;
}

void GCRenderer_Z::SetRadiosity(const Node_Z* node) {
    lighting.radiosity = activeTextures[1] = node ? node->GetRadiosity().Get() : nullptr;
    SetTexture(lighting.radiosity, GXTexWrapMode::Clamp, GXTexWrapMode::Clamp, GXTexMapID::Map1);
}

void GCRenderer_Z::SetOmnis(const DrawInfo_Z& info) {
    lighting.omniCount = Min(info.chosenOmnis.GetSize(), Lighting_Z::MaxOmnis);
    for (s32 i = 0; i < lighting.omniCount; ++i) {
        const OmniFrust_Z& source = *info.chosenOmnis[i]->source;
        const Omni_Z& omni = *source.omni;
        const f32 scale = source.node->GetWorldScale();
        const f32 inner = scale * omni.GetStart(), outer = scale * omni.GetEnd();
        const Vec3f& color = omni.GetEffectiveColor();

        GXLightObj& light = lighting.omnis[i];
        light = {.position = transformPoint(worldToCam, ToGXVec(source.position))};
        if (omni.HasFlag(ObjectFlag::Spot)) {
            const GXVec axis = rotateDirection(worldToCam, ToGXVec(source.direction));
            Vec3f direction = {axis.x, axis.y, axis.z};
            direction.Normalize();
            light.color = LightColor(color * SpotGain);
            light.direction = ToGXVec(direction);
            setSpotShape(light, omni.GetConeAngle() * 180 / Pi);
            setDistanceShape(light, outer, SpotRest);
        } else {
            // The brightness at a distance d is inner (1 + inner) / (d (1 + d)), which gives the full light at the
            // inner distance.
            light.color = LightColor(color);
            light.angle[0] = outer * inner * inner * (1 + inner);
            light.distance[0] = 0;
            light.distance[1] = light.distance[2] = inner * outer;
        }
        loadLight(light, u32(i) + 1);
    }
}

void GCRenderer_Z::RestoreLighting(const Lighting_Z& kept) {
    lighting = kept;
    setChannelAmbient(GXChannelID::Lit, lighting.ambient);
    loadLight(lighting.directional, 0);
    for (s32 i = 0; i < lighting.omniCount; ++i) loadLight(lighting.omnis[i], u32(i) + 1);
    activeTextures[1] = lighting.radiosity;
    SetTexture(lighting.radiosity, GXTexWrapMode::Clamp, GXTexWrapMode::Clamp, GXTexMapID::Map1);
}

// ---- Fog

void GCRenderer_Z::SetFog(const DrawInfo_Z& info) {
    if (!info.fog || !info.fog->Values.Active || info.flags & DrawFlag::NoFog) {
        DisableFog();
        return;
    }
    if (!fog.source && info.fogSource && info.camera) {
        // The fog comes from a box in the level (HFog_Z), and hides everything that is farther away than the origin of
        // this box. `distance` is measured on the ground. Divided by `level`, the horizontal part of the view
        // direction, it becomes the distance along the view.
        const HFogValues_Z& source = info.fogSource->Values;
        const f32 distance = (source.Matrix.GetTranslation() - Vec3f(info.cameraPosition)).HGetNorm();
        const f32 level = Max(Vec3f(info.cameraDirection).HGetNorm(), MinLevelView);
        fog.source = info.fogSource;
        fog.start = Max(info.camera->GetNearClip(), DefaultNear);
        fog.end = fog.start + distance / level;
        fog.color = LightColor(source.Color);
    }
    EnableFog();
}

void GCRenderer_Z::RestoreFog(const Fog_Z& kept) {
    if (kept.source != fog.source) {
        DisableFog();
        fog = kept;
        fog.on = false;
    }
    if (kept.on)
        EnableFog();
    else
        DisableFog();
}

void GCRenderer_Z::EnableFog() {
    if (fog.on || !fog.source) return;
    fog.on = true;
    setFog(fog.start, fog.end, fog.color);
}

void GCRenderer_Z::DisableFog() {
    if (!fog.on) return;
    fog.on = false;
    setFogOff();
}

void GCRenderer_Z::NoFog() {
    fog = {};
    setFogOff();
    NoOmnis();
}
