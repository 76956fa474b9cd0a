/*
 * Converts between data paths, system paths and paths of flattened copies in the application
 * folder, by text work alone: no function here opens a file. PathKDBToSys is the base of
 * PathKDBToApp, which then cuts the result with SplitPath_Z and joins the parts again. The
 * conversions read their root folders from gData, so these must be set before the first call.
 */
#include "Paths_Z.h"
#include "Console_Z.h"
#include "Error_Z.h"
#include "Globals_Z.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr std::string_view DataBase = "DB:";

/// Accented letters and the circumflex, in Latin-1. Some systems on which files are made don't allow them in names.
constexpr std::string_view ForbiddenChars = "\xE9\xE8\xF9\xE7\xE0^";

void ReportFileName(const char* path) {
    Error_Z scope(" ");
    Console_Z::PrintErrorString("Macintosh non supported file name : %s", path);
}

// Cuts a part that is too long and always ends it with a 0. `capacity` must be at least 1, or the
// subtraction wraps around.
void CopyPart(char* out, size_t capacity, std::string_view part) {
    const size_t length = std::min(part.size(), capacity - 1);
    std::copy_n(part.data(), length, out);
    out[length] = 0;
}

/// The part before the last backslash; empty when there is none.
std::string_view ParentFolder(std::string_view folder) {
    const size_t end = folder.rfind('\\');
    return end == folder.npos ? std::string_view() : folder.substr(0, end);
}

} // namespace

void PathKDBToSys(const char* db, char* out, size_t capacity) {
    String_Z<512> path(db);
    std::replace(path.Get(), path.Get() + path.StrLen(), '>', '\\');
    const std::string_view text(path.Get());
    if (!text.starts_with(DataBase)) {
        CopyText(out, capacity, path);
        return;
    }
    // A forbidden character is only reported; the path is converted all the same. The check comes
    // before the data folder is put in front, so that folder's own name isn't tested.
    if (text.find_first_of(ForbiddenChars) != text.npos) ReportFileName(path);
    CopyText(out, capacity, gData.DataBasePath);
    AppendText(out, capacity, path.Get() + DataBase.size());
}

void PathSysToDB(const char* sys, char* out, size_t capacity) {
    CopyText(out, capacity, "");
    if (!sys || !*sys) return;

    const std::string_view path(sys), root(gData.DataBasePath);
    // The limit keeps substr from throwing when the path is shorter than the root.
    const std::string_view rest = path.substr(std::min(root.size(), path.size()));
    // Compare whole names of folders: "DATA2" begins with "DATA", but isn't inside it.
    if (path.starts_with(root) && (root.empty() || rest.empty() || rest[0] == '\\')) {
        CopyText(out, capacity, DataBase.data());
        AppendText(out, capacity, sys + root.size());
    } else {
        CopyText(out, capacity, sys);
        Console_Z::PrintErrorString(">? File Access Outside DB Path %s", sys);
    }
    std::replace(out, out + std::strlen(out), '\\', '>');
}

bool PathKDBToApp(const char* db, String_Z<256>& out, bool mustBeCurrent) {
    PathKDBToSys(db, out.Get(), out.Capacity());
    // `parts` holds copies of the text, so `out` can be overwritten below.
    const SplitPath_Z parts(out);
    if (parts.dir[0] == '.' || !gData.ApplicationPath[0]) return false;
    // Without file dates, nobody can tell whether the copy is up to date, so act as if there were none.
    if (mustBeCurrent) return false;

    out.StrCpy(gData.ApplicationPath);
    // Only the text from here on gets '#'; the application folder keeps its backslashes. The drive
    // is dropped: "C:\DATA\A.DGC" becomes "#DATA#A.DGC" behind that folder.
    char* flattened = out.Get() + out.StrLen();
    out.StrCat(parts.dir);
    out.StrCat(parts.name);
    out.StrCat(parts.ext);
    std::replace(flattened, flattened + std::strlen(flattened), '\\', '#');
    return true;
}

SplitPath_Z::SplitPath_Z(const char* path) {
    std::string_view rest(path);
    const auto take = [&rest](size_t length) {
        const std::string_view part = rest.substr(0, length);
        rest.remove_prefix(part.size());
        return part;
    };
    // Without a ':', rfind gives npos, and npos + 1 is 0: the part is empty. The folder is taken
    // before the name, so a dot in a folder's name doesn't start the extension.
    CopyPart(drive, sizeof drive, take(rest.rfind(':') + 1));
    CopyPart(dir, sizeof dir, take(rest.rfind('\\') + 1));
    CopyPart(name, sizeof name, take(rest.rfind('.')));
    CopyPart(ext, sizeof ext, rest);
}

void GetAbsoluteFromPath(const char* path, char* out, size_t capacity, const char* base) {
    std::string_view relative(path);
    // Each early return below leaves this unchanged path as the answer.
    CopyText(out, capacity, path);
    if (relative.size() <= 2 || relative[1] == ':' || relative.find(';') != relative.npos ||
        relative.starts_with("\\\\") || !std::strchr(base, '\\'))
        return;

    std::string_view folder = ParentFolder(base);
    constexpr std::string_view Up = "..\\", Here = ".\\";
    if (relative.find(Up) == relative.npos && relative.find(Here) != relative.npos) relative.remove_prefix(Here.size());
    // Each "..\" takes one folder off the base: "..\X.TXT" with the base "C:\A\B\" gives
    // "C:\A\X.TXT".
    for (size_t up = relative.find(Up); up != relative.npos; up = relative.find(Up)) {
        if (folder.find('\\') == folder.npos) return;
        folder = ParentFolder(folder);
        relative.remove_prefix(up + Up.size());
    }

    char absolute[512];
    CopyPart(absolute, sizeof absolute, folder);
    AppendText(absolute, "\\");
    AppendText(absolute, relative.data());
    CopyText(out, capacity, absolute);
}
