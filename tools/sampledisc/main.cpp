// Writes the sample disc:  sampledisc SAMPLE_FOLDER DISC_FOLDER
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string>

namespace fs = std::filesystem;

/// Names on the disc are upper case.
static fs::path discName(const fs::path& name) {
    std::string text = name.generic_string();
    std::ranges::transform(text, text.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
    return text;
}

/// Scripts and texts go on the disc as they are.
static bool copyScripts(const fs::path& from, const fs::path& disc) {
    std::error_code error;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(from, error)) {
        if (!entry.is_regular_file()) continue;
        const fs::path target = disc / discName(entry.path().lexically_relative(from));
        fs::create_directories(target.parent_path(), error);
        if (!fs::copy_file(entry.path(), target, error)) {
            std::fprintf(stderr, "%s can't be copied to %s: %s\n", entry.path().c_str(), target.c_str(),
                         error.message().c_str());
            return false;
        }
    }
    if (error) std::fprintf(stderr, "%s: %s\n", from.c_str(), error.message().c_str());
    return !error;
}

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fputs("sampledisc SAMPLE_FOLDER DISC_FOLDER\n", stderr);
        return 1;
    }
    const fs::path sample = argv[1], disc = argv[2];
    // A file that is no longer made must not stay on the disc.
    std::error_code error;
    if (fs::exists(disc / "USER.TSC")) {
        fs::remove_all(disc, error);
    } else if (fs::exists(disc) && !fs::is_empty(disc, error)) {
        std::fprintf(stderr, "%s holds other files than a disc; name a new folder\n", disc.c_str());
        return 1;
    }
    return copyScripts(sample / "disc", disc) ? 0 : 1;
}
