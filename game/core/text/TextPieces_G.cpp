/*
 * Cuts views out of the caller's text without copying it, so that text must outlive the pages.
 */
#include "TextPieces_G.h"

TextPieces PrecalcDecoupage(std::string_view text) {
    TextPieces pieces;
    for (size_t star; pieces.GetSize() < MaxTextPieces - 1 && (star = text.find('*')) != text.npos;) {
        pieces.Add(text.substr(0, star));
        text.remove_prefix(star + 1);
    }
    pieces.Add(text);
    return pieces;
}
