#include "PageInfosText.h"
#include "Globals_Z.h"
#include "InGamePlayer_G.h"
#include "Language_Z.h"
#include "LevelAgent_G.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "TextPieces_G.h"
#include "TextVariables_G.h"

namespace {
constexpr HudPlace Usual{0.3f, 0.8f, 0.4f, 0.2f}, Aside{0.65f, 0.8f, 0.35f, 0.2f};
/// Used instead of Aside on a split screen. It is on the border between an upper and a lower viewport, so that both
/// players can see that the hint is for them.
constexpr HudPlace BetweenPictures{0, 0.4f, 0.35f, 0.2f};
} // namespace

void PageInfosText::InitPage(BaseInGameDatas_G& hud) {
    enum : s32 { Frame = 1, Words };
    InterfacePage::InitPage(hud);
    place = Usual;
    appearTime = disappearTime = 0.5f;
    AddItem({.id = Frame, .box = {.style = BoxStyle::TextBox, .sizeFactor = 2}});
    AddItem({.id = Words,
             .place = {0.1f, 0.22f, 0.8f, 0.6f},
             .text = {.pointer = shownPiece, .size = 0.85f, .window = true, .centreVertically = true}});
}

void PageInfosText::ResetPage() { ClearInfos(); }

void PageInfosText::ClearInfos() {
    textId = -1;
    remaining = -1;
    shownPiece.Empty();
    SetHided(true, true);
}

void PageInfosText::SetInfos(s32 text, f32 seconds, bool aside) {
    if (text == textId && remaining > 0) return;
    ClearInfos();
    place = !aside ? Usual : gData.MainRdr->GetNbViewport() > 1 ? BetweenPictures : Aside;
    textId = text;
    remaining = duration = seconds;
    ShowPiece(0);
    SetHided(false, true);
}

// Looks the text up again each time, because the language or a variable may have changed.
void PageInfosText::ShowPiece(s32 index) {
    const bool isNew = index != piece || shownPiece.IsEmpty();
    piece = index;
    const TextPieces pieces = PrecalcDecoupage(TT(textId));
    if (index >= pieces.GetSize()) return;
    String_Z<1024> text, filled;
    text.Sprintf("%.*s", s32(pieces[index].size()), pieces[index].data());
    TextVariables().UpdateVariableInBuffer(text, {filled.Get(), filled.Capacity()});
    // When a mission ends, its variable goes. The text then keeps the last value.
    if (isNew || !std::strchr(filled, '{')) shownPiece = filled;
}

bool PageInfosText::IsNextPieceDue() const {
    const TextPieces pieces = PrecalcDecoupage(TT(textId));
    size_t length = 0, nextStart = 0;
    for (s32 i = 0; i < pieces.GetSize(); ++i) {
        length += pieces[i].size();
        if (i == piece) nextStart = length;
    }
    return piece + 1 < pieces.GetSize() && (1 - remaining / duration) * f32(length) > f32(nextStart);
}

void PageInfosText::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    remaining -= dt;
    if (remaining <= 0) return ClearInfos();
    ShowPiece(piece + IsNextPieceDue());
}

bool PageInfosText::NeedToBeDrawn() const {
    if (remaining <= 0) return false;
    const Player_G* player = MainPlayer();
    const InGamePlayer_G* hud = player ? player->GetPlayerHud() : nullptr;
    if (hud && !hud->IsShown(InGamePlayer_G::InGame)) return false;
    return !LevelAgent().PlayerInteractionsFreezed();
}
