/// Signs in the level: nodes whose own text begins with "TEXT_DRAW". This service knows their frames, their colours and
/// how far they have scrolled. None of them is drawn, because the program's fonts can only draw on the screen, not in
/// the scene.
#pragma once

#include "LevelService_G.h"
#include "Math_Z.h"

class WordList_G;

struct ObjTextDraw_G {
    Handle_Z<Node_Z> node;
    Vec3f origin, xAxis, yAxis; ///< the upper left corner and the two sides, in the node's space
    s32 text = 0;
    bool hasColorEscapes = false; ///< nothing reads this
    Color color = COLOR_RED;

    bool scrolling = false;
    f32 scrollSpeed = 10;    ///< characters a second
    f32 scrollPeriod = 0;    ///< seconds in which the text scrolls by its own length
    f32 scrollPosition = 0;  ///< in lengths of the text
    f32 visibleFraction = 1; ///< the fraction of the text that fits into the frame

    // The size and the position of the letters in the frame. They keep these defaults, because only a small font
    // changes them, and the program never loads one.
    f32 xScale = 1, yScale = 1;
    f32 baseline = 0; ///< as a fraction of yAxis
};

class TextGameDraw_G : public LevelService_G {
public:
    static void TellWords(WordList_G& words);

    void SharedDataInit(const Game_ZHdl& game) override;
    void StreamDone(const Game_ZHdl& game, Node_Z& part) override { ParseHierarchy(part, false); }
    void StreamRemoving(const Game_ZHdl& game, Node_Z& part) override { ParseHierarchy(part, true); }
    void Reset() override { records.Flush(); }
    void Minimize() override { records.Minimize(); }
    void Update(f32 dt) override;

    const DynArray_Z<ObjTextDraw_G, 4>& GetRecords() const { return records; }

private:
    /// Adds or removes the signs below `top` in the level's tree. Adding ends at the first sign that is already listed:
    /// the rest is taken to be listed, too.
    void ParseHierarchy(const Node_Z& top, bool remove);
    void Add(const Node_Z& node);
    static void CalcSizeAndPos(ObjTextDraw_G& record);

    DynArray_Z<ObjTextDraw_G, 4> records;
};

/// The only instance, which exists for the whole run.
TextGameDraw_G& TextGameDraw();
