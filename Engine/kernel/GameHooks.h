/// What the engine asks of the game at start-up; the game library answers.
#pragma once

/// Sets `gData.GameFlags`.
void GetFlagsFromGame();
/// Creates the game's script managers.
void GameProgramInit();
void GameProgramClose();
void RegisterGameClasses();
void RegisterGameCommands();
/// Replaces what a text with "STR_" in it stands for, in place; the text has room for `capacity` bytes.
void LanguageHandleSTR(char* text, unsigned capacity);
