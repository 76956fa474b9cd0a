// Writes the sample disc:  sampledisc SAMPLE_FOLDER DISC_FOLDER
#include "DiscBuilder.h"
#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fputs("sampledisc SAMPLE_FOLDER DISC_FOLDER\n", stderr);
        return 1;
    }
    std::vector<std::string> notes;
    // The mistakes are the result, while the notes come back through the last argument.
    const Mistakes mistakes = BuildDisc(argv[1], argv[2], notes);
    for (const std::string& note : notes) std::printf("Note: %s\n", note.c_str());
    for (const std::string& mistake : mistakes) std::fprintf(stderr, "%s\n", mistake.c_str());
    // Notes alone still count as success; a single mistake makes the exit code 1.
    return mistakes.empty() ? 0 : 1;
}
