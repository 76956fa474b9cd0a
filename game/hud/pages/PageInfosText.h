/// A hint in a box, usually at the bottom of the screen. The pieces of its text are separated by '*'; the longer a
/// piece, the longer it is shown.
#pragma once

#include "InterfacePage.h"

class PageInfosText : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void ResetPage() override;
    void UpdatePage(f32 dt) override;
    bool NeedToBeDrawn() const override;

    /// Shows a hint. Does nothing when that text is already shown.
    void SetInfos(s32 text, f32 seconds, bool aside = false);
    void ClearInfos();
    /// The current piece; empty when there is no hint.
    const char* GetText() const { return shownPiece; }

private:
    void ShowPiece(s32 index);
    bool IsNextPieceDue() const;

    s32 textId = -1;
    f32 remaining = -1, duration = 0; ///< seconds
    s32 piece = 0;
    String_Z<1024> shownPiece;
};
