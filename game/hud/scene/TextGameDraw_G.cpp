/*
 * Collects the level's text signs as records and advances the scrolling ones. ParseHierarchy walks
 * a part of the level when it arrives or leaves; Add reads a sign's frame and its lines of text,
 * and CalcSizeAndPos works out the scrolling and the letters' scale from them. Update needs the
 * period and the visible fraction found there.
 */
#include "TextGameDraw_G.h"
#include "BaseInGameDatas_G.h"
#include "EditorText_G.h"
#include "Fonts_Z.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include "LevelWalk_G.h"
#include "Lod_Z.h"
#include "Renderer_Z.h"
#include "ScriptExternals_G.h"
#include "ScriptManager_G.h"
#include <algorithm>
#include <strings.h>

TextGameDraw_G& TextGameDraw() { return ScriptMgr().GetTextGameDraw(); }

namespace {

constexpr Words_G SignWords({{"TEXT_DRAW"}, {"COLOR", Takes::Number}, {"TT", Takes::Text}, {"SCROLL"}});

bool IsSign(const Node_Z& node) {
    const EditorLine first = *EditorLines(node.GetUserDefine()).begin();
    // Only the beginning of the first word must match, and its case counts here, unlike in Begins.
    return std::string_view(first.Word(0)).starts_with(SignWords["TEXT_DRAW"].text);
}

bool Begins(const EditorLine& line, const Word_G& word) {
    return !strncasecmp(line.Word(0), word.text, std::strlen(word.text));
}

} // namespace

void TextGameDraw_G::TellWords(WordList_G& words) { words.Add(SignWords); }

void TextGameDraw_G::SharedDataInit(const Game_ZHdl& game) {
    if (const Node_Z* root = RootOf(game)) ParseHierarchy(*root, false);
}

void TextGameDraw_G::ParseHierarchy(const Node_Z& top, bool remove) {
    bool seenBefore = false;
    WalkBelow(top, [&](const Node_Z& node) {
        // The walk isn't stopped from here; once a listed sign has been met, the remaining visits
        // just do nothing.
        if (seenBefore || !IsSign(node)) return;
        const ObjTextDraw_G* known = std::ranges::find(records, Node_ZHdl(node.GetHandle()), &ObjTextDraw_G::node);
        if (known == records.end()) {
            if (!remove) Add(node);
        } else if (remove) {
            records.Remove(s32(known - records.begin()));
            records.Minimize();
        } else {
            seenBefore = true;
        }
    });
}

/// Adds the node, if it has a frame and a text.
void TextGameDraw_G::Add(const Node_Z& node) {
    ObjTextDraw_G record;
    Vec3f topRight, bottomLeft;
    const Lod_Z* sign = Lod_Z::Of(&node);
    // Without a frame there is nothing to place the text in, so the node is passed over.
    if (!sign || !GetHUDSpheresFromLod(*sign, record.origin, topRight, bottomLeft)) return;
    record.node = Node_ZHdl(node.GetHandle());
    record.xAxis = topRight - record.origin;
    record.yAxis = bottomLeft - record.origin;

    bool hasText = false;
    for (const EditorLine& line : EditorLines(node.GetUserDefine())) {
        if (Begins(line, SignWords["COLOR"])) {
            // Scales whole numbers to fractions: 128 becomes 0.5, and 255 stays just below 1.
            record.color = Color(Vec3f(f32(line.Int(1)), f32(line.Int(2)), f32(line.Int(3))) / 256);
        } else if (Begins(line, SignWords["TT"])) {
            hasText = true;
            record.text = line.Int(1);
            record.hasColorEscapes = std::strchr(TT(record.text), '^') != nullptr;
        } else if (Begins(line, SignWords["SCROLL"])) {
            record.scrolling = true;
            // Zero or a negative number keeps the default speed, so the division by it in
            // CalcSizeAndPos is sound.
            if (line.Int(2) > 0) record.scrollSpeed = f32(line.Int(2));
        }
    }
    if (!hasText) return;
    CalcSizeAndPos(record);
    records.Add(record);
}

void TextGameDraw_G::CalcSizeAndPos(ObjTextDraw_G& record) {
    const char* text = TT(record.text);
    // 40 characters at 10 a second take 4 seconds. This comes before the font is needed, so a sign
    // has its period even without one.
    record.scrollPeriod = f32(std::strlen(text)) / record.scrollSpeed;

    const Fonts_Z* font = BaseInGameDatas_G::GetFont(true);
    if (!font) return;
    s32 top, bottom, screenWidth, screenHeight;
    font->GetSizeYStr(text, top, bottom);
    gData.MainRdr->GetSize(screenWidth, screenHeight);
    const f32 width = f32(font->GetSizeStr(text)), height = f32(bottom - top);
    const f32 frameWidth = record.xAxis.GetNorm() * f32(screenHeight);
    const f32 frameHeight = record.yAxis.GetNorm() * f32(screenWidth);
    // All of these are divisors below, directly or through a ratio.
    if (Min(Min(width, height), Min(frameWidth, frameHeight)) <= 0 || bottom <= 0) return;

    // Compares the frame's proportions with the text's. A frame 4 times as wide as high and a text
    // 8 times as wide give 0.5: at full height, half the text fits. Above 1 all of it fits and
    // needn't scroll.
    const f32 fits = (frameWidth / frameHeight) / (width / height);
    if (fits > 1) record.scrolling = false;
    if (record.scrolling) record.visibleFraction = fits;
    // For a text 400 wide of which half is visible, this is 1/200, so the whole text spans two
    // frame widths. A text that doesn't scroll keeps the fraction 1 and is fitted to the width.
    record.xScale = 1 / (width * record.visibleFraction);
    record.yScale = 1 / (f32(bottom) * record.xScale);
    // A top of -24 and a bottom of 8 give a height of 32 and a baseline at 0.75.
    record.baseline = f32(-top) / height;
}

void TextGameDraw_G::Update(f32 dt) {
    for (ObjTextDraw_G& record : records) {
        // An empty text has a period of zero, which would be a divisor here.
        if (!record.scrolling || record.scrollPeriod <= 0) continue;
        record.scrollPosition += dt / record.scrollPeriod;
        // The text travels its own length plus the visible part before it starts again: with half
        // visible and a period of 4 seconds, that is 1.5 lengths in 6 seconds.
        if (record.scrollPosition > 1 + record.visibleFraction) record.scrollPosition = 0;
    }
}
