/// The game's name in the program's own error messages. It is also the title of the window and the main menu, unless
/// the disc has a name of its own.
#pragma once

constexpr char GameTitle[] = "Nib in the attic";
