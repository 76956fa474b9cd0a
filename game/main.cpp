/*
 * Runs the game, unless the host's start-up already yields an exit code.
 */
#include "GameTitle.h"
#include "Program_Z.h"
#include "build_name.h"
#include "console_os.h"

int main(int argc, char** argv) {
    if (auto exitCode = startHost(argc, argv, BuildName)) return *exitCode;
    RunProgram(GameTitle);
}
