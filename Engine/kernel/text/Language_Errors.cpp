/*
 * Supplies the text to show when the disc fails, from a constant table with one row per language
 * and one column per error. The rows must follow the order of LanguageEnum_Z, because the language
 * is used directly as the index. GetStringTabError checks both indices and answers a pointer to
 * static text, which the caller must not free. The bytes are passed on as stored, so the caller
 * has to decode them according to the language.
 */
#include "FileHdl_Z.h"
#include "Language_Z.h"
#include <iterator>

namespace {

/// A language's messages for when the disc can't be read: one for each FileError_Z from DiscNone on.
struct ErrorTexts {
    // Strings stand in the order of the error values: DiscNone picks element 0, DiscNone + 4 the
    // last. An element without an initializer is null.
    const char* byState[5];
};
constexpr u32 FirstErrorText = DiscNone;

// French is stored in Latin-1, the other languages in UTF-8.
constexpr ErrorTexts ErrorTabLang[LANG_COUNT] = {
    // Japanese
    {{"", "", "", "", ""}},
    // English
    {{"Please insert~the %s Game Disc.", "Please insert~the %s Game Disc.",
      "The Game Disc could not be read.~Please read the GameCube~Instruction Booklet for more~information.",
      "The Disc Cover is open.~If you want to continue the game,~please close the Disc Cover.",
      "An error has occurred.~Turn the power off and refer to the~GameCube Instruction Booklet~for further "
      "instructions."}},
    // French
    {{"Veuillez ins\351rer~le disque de jeu %s.", "Veuillez ins\351rer~le disque de jeu %s.",
      "Le disque de jeu n'a pas pu \352tre lu.~Veuillez consulter le mode d'emploi~GameCube pour plus~d'informations.",
      "Le couvercle est ouvert.~Pour continuer la partie,~veuillez fermer le couvercle.",
      "Une erreur est survenue.~\311teignez la console et consultez le~mode d'emploi GameCube~pour plus "
      "d'instructions."}},
    // Spanish
    {{"Por favor, introduce~el disco de juego de %s.", "Por favor, introduce~el disco de juego de %s.",
      "No se ha podido leer el disco de juego.~Consulta el manual de instrucciones~de GameCube para más~información.",
      "La tapa está abierta.~Si quieres seguir jugando,~cierra la tapa.",
      "Se ha producido un error.~Apaga la consola y consulta el~manual de instrucciones de GameCube~para más "
      "indicaciones."}},
    // German
    {{"Bitte lege~die Spiel-Disc %s ein.", "Bitte lege~die Spiel-Disc %s ein.",
      "Die Spiel-Disc konnte nicht gelesen werden.~Bitte lies die GameCube-~Bedienungsanleitung für weitere~"
      "Informationen.",
      "Der Disc-Deckel ist offen.~Wenn du weiterspielen möchtest,~schließe bitte den Disc-Deckel.",
      "Ein Fehler ist aufgetreten.~Schalte das Gerät aus und lies die~GameCube-Bedienungsanleitung~für weitere "
      "Hinweise."}},
    // Italian
    {{"Inserisci~il disco di gioco %s.", "Inserisci~il disco di gioco %s.",
      "Impossibile leggere il disco di gioco.~Consulta il manuale di istruzioni~del GameCube per maggiori~"
      "informazioni.",
      "Il coperchio del disco è aperto.~Se vuoi continuare a giocare,~chiudi il coperchio.",
      "Si è verificato un errore.~Spegni la console e consulta il~manuale di istruzioni del GameCube~per ulteriori "
      "indicazioni."}},
    // Dutch
    {{"Plaats~de speldisk van %s.", "Plaats~de speldisk van %s.",
      "De speldisk kan niet worden gelezen.~Lees de GameCube-~handleiding voor meer~informatie.",
      "Het deksel is open.~Als je verder wilt spelen,~sluit dan het deksel.",
      "Er is een fout opgetreden.~Zet het apparaat uit en lees de~GameCube-handleiding~voor verdere instructies."}},
    // Portuguese
    {},
};

} // namespace

const char* GetStringTabError(LanguageEnum_Z lang, SystemHdlError kind) {
    // The subtraction is unsigned, so a kind below DiscNone wraps round to a huge number: DiscNone
    // - 1 gives 0xFFFFFFFF. The single upper limit below therefore rejects errors on both sides of
    // the range.
    const u32 row = kind - FirstErrorText;
    // The cast does the same for a negative language: -1 becomes 4294967295 and fails the test.
    // Both tests come before the table is read, so language 8 or row 5 gives null, not a read past
    // the end.
    const char* text =
        u32(lang) < LANG_COUNT && row < std::size(ErrorTabLang[0].byState) ? ErrorTabLang[lang].byState[row] : nullptr;
    // Null comes from an index out of range or from a row without texts, such as Portuguese. The
    // substitute means that callers never receive null.
    return text ? text : "Add an Error message in ErrorLangugage_Z";
}
