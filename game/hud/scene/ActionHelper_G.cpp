/*
 * Keeps a list of markers and draws sparkles, and at times a button sign, at their places. Markers
 * come from named nodes in the level or through AddActionHelper, and go when their node does. Draw
 * decides for each viewport which markers are seen, starts them and notes when the camera is near;
 * Update then advances the times and sparkles of the started ones. The two share this state, so
 * the button's delay only runs if both are called regularly.
 */
#include "ActionHelper_G.h"
#include "BoneNode_Z.h"
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "EditorText_G.h"
#include "Fonts_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelWalk_G.h"
#include "MissionDef_G.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "Trigo_Z.h"

ActionHelper_G& ActionHelper() { return ScriptMgr().GetActionHelper(); }

namespace {

// How near the camera must be for the sparkles and for the button, in units.
constexpr f32 SparkleReach = 3, ButtonReach = 1.25f;
/// Seconds until the button appears, so that the player can first find out by himself.
constexpr f32 ButtonDelay = 3.5f;

constexpr HudTexture SparklePictures[] = {HudTexture::Spark1, HudTexture::Spark2, HudTexture::Spark3};

constexpr f32 PictureUnit = 0.1f; ///< the unit for the lengths of sparkles and of the button's sign
constexpr f32 SparkleScatter = 0.4f, LargestSparkle = 0.5f;
// How long a sparkle waits and flashes, in seconds: the least wait before a flash, the least duration of a flash, and
// the most that is added to this duration at random.
constexpr f32 ShortestWait = 0.5f, ShortestFlash = 0.4f, FlashSpread = 0.3f;

constexpr Words_G HelperWords({{"WITHACTION"}});

// If Random() runs from 0 to 1, each coordinate lies between -0.4 and 0.4 picture units, which is
// at most 0.04 units in the world.
Vec2f AnyOffset() { return {SparkleScatter * (2 * Random() - 1), SparkleScatter * (2 * Random() - 1)}; }

/// The axes of a picture that faces the camera and stands upright in the world. They are in camera space, and a
/// PictureUnit long.
struct Billboard {
    // Only the rotation is applied, because this is a direction. Dropping z then keeps the picture
    // parallel to the screen, and normalizing restores the length that this took away.
    explicit Billboard(const DrawInfo_Z& info) : up(info.worldToCamera.MulWithoutTrans(VEC3F_UP)) {
        up.z = 0;
        up.CNormalize();
        up *= PictureUnit;
        // This is `up` turned by a quarter in the screen's plane: (0, 0.1) gives (0.1, 0).
        right = {up.y, -up.x, 0};
    }
    Vec3f At(f32 x, f32 y) const { return right * x + up * y; }

    Vec3f up, right = VEC3F_NULL;
};

/// The marker's position in camera space; no value when the marker can't be seen.
std::optional<Vec3f> PlaceInView(const ActionHelperInfos& marker, const DrawInfo_Z& info) {
    const Node_Z* node = marker.node.Get();
    if (marker.hidden || !node || node->HasFlag(NodeFlag::Hidden) || !node->GetWorld()) return {};
    if (marker.mission && (!marker.mission->IsOpened() || marker.mission->IsWon())) return {};
    const Vec3f place = info.worldToCamera * marker.GetPos();
    u32 clipped = 0;
    // Squared lengths are compared, so a reach of 3 means a limit of 9. The sphere has the size of
    // a picture, so a marker just past the edge of the view still counts.
    if (place.GetNorm2() > SparkleReach * SparkleReach ||
        !SphereVsFrustrum(info.camera->GetFrustrum(), {place, PictureUnit}, clipped))
        return {};
    return place;
}

void DrawSparkle(const SubParticlesActionHelper& sparkle, const Vec3f& place, const Billboard& axes) {
    const GlobalInGameDatas_G* hud = Hud();
    Material_Z* picture = hud ? hud->GetTexture(SparklePictures[sparkle.picture]).Get() : nullptr;
    if (!picture || sparkle.fraction == 0) return;

    // The size shrinks with the time left and so does the opacity below. With half the flash left
    // and a base size of 0.4, each corner is 0.2 picture units, or 0.02 units, from the centre.
    const f32 size = sparkle.fraction * sparkle.baseSize;
    const f32 sine = size * O_Sin(sparkle.angle), cosine = size * O_Cos(sparkle.angle);
    const Vec3f centre = place + axes.At(sparkle.offset.x, sparkle.offset.y);
    // Two perpendicular arms of equal length. They point at the corners of the square, not at the
    // middles of its sides, so at angle 0 it stands on one corner.
    const Vec3f across = axes.At(cosine, sine), upwards = axes.At(-sine, cosine);
    const Color blue = {0.2f, 0.2f, 0.5f, sparkle.fraction};
    const Vertex3D quad[] = {{centre - across, 1, blue, {0, 0}},
                             {centre + upwards, 1, blue, {0, 1}},
                             {centre - upwards, 1, blue, {1, 0}},
                             {centre + across, 1, blue, {1, 1}}};
    gData.MainRdr->SetActiveMaterial(picture);
    gData.MainRdr->DrawStrip(quad, 2);
}

void DrawButton(f32 time, const Vec3f& place, const Billboard& axes) {
    constexpr char ActionButton[] = "\3";
    constexpr f32 LeastSize = 0.3f, Throb = 0.05f, ThrobRate = 4, Opacity = 0.6f;
    constexpr f32 FullSizeFrom = 0.7f; // at smaller distances, the sign doesn't get any larger on the screen
    const Fonts_Z* font = BaseInGameDatas_G::GetFont();
    CharDesc_Z glyph;
    Material_Z* page = font && font->GetCharDesc(ActionButton, glyph) ? font->GetPage(glyph.page) : nullptr;
    const Bitmap_Z* texels = page ? page->GetBitmap(0).Get() : nullptr;
    // The bitmap's width and height are divisors below, so they must be above zero.
    if (!texels || texels->GetWidth() <= 0 || texels->GetHeight() <= 0) return;

    // The cosine moves the first factor between 0.3 and 0.4. Nearer than 0.7 the second one
    // shrinks the sign in step with the distance: at 0.35 it is half as large, and so looks the
    // same size on the screen.
    const f32 size = (LeastSize + Throb * (1 + O_Cos(ThrobRate * time))) * Min(place.z / FullSizeFrom, 1.0f);
    const auto corner = [&](f32 x, f32 y) {
        const Vec2f uv = {(x < 0 ? glyph.x0 : glyph.x1) / f32(texels->GetWidth()),
                          (y > 0 ? glyph.y0 : glyph.y1) / f32(texels->GetHeight())};
        return Vertex3D{place + axes.At(x, y) * size, 1, {COLOR_WHITE.r, COLOR_WHITE.g, COLOR_WHITE.b, Opacity}, uv};
    };
    const Vertex3D quad[] = {corner(-1, -1), corner(-1, 1), corner(1, -1), corner(1, 1)};
    gData.MainRdr->SetActiveMaterial(page);
    gData.MainRdr->DrawStrip(quad, 2);
}

} // namespace

// ---- One marker

void SubParticlesActionHelper::StartOnScreen() { *this = {.offset = AnyOffset()}; }

// Alternates between a flash, while `life` is above zero, and a wait. A fresh sparkle has both
// timers at -1, so it begins with a wait, and `fraction` stays 0 until the first flash.
void SubParticlesActionHelper::Update(f32 dt) {
    angle -= dt;
    if (life > 0) {
        life -= dt;
        // The sparkle moves just as its fraction reaches 0, when it isn't drawn, so the jump can't
        // be seen.
        if (life < 0) offset = AnyOffset();
        fraction = Max(life, 0.0f) / lifeTotal;
        return;
    }
    // A wait ends with `delay` below zero, and it stays so during the flash. That is the sign to
    // choose a new wait afterwards.
    if (delay < 0) delay = ShortestWait + Random();
    delay -= dt;
    if (delay >= 0) return;
    baseSize = LargestSparkle * (0.6f * Random() + 0.4f);
    // At least 0.4 seconds, so the division by `lifeTotal` above never meets zero.
    life = lifeTotal = FlashSpread * Random() + ShortestFlash;
    picture = Alea(0, s32(std::size(SparklePictures)) - 1);
}

Vec3f ActionHelperInfos::GetPos() const {
    const Node_Z& carrier = *node.Get();
    // The bone's position goes through the node's whole matrix, but the offset is only rotated.
    // Without a bone, the null vector stands for the node's own origin.
    return carrier.GetWorldMatrix() * (bone ? bone->GetWorldTranslation() : VEC3F_NULL) +
           carrier.GetWorldRotation() * offset;
}

void ActionHelperInfos::StartOnScreen() {
    started = true;
    timeSinceStart = activeTime = 0;
    for (SubParticlesActionHelper& sparkle : sparkles) sparkle.StartOnScreen();
}

void ActionHelperInfos::Update(f32 dt) {
    if (!started) return;
    // The time near the marker starts again from zero whenever `active` has been cleared.
    activeTime = active ? activeTime + dt : 0;
    timeSinceStart += dt;
    for (SubParticlesActionHelper& sparkle : sparkles) sparkle.Update(dt);
}

// ---- All markers

void ActionHelper_G::TellWords(WordList_G& words) { words.Add(HelperWords); }

void ActionHelper_G::SharedDataInit(const Game_ZHdl& game) {
    if (const Node_Z* root = RootOf(game)) ParseHierarchy(*root);
}

void ActionHelper_G::ParseHierarchy(const Node_Z& top) {
    WalkBelow(top, [this](Node_Z& node) {
        if (node.GetName() != Name_Z("ACTIONHELPER")) return;
        // AddActionHelper recognises a node that is already listed, so walking the same part twice
        // adds no second marker.
        AddActionHelper({.node = Node_ZHdl(node.GetHandle()), .withAction = Says(&node, HelperWords["WITHACTION"])});
    });
}

void ActionHelper_G::StreamRemoving(const Game_ZHdl&, Node_Z& part) {
    WalkBelow(part, [this](const Node_Z& node) { RemoveAllOn(&node); });
}

void ActionHelper_G::RemoveAllOn(const Node_Z* node) {
    // Runs backwards, so that a removal doesn't disturb the indices still to be visited.
    for (s32 i = markers.GetSize() - 1; i >= 0; --i)
        if (markers[i].node.Get() == node) markers.Remove(i);
}

void ActionHelper_G::AddActionHelper(const ActionHelperInfos& marker) {
    for (ActionHelperInfos& known : markers) {
        // Node and offset together identify a marker. A known one keeps its timers and sparkles.
        if (known.node != marker.node || known.offset != marker.offset) continue;
        known.withAction = marker.withAction;
        return;
    }
    markers.Add(marker);
}

ActionHelperInfos* ActionHelper_G::GetActionHelper(const Node_Z* node) {
    for (ActionHelperInfos& marker : markers)
        if (node && marker.node.Get() == node) return &marker;
    return nullptr;
}

void ActionHelper_G::HideAllHelpersOnNode(const Node_Z* node, const BoneNode_Z* bone, bool hide) {
    for (ActionHelperInfos& marker : markers)
        if (marker.node.Get() == node && (!bone || marker.bone == bone)) marker.hidden = hide;
}

void ActionHelper_G::Update(f32 dt) {
    // The handle of a node that no longer exists gives null, so this drops such markers before
    // they are used.
    RemoveAllOn(nullptr);
    for (ActionHelperInfos& marker : markers) marker.Update(dt);
}

void ActionHelper_G::Draw(const DrawInfo_Z& info) {
    const Player_G* player = MainPlayer();
    // Leaves before any marker's state is touched, so those in view keep running in Update and
    // carry on when drawing resumes.
    if ((player && !player->HasActionHelpers()) || RtcScriptAgent_G::IsPlayingRtc) return;

    const Billboard axes(info);
    const u32 viewport = 1u << info.viewportIndex;
    for (ActionHelperInfos& marker : markers) {
        const std::optional<Vec3f> seen = PlaceInView(marker, info);
        if (!seen) {
            // A marker stops only when no viewport shows it. With bits 3 for two viewports,
            // leaving the first gives 2 and it runs on; leaving the second gives 0, which clears
            // `started` and `active`. The next sight starts it afresh.
            marker.viewports &= ~viewport;
            marker.started &= marker.viewports != 0;
            marker.active &= marker.started;
            continue;
        }
        marker.viewports |= viewport;
        if (!marker.started) marker.StartOnScreen();
        // Moves the place along the line of sight, so it stays at the same point of the screen but
        // comes in front of the thing. At distance 2 with a pull of 0.1, it ends at 1.9.
        const Vec3f place = *seen - *seen * (InvSqrt(seen->GetNorm2()) * marker.pullDistance);
        for (const SubParticlesActionHelper& sparkle : marker.sparkles) DrawSparkle(sparkle, place, axes);

        if (!marker.withAction || seen->GetNorm2() >= ButtonReach * ButtonReach) continue;
        // Update counts the time from here. The flag stays set while any viewport shows the
        // marker, even if the camera draws back.
        marker.active = true;
        if (marker.activeTime > ButtonDelay) DrawButton(marker.timeSinceStart, place, axes);
    }
}
