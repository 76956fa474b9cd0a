#include "ZoneCapture_Z.h"
#include "CameraZone_Z.h"
#include "Log_Z.h"
#include "World_Z.h"

namespace {
/// The colours for the frame rate, from fast to slow.
constexpr Color Colors[] = {Color::FromBytes(0, 229, 27, 255),  Color::FromBytes(0, 178, 77, 255),
                            Color::FromBytes(4, 131, 132, 255), Color::FromBytes(16, 92, 195, 255),
                            Color::FromBytes(0, 16, 191, 255),  Color::FromBytes(255, 208, 0, 255),
                            Color::FromBytes(255, 162, 0, 255), Color::FromBytes(255, 115, 0, 255),
                            Color::FromBytes(255, 68, 0, 255),  Color::FromBytes(225, 6, 0, 255)};
constexpr s32 NbColors = std::size(Colors);
constexpr Color Unpainted = {1, 1, 1, 1};

constexpr s32 MeasuredFrames = 3;
constexpr s32 MaxPixels = 1024; ///< the greatest width and height of the map
/// The grid of points starts this many units outside one corner of the map, and ends about three times as far inside
/// the opposite corner.
constexpr f32 Margin = 2;

/// Draws the colours as a column of overlapping squares, in the upper left corner.
void DrawLegend(Bitmap_Z& map, s32 size) {
    // In pixels, for a map that is `Whole` pixels wide; the real map scales them. `Inset`: from the map's corner to the
    // first square. `Side`: the length of a square's side. `Pitch`: from one square to the next.
    constexpr f32 Whole = 208, Inset = 8, Side = 16, Pitch = 10;
    const f32 scale = f32(size) / Whole;
    for (s32 i = 0; i < NbColors; ++i) {
        const Vec2f corner(Inset, Inset + Pitch * f32(i));
        map.DrawRec(corner * scale, (corner + Vec2f(Side, Side)) * scale, Colors[i]);
    }
}
} // namespace

void ZoneCapture_Z::SetParam(s32 param, f32 value) {
    if (running) return;
    if (param == Step && value > 1e-6f) step = value;
    if (param == ReferenceRate && value != 0) referenceRate = value;
}

void ZoneCapture_Z::Start(s32 newKind) {
    if (!running) running = true, kind = newKind;
}

bool ZoneCapture_Z::Update(const World_Z& world, Node_Z* camera, f32 dt) {
    if (!camera || !camera->GetObject()) return false;
    if (!map) return Begin(world);
    if (frames == 0) {
        frames = 1, measured = 0;
        return FilmNextPoint(world, *camera);
    }
    if (frames > 1) measured += dt; // the first frame also includes the search for the point
    if (frames++ <= (kind == FrameRate ? MeasuredFrames : 0)) return true;
    Paint();
    frames = 0;
    return true;
}

bool ZoneCapture_Z::Begin(const World_Z& world) {
    CameraZone_Z* zones = world.GetCameraZoneSphere(area).Get();
    if (!zones) return false;
    area = {{std::floor(area.Centre.x), std::floor(area.Centre.y), std::floor(area.Centre.z)}, std::floor(area.Radius)};
    cursor = VEC2F_NULL;
    frames = 0;

    const s32 size = TruncToS32(2 * std::ceil(area.Radius / step));
    if (size > 0 && size <= MaxPixels) map.reset(new Bitmap_Z(size, size, BitmapFormat::RGBA8));
    if (!map || !map->GetDatas()) {
        LogLine("camera zones: no map of %d by %d pixels can be made", size, size);
        map.reset();
        return false;
    }
    map->Clear(Unpainted);
    zones->DrawBitmap(map.get(), area, {1 / step, 1 / step});
    DrawLegend(*map, size);
    return true;
}

bool ZoneCapture_Z::FilmNextPoint(const World_Z& world, Node_Z& camera) {
    const f32 length = 2 * (area.Radius - Margin);
    for (;;) {
        cursor = cursor.x > length ? Vec2f(0, cursor.y + step) : Vec2f(cursor.x + step, cursor.y);
        if (cursor.y >= length) return false;
        point = area.Centre + Vec3f(cursor.x - area.Radius - Margin, area.Radius, cursor.y - area.Radius - Margin);
        if (Film(world, camera)) return true;
    }
}

/// Moves the point down to the ground, and the camera to its place. False where there is no ground or no camera zone.
bool ZoneCapture_Z::Film(const World_Z& world, Node_Z& camera) {
    constexpr f32 WiderBy = 0.0872664675f; // 5 degrees, added to the zone's field of view
    CameraZoneData_Z zone;
    ColLineResult_Z ground;
    CameraZoneInterpolData_Z view;
    if (!world.GetCameraZone(point, zone, -1)) return false;
    if (!world.GetCollisionLines(Segment_Z(point, point + VEC3F_DOWN * (10 * area.Radius)), ground,
                                 {PrimitiveFlag::Solid, 0}))
        return false;
    point.y = ground.Point.y;
    if (!zone.object.Get()->GetCameraZoneInterpol(point, point, zone, view)) return false;

    auto& lens = static_cast<Camera_Z&>(*camera.GetObject());
    lens.SetTarget(point);
    lens.SetFov(view.fov + WiderBy);
    camera.SetTranslation(view.position);
    camera.Changed();
    return true;
}

void ZoneCapture_Z::Paint() {
    const s32 x = TruncToS32(std::floor((point.x - (area.Centre.x - area.Radius)) / step));
    const s32 y = TruncToS32(std::floor((point.z - (area.Centre.z - area.Radius)) / step));
    Color present = Unpainted;
    if (!map->GetPoint(x, y, present) || Vec3f(present) != Vec3f(Unpainted)) return;
    const f32 rate = MeasuredFrames / measured;
    const s32 color = kind == FrameRate ? TruncToS32(NbColors - NbColors * rate / (2 * referenceRate)) : 0;
    map->SetPoint(x, y, Colors[Clamp(color, 0, NbColors - 1)]);
}

void ZoneCapture_Z::End(const char* gameName) {
    if (map && gameName) {
        String_Z<280> name;
        name.Sprintf("%s_%s.TGA", kind == FrameRate ? "CAMFRAME" : kind == Textures ? "CAMTEXT" : "CAMPATCH", gameName);
        map->Save(name);
    }
    map.reset();
    running = false;
}
