/*
 * Looks up names in a table that is read from the disc's list at the first call and again whenever
 * the disc setting has changed.
 */
#include "disc_names.h"
#include "host_files.h"
#include "host_settings.h"
#include <string>
#include <unordered_map>

const char* nameOnDisc(u32 number) {
    static std::filesystem::path disc; // the disc from which `names` was read; a test may play several discs
    static std::unordered_map<u32, std::string> names;
    if (disc != hostSettings().disc) {
        disc = hostSettings().disc;
        names.clear();
        constexpr std::uintmax_t LongestList = 16 << 20;
        std::ifstream list = openFile(disc / "NAMES.TXT", LongestList);
        // A line "12 Door" sets names[12] to "Door". Reading ends at the first line of another
        // form.
        for (s32 each; list >> each && list.get() == ' ';) std::getline(list, names[u32(each)]);
    }
    const auto found = names.find(number);
    return found == names.end() ? nullptr : found->second.c_str();
}
