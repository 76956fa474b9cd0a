#include "GameTitle.h"
#include "Program_Z.h"
#include "console_os.h"

int main(int argc, char** argv) {
    if (auto exitCode = startHost(argc, argv)) return *exitCode;
    RunProgram(GameTitle);
}
