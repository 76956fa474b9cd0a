// What a node's text says about a rope. Lines with other keywords are for other readers.
#include "Globals_Z.h"
#include "Keywords_G.h"
#include "ObjRopes_G.h"
#include "Spline_Z.h"
#include "SystemDatas_Z.h"

namespace {

// Both members are references, so the functions below write straight into the rope and the list
// that Read was given.
struct Reading {
    ObjRopes_G& rope;
    ObjRopes_G::Ratios& signs;
};

template <ROPE_TYPE Kind>
void SetKind(Reading& r, const EditorLine& line) {
    r.rope.kind = Kind;
}

// The field is a template argument, so each flag gets a function of its own that fits the table.
// `Value` is false for DONTUSEMARGIN, which clears useMargin instead of setting a flag.
template <bool ObjRopes_G::*Field, bool Value = true>
void Switch(Reading& r, const EditorLine& line) {
    r.rope.*Field = Value;
}

template <f32 ObjRopes_G::*Field>
void SetNumber(Reading& r, const EditorLine& line) {
    r.rope.*Field = line.Number(1);
}

template <s32 Step>
void SetSound(Reading& r, const EditorLine& line) {
    r.rope.sound = Step;
}

void SetTexture(Reading& r, const EditorLine& line) {
    r.rope.material = gData.SystemDatas->GetMaterialByName(line.Name(1));
    // The flag is set on the material itself, not on the rope, so other things drawn with that
    // material get it too. Without a valid material there is nothing to set.
    if (Material_Z* picture = r.rope.material.IsValid() ? r.rope.material.Get()->GetMaterial().Get() : nullptr)
        picture->EnableRenderFlag(RenderFlag::TwoSided);
}

void SetColor(Reading& r, const EditorLine& line) {
    // The text gives 0 to 255 for each channel, and Color gets 0 to 1: 255 51 0 becomes 1, 0.2, 0.
    r.rope.color = Color(Vec3f(f32(line.Int(1)), f32(line.Int(2)), f32(line.Int(3))) / 255);
}

// A word other than YES or NO leaves canFall as it was, which is true unless an earlier line
// changed it.
void SetCanFall(Reading& r, const EditorLine& line) {
    if (!fstricmp(line.Word(1), "NO")) r.rope.canFall = false;
    if (!fstricmp(line.Word(1), "YES")) r.rope.canFall = true;
}

// Each row ties a keyword to the function that stores its value. The numbers go in unchanged,
// except for RADIUS, which is divided by 100: 2.5 in the text gives 0.025, the default radius.
constexpr Keyword<Reading> RopeWords[] = {
    {"EQUILIBRE", SetKind<ROPE_TYPE::Balance>},
    {"CLIMB", SetKind<ROPE_TYPE::Climb>},
    {"POLE", SetKind<ROPE_TYPE::Pole>},
    {"CANFALL", SetCanFall, Takes::Name},
    {"NOCOLLIDE", Switch<&ObjRopes_G::noCollide>},
    {"TESTCOLLISIONS", Switch<&ObjRopes_G::testCollisions>},
    {"BLOCKATSTART", Switch<&ObjRopes_G::blockAtStart>},
    {"BLOCKATEND", Switch<&ObjRopes_G::blockAtEnd>},
    {"DONTUSEMARGIN", Switch<&ObjRopes_G::useMargin, false>},
    {"ADDHELPER", [](Reading& r, const EditorLine& line) { r.signs.Add(line.Number(1)); }, Takes::Number},
    {"RIGIDITE", SetNumber<&ObjRopes_G::rigidity>, Takes::Number},
    {"ALLONGEMENT", SetNumber<&ObjRopes_G::stretch>, Takes::Number},
    {"ACCELERATION", SetNumber<&ObjRopes_G::spring>, Takes::Number},
    {"FROTTEMENTS", SetNumber<&ObjRopes_G::friction>, Takes::Number},
    {"TEXTURE", SetTexture, Takes::Name},
    {"GOURAUD", SetColor, Takes::Number},
    {"RADIUS", [](Reading& r, const EditorLine& line) { r.rope.radius = line.Number(1) / 100; }, Takes::Number},
    {"FADEALPHA", Switch<&ObjRopes_G::fadeAlpha>},
    {"SOUND_METAL", SetSound<Sound::StepRopeMetal>},
    {"SOUND_TERRE", SetSound<Sound::StepRopeEarth>},
    {"SOUND_BOIS", SetSound<Sound::StepRopeWood>},
    {"SOUND_WATER", SetSound<Sound::StepRopeWater>},
};

} // namespace

// It hands over the same table that Read uses, so a new row there is known in both places.
void ObjRopes_G::TellWords(WordList_G& words) { words.Add(RopeWords); }

bool ObjRopes_G::Read(Node_Z& ropeNode, Ratios& signs) {
    const Spline_Z* spline = Spline_Z::Of(&ropeNode);
    if (!spline) return false;

    Reading reading = {*this, signs};
    // The text is checked before the length, so a node that names no kind of rope is turned down
    // without a message in the log.
    if (!ReadKeywords(ropeNode, ropeNode.GetUserDefine(), RopeWords, reading) || kind == ROPE_TYPE::None) return false;

    // Written as !(length > 0) so that a length that isn't a number is refused as well.
    if (spline->GetSegments().IsEmpty() || !(spline->GetLength() > 0)) {
        LogLine("Node %s: a rope needs a length", ropeNode.GetDebugName());
        return false;
    }
    node = Node_ZHdl(ropeNode.GetHandle());
    return InitRope(*spline);
}
