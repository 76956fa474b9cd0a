/*
 * Checks GetSounds against a table of words, because the same letters sound different from
 * language to language: "ch" becomes K in Italian "che", SH in French "chat" and CH in Spanish
 * "noche".
 */
#include "Language_Z.h"
#include "Speech.h"
#include <gtest/gtest.h>

TEST(Speech, LettersSoundAsTheyDoInTheirLanguage) {
    const struct {
        s32 language;
        const char *written, *sounds;
    } words[] = {
        {LangItalian, "che", "KE"},           {LangItalian, "ciò", "CHO"},       {LangItalian, "luce", "LUCHE"},
        {LangItalian, "boschi", "BOSKI"},     {LangItalian, "pesci", "PESHI"},   {LangItalian, "lascia", "LASHA"},
        {LangItalian, "botteghe", "BOTTEGE"}, {LangItalian, "gente", "DSHENTE"}, {LangItalian, "giù", "DSHU"},
        {LangItalian, "gatta!", "GATTA"},     {LangFrench, "chat", "SHAT"},      {LangFrench, "ici", "ISI"},
        {LangSpanish, "noche", "NOCHE"},      {LangEnglish, "Quick", "QICK"},    {LangGerman, "gute", "GUTE"},
    };
    // EXPECT_EQ lets the remaining words run after a mismatch, and the written word identifies the
    // failing row.
    for (const auto& word : words) EXPECT_EQ(GetSounds(word.written, word.language), word.sounds) << word.written;
}
