/// Functions of the game that the engine calls, most of them at start-up. The game library defines them.
#pragma once

/// Sets `gData.GameFlags`.
void GetFlagsFromGame();
/// Creates the script managers, and defines the game's input actions.
void GameProgramInit();
void GameProgramClose();
void RegisterGameClasses();
void RegisterGameCommands();
/// Replaces words such as "STR_JUMP" in a text with the button or text that they stand for, in place. `capacity`: the
/// size of the text's buffer in bytes.
void LanguageHandleSTR(char* text, unsigned capacity);
