/*
 * Collects the disc in memory and writes it out at the end. While the sources are read, resources
 * gather in archives, along with the links they need, and other files gather as functions that
 * will make their bytes. The checks compare these collections with each other, so they are only
 * right once everything has been added. `Make` turns both collections into bytes in `made`, and
 * `Write` takes the contents from there, so it must come after `Make`.
 */
#include "DiscContents.h"
#include "BigFileRsc_Z.h"
#include "Message_G.h"
#include <atomic>
#include <fstream>
#include <ranges>
#include <thread>

namespace fs = std::filesystem;

// A folder on the way that is a link is itself removed, not what it leads to, and
// `create_directories` then puts a real folder in its place. Errors aren't reported here: a
// missing folder shows in `Write`, when the file can't be opened.
fs::path MakeRoom(const fs::path& disc, const fs::path& file) {
    fs::path path = disc;
    std::error_code error;
    for (const fs::path& part : file)
        if (path /= part; fs::is_symlink(path, error)) fs::remove(path, error);
    fs::remove(path, error);
    fs::create_directories(path.parent_path(), error);
    return path;
}

// Either part may name other resources, so the links of both go into the archive's set.
// `GetMissingLinks` looks only at that set.
void DiscContents::Add(const std::string& file, const std::string& cls, const std::string& resource,
                       const ByteWriter& links, const ByteWriter& data) {
    Archive& archive = archives[file];
    archive.resources.push_back({cls, resource, links, data});
    for (const ByteWriter* part : {&links, &data})
        archive.links.insert(part->GetLinks().begin(), part->GetLinks().end());
}

void DiscContents::AddLater(const std::string& file, const std::string& cls, const std::string& resource,
                            const ByteWriter& links, std::function<ByteWriter()> make) {
    Add(file, cls, resource, links);
    archives[file].resources.back().make = std::move(make);
}

void DiscContents::AddFile(const std::string& file, std::function<std::string(SourceLine&)> make, SourceLine& source) {
    // Names are kept in capitals, so two that differ only in case clash. `emplace` leaves the
    // first file as it is.
    if (!files.emplace(ToUpper(file), File{std::move(make), source}).second)
        source.Fail("there is already a file " + file);
}

bool DiscContents::HasResource(const std::string& resource) const {
    return std::ranges::any_of(archives, [&](const auto& entry) { return entry.second.Has(resource); });
}

bool DiscContents::HasThing(const std::string& name) const {
    // The '>' makes the whole last part match: IT_MARKER#DEW finds GARDEN>IT_MARKER#DEW, but
    // MARKER#DEW doesn't. Case doesn't matter here, unlike in `HasResource`.
    const std::string end = ">" + ToUpper(name);
    return std::ranges::any_of(archives, [&](const auto& entry) {
        return std::ranges::any_of(entry.second.resources,
                                   [&](const Resource& resource) { return ToUpper(resource.name).ends_with(end); });
    });
}

std::set<std::string> DiscContents::GetMovies() const {
    constexpr std::string_view Folder = "VIDEOS/PAL/";
    std::set<std::string> names;
    for (const std::string& file : std::views::keys(files)) {
        if (!file.starts_with(Folder)) continue;
        const std::string name = file.substr(Folder.size(), file.rfind('.') - Folder.size());
        // Each beginning that ends before a '_' counts as a name: A_B_FR gives A and A_B here, and
        // A_B_FR itself below.
        for (size_t end = name.find('_'); end != name.npos; end = name.find('_', end + 1))
            names.insert(name.substr(0, end));
        names.insert(name);
    }
    return names;
}

void DiscContents::CheckSpoken(s32 text, SourceLine& line) const {
    if (!spoken.contains(text)) line.Fail("nobody speaks text " + std::to_string(text) + ": add it to speech.txt");
}

void DiscContents::Expect(const std::string& resource, const SourceLine& line, const std::string& note) {
    expected.push_back({resource, line, note});
}

void DiscContents::DoubtWin(const OfLevel& mission, const SourceLine& line, const std::string& why) {
    doubts.push_back({mission, line, why});
}

bool DiscContents::IsStartedByOthers(const OfLevel& mission) const {
    const auto startsOne = [](const auto& move) { return move.second.contains(msg_anim_start_mission); };
    return started.contains(mission) || std::ranges::any_of(moves, [&](const auto& figure) {
               return std::ranges::any_of(figure.second, startsOne);
           });
}

void DiscContents::CheckExpected() {
    std::set<std::string> there;
    for (const auto& [resource, node] : placed) there.insert(ToUpper(resource));
    for (const auto& [resource, line, note] : expected)
        if (!there.contains(ToUpper(resource))) Note(line, note);
    for (auto& [mission, line, why] : doubts)
        if (!originMissions.contains(mission) && !declared.won.contains(mission.second) && !declared.won.contains(""))
            line.Fail("nobody can win it: " + why);
}

void DiscContents::CheckSound(const std::string& name, SourceLine& line) const {
    const bool isResource = name.find('>') != std::string::npos;
    if (!isResource && !sounds.contains(name)) line.Fail("no sound " + name + Suggest(name, std::views::keys(sounds)));
}

void DiscContents::Check(Mistakes& mistakes) const {
    std::set<std::string> resources;
    std::map<u32, std::string> texts;
    // Two different texts with the same number would be mixed up by the program. Spellings that
    // differ only in case are let through. `texts` keeps the first text of each number, to compare
    // later ones with it.
    const auto checkId = [&](const std::string& text) {
        const auto& [entry, isNew] = texts.emplace(Name_Z(text.c_str()).GetID(), text);
        if (!isNew && ToUpper(entry->second) != ToUpper(text))
            mistakes.push_back(text + " and " + entry->second + " are the same to the program: rename one");
    };
    // `MakeRoom` appends the name to the disc's folder part by part: an absolute path would
    // replace that folder, and ".." would climb out of it.
    const auto checkFile = [&](const fs::path& file) {
        if (file.is_absolute() || std::ranges::find(file, fs::path("..")) != file.end())
            mistakes.push_back(file.string() + " would be outside of the disc: choose another name");
    };
    std::ranges::for_each(std::views::keys(archives), checkFile);
    std::ranges::for_each(std::views::keys(files), checkFile);
    for (const auto& [file, archive] : archives)
        for (const Resource& resource : archive.resources) {
            const std::string& name = resource.name;
            // The set spans all archives, so the same name in two different archives is a mistake
            // too.
            if (!resources.insert(ToUpper(name)).second) mistakes.push_back(file + ": there are two " + name);
            checkId(name);
            checkId(name.substr(name.rfind('>') + 1));
        }
    for (const auto& [file, link] : GetMissingLinks())
        mistakes.push_back(file + ": " + link + " is needed, but isn't there");
}

std::vector<std::pair<std::string, std::string>> DiscContents::GetMissingLinks() const {
    std::vector<std::pair<std::string, std::string>> missing;
    for (const auto& [file, archive] : archives)
        for (const std::string& link : archive.links) {
            // An archive can be named as an earlier one without existing, and `at` would throw for
            // it. What is earlier than the earlier archives isn't searched.
            const auto hasIt = [&](const std::string& other) {
                return archives.contains(other) && archives.at(other).Has(link);
            };
            if (!archive.Has(link) && std::ranges::none_of(archive.earlier, hasIt)) missing.emplace_back(file, link);
        }
    return missing;
}

/// Lists the names on the disc, each with its number:
/// - the full names of resources, such as "GARDEN>IT_MARKER#DEW"
/// - their last parts, with and without what follows a '#': "IT_MARKER#DEW" and "IT_MARKER"
/// - the names of classes
std::string DiscContents::ListNames() const {
    std::map<s32, std::string> names;
    // `emplace` keeps the first name for a number. The classes come in a second loop, so that a
    // resource's name wins over a class with the same number. Numbers are listed as signed:
    // 4294967295 appears as -1.
    const auto add = [&](const std::string& name) { names.emplace(s32(Name_Z(name.c_str()).GetID()), name); };
    for (const auto& [file, archive] : archives)
        for (const Resource& resource : archive.resources) {
            const std::string own = resource.name.substr(resource.name.rfind('>') + 1);
            add(resource.name), add(own), add(own.substr(0, own.find('#')));
        }
    for (const auto& [file, archive] : archives)
        for (const Resource& resource : archive.resources) add(resource.cls);
    std::string list;
    for (const auto& [number, name] : names) list += std::to_string(number) + " " + name + "\n";
    return list;
}

/// Runs the tasks on as many threads as there are processors, in any order.
static void RunAll(const std::vector<std::function<void()>>& tasks) {
    // Each `next++` hands out a different index, so no task runs twice. A task mustn't throw: an
    // exception that leaves a helper thread ends the program.
    std::atomic<size_t> next = 0;
    const auto work = [&] {
        for (size_t task = next++; task < tasks.size(); task = next++) tasks[task]();
    };
    // The calling thread works too, so 8 processors get 7 helpers. `hardware_concurrency` may
    // answer 0 if it can't tell; then the caller does everything alone.
    std::vector<std::thread> helpers(std::max(std::thread::hardware_concurrency(), 1u) - 1);
    for (std::thread& helper : helpers) helper = std::thread(work);
    work();
    for (std::thread& helper : helpers) helper.join();
}

void DiscContents::Make(Mistakes& mistakes) {
    std::vector<std::function<void()>> tasks;
    std::map<std::string, Mistakes> found; // by file, so that they are always in the same order
    // The entries of `made` and `found` are created here, before any thread runs, and references
    // into a map stay valid while it grows. Each task writes only to its own entries, so no lock
    // is needed.
    for (const auto& [name, file] : files)
        tasks.push_back([&file, &bytes = made[name], line = file.source.TellingTo(found[name])]() mutable {
            bytes = file.make(line);
        });
    for (auto& [name, archive] : archives)
        for (Resource& resource : archive.resources)
            if (resource.make) tasks.push_back([&resource] { resource.data = resource.make(); });
    RunAll(tasks);

    // Packing must wait for `RunAll`, because some resources have no data before it. An archive
    // that is too full is reported, but still put into `made`.
    for (const auto& [file, archive] : archives) {
        ArchiveWriter writer;
        for (const Resource& resource : archive.resources)
            writer.Add(resource.cls, resource.name, resource.links, resource.data);
        if (writer.IsFull())
            mistakes.push_back(file + " holds more than " + std::to_string(BigFileMaxBlocks) +
                               " MB: give it smaller pictures, or a sub-level");
        made[file] = writer.ToBytes();
    }
    for (const auto& [file, own] : found) mistakes.insert(mistakes.end(), own.begin(), own.end());
}

void DiscContents::Write(const fs::path& disc, Mistakes& mistakes) const {
    const auto write = [&](const std::string& file, const std::string& bytes) {
        const fs::path path = MakeRoom(disc, file);
        // Without the flush, a full disc might only show when the stream is destroyed, after the
        // test. A file that fails doesn't stop the others.
        if (!(std::ofstream(path, std::ios::binary) << bytes << std::flush))
            mistakes.push_back(path.string() + " can't be written");
    };
    write(NameList, ListNames()); // first, so that the next run replaces this disc even if this one is interrupted
    for (const auto& [file, bytes] : made) write(file, bytes);
}
