/// A hint in a box at the bottom of the screen, in the middle or aside. '*' parts its text into pieces, which share the
/// time by their lengths.
#pragma once

#include "InterfacePage.h"

class PageInfosText : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void ResetPage() override;
    void UpdatePage(f32 dt) override;
    bool NeedToBeDrawn() const override;

    /// Nothing changes when that text is shown already.
    void SetInfos(s32 text, f32 seconds, bool aside = false);
    void ClearInfos();
    /// The piece that is due; empty when there is no hint.
    const char* GetText() const { return shownPiece; }

private:
    void ShowPiece(s32 index);
    bool IsNextPieceDue() const;

    s32 textId = -1;
    f32 remaining = -1, duration = 0; ///< seconds
    s32 piece = 0;
    String_Z<256> shownPiece;
};
