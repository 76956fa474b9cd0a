#include "DiscBuilder.h"
#include "Cutscene.h"
#include "Font.h"
#include "KnownWords.h"
#include "Model.h"
#include "Movies.h"
#include "SavePictureWriter.h"
#include "Scene.h"
#include "Scripts.h"
#include "Speech.h"
#include "Trigo_Z.h"
#include "Tunes.h"
#include <algorithm>
#include <fstream>

namespace fs = std::filesystem;

/// Adds the pictures for the screen. The game finds them by name in libraries, which scripts load. The HUD's library is
/// always in memory; each other one has its own archive.
static void AddLibraries(const Pictures& pictures, DiscContents& disc) {
    std::map<std::string, std::vector<const Picture*>> libraries;
    for (const auto& [name, picture] : pictures)
        if (!picture.library.empty()) libraries[picture.library].push_back(&picture);

    for (const auto& [library, members] : libraries) {
        const size_t folderEnd = library.rfind('>');
        const std::string name = library.substr(folderEnd + 1);
        const std::string path = folderEnd == library.npos ? "LIBS>" + name : library;
        const std::string archive = name == "HUD" ? DiscContents::SharedArchive : ArchiveOfLibrary(name);
        std::vector<std::string> entries;
        for (const Picture* picture : members) {
            const std::string material = picture->GetMaterial(name);
            picture->AddTo(disc, archive, name);
            for (const std::string& called : picture->called.empty() ? std::vector{picture->name} : picture->called) {
                entries.push_back(name + ">" + picture->name + (called == picture->name ? "" : "_" + called));
                disc.Add(archive, "MaterialAnim_Z", entries.back(), LinkBlock(called, {material}),
                         MaterialAnimWriter{.material = material});
            }
        }
        disc.Add(archive, "MaterialObj_Z", "DB:>" + path + ".VESKABITMAP", LinkBlock(name, entries),
                 ByteWriter().Links(entries));
    }
}

/// Adds the banner and the icon that the console's memory card screen shows for a save: the upper left corners of two
/// pictures.
static void AddSavePictures(const Pictures& pictures, DiscContents& disc, Mistakes& mistakes) {
    SourceLine source("pictures", 0, "", mistakes);
    const auto find = [&](const std::string& name, u32 width) -> const BitmapWriter* {
        const auto found = pictures.find(name);
        if (found == pictures.end()) return nullptr;
        const BitmapWriter& bitmap = found->second.bitmap;
        if (bitmap.GetWidth() >= width && bitmap.GetHeight() >= SavePictureHeight) return &bitmap;
        mistakes.push_back("the picture " + name + " is too small for the memory card");
        return nullptr;
    };
    if (const BitmapWriter* banner = find("SAVE_BANNER", BannerWidth))
        disc.AddFile(
            "OPENING.BNR", [banner](SourceLine&) { return WriteBanner(*banner).GetBytes(); }, source);
    if (const BitmapWriter* icon = find("SAVE_ICON", IconWidth))
        disc.AddFile(
            "ICON.TPL", [icon](SourceLine&) { return WriteIconFile({IconTexture::From(*icon)}).GetBytes(); }, source);
}

/// Copies scripts and texts to the disc unchanged, under names in upper case.
static void CopyScripts(const fs::path& from, const fs::path& disc, Mistakes& mistakes) {
    for (const fs::path& script : ListScripts(from)) {
        const fs::path target = MakeRoom(disc, ToUpper(script.lexically_relative(from).generic_string()));
        std::error_code error;
        if (!fs::copy_file(script, target, error))
            mistakes.push_back(target.string() + " can't be written: " + error.message());
    }
}

/// Lists the numbers of the texts: " 1 2 3 4 5 6 7 8 and 46 more".
static std::string ListNumbers(const Texts& texts) {
    constexpr size_t MostNamed = 8;
    std::string list;
    size_t count = 0;
    for (const auto& [number, text] : texts)
        if (++count <= MostNamed) list += " " + std::to_string(number);
    return list + (count > MostNamed ? " and " + std::to_string(count - MostNamed) + " more" : "");
}

/// If a language lacks some of the texts, appends them to its script on the disc, in the first language. Adds notes
/// about these texts, and about those that only a translation has.
static void AddBorrowedTexts(const Declarations& declared, const fs::path& disc, Mistakes& mistakes,
                             std::vector<std::string>& notes) {
    if (declared.languages.empty()) return;
    const std::string first = GetTextScript(declared.languages.begin()->first);
    for (const auto& [language, texts] : declared.unused)
        notes.push_back(GetTextScript(language) + " has texts that " + first +
                        " lacks, so they are never shown:" + ListNumbers(texts));
    for (const auto& [language, texts] : declared.borrowed) {
        const std::string script = GetTextScript(language);
        notes.push_back(script + " lacks texts, which are taken from " + first + ":" + ListNumbers(texts));
        std::string lines = "\n";
        for (const auto& [number, line] : texts) lines += line + "\n";
        const fs::path target = disc / "TRTEXT" / ToUpper(script);
        if (!(std::ofstream(target, std::ios::app) << lines << std::flush))
            mistakes.push_back(target.string() + " can't be written");
    }
}

/// Finds the things in levels that cutscenes use. The levels need to know this, but are built before the cutscenes.
static std::set<OfLevel> FindFilmed(const fs::path& folder) {
    std::set<OfLevel> filmed;
    for (const fs::path& file : ListSources(folder, ".cut")) {
        Mistakes later; // not reported here, but when the cutscene is built
        std::string level;
        for (const SourceLine& line : ReadSource(file, later)) {
            const std::vector<std::string>& words = line.GetWords();
            if (const auto in = std::ranges::find(words, "in"); level.empty() && words.end() - in > 1)
                level = ToUpper(in[1]);
            else if (words[0] == "use" && words.size() > 1)
                filmed.emplace(level, ToUpper(words[1]));
        }
    }
    return filmed;
}

/// Makes everything for the disc except the files that are copied. Answers the mistakes in the sources.
static Mistakes Gather(const fs::path& sample, DiscContents& contents) {
    const KnownWords program;
    Mistakes mistakes;
    if (mistakes = FindUnknownCommands(sample / "disc"); !mistakes.empty()) return mistakes;
    contents.declared = ReadDeclarations(sample / "disc");
    if (mistakes = FindUnknownClasses(sample / "disc", contents.declared); !mistakes.empty()) return mistakes;
    if (mistakes = FindUnknownMissions(sample / "disc"); !mistakes.empty()) return mistakes;
    const Sounds sounds = ReadSounds(sample / "sounds", mistakes);
    for (const auto& [name, sound] : sounds) contents.sounds[name] = GetPlayFlags(sound);
    AddSpeech(sample / "speech.txt", contents, mistakes);
    const Pictures pictures = ReadPictures(sample / "pictures", mistakes);
    const PaintedFont font = AddFont(sample / "font.txt", pictures, contents, mistakes);
    AddMovies(sample / "movies", {pictures, font.letters, sounds, contents.declared.languages}, contents, mistakes);
    const Models models = ReadModels(sample, pictures, contents, mistakes);
    ObjectLibraries libraries;
    for (const fs::path& file : ListSources(sample / "effects", ".scene"))
        Scene(pictures, models, contents, mistakes).AddToLibrary(file, libraries);
    AddObjectLibraries(models, libraries, contents, mistakes);
    contents.filmed = FindFilmed(sample / "scenes");
    for (const fs::path& file : ListSources(sample / "levels", ".scene"))
        Scene(pictures, models, contents, mistakes).AddLevel(file);
    contents.CheckExpected();
    for (const fs::path& file : ListSources(sample / "scenes", ".cut"))
        Cutscene(pictures, models, contents, mistakes).AddCutscene(file);
    AddLibraries(pictures, contents);
    AddSavePictures(pictures, contents, mistakes);
    AddTunes(sample / "music", contents, mistakes);
    AddSounds(sounds, contents);
    CheckScripts(sample / "disc", font, contents, mistakes);
    if (mistakes.empty()) contents.Check(mistakes);
    if (mistakes.empty()) contents.Make(mistakes);
    return mistakes;
}

/// Whether the folder has a disc of this builder. Its list of names then begins with a number and the name that belongs
/// to it. If a build was interrupted, or after a power cut, the list may be empty or start with zeros. A link counts,
/// too, as it will be replaced.
static bool HasOldDisc(const fs::path& folder) {
    const fs::path list = folder / DiscContents::NameList;
    std::error_code error;
    if (fs::is_symlink(list, error)) return true;
    std::ifstream in(list);
    if (!fs::is_regular_file(list, error) || !in) return false;
    if (in.peek() <= 0) return true;
    s32 number = 0;
    std::string name;
    in >> number;
    return std::getline(in.ignore(), name) && u32(number) == Name_Z(name.c_str()).GetID();
}

Mistakes BuildDisc(const fs::path& sample, const fs::path& disc, std::vector<std::string>& notes) {
    MathInitTables();
    const auto isFirst = [&](const fs::path& script) {
        return ToUpper(script.lexically_relative(sample / "disc").string()) == "USER.TSC";
    };
    if (std::ranges::none_of(ListScripts(sample / "disc"), isFirst))
        return {(sample / "disc/user.tsc").string() + " isn't there: the game begins with this script"};
    DiscContents contents;
    Mistakes mistakes;
    // A mistake in a file that six models include is found six times.
    for (const std::string& found : Gather(sample, contents))
        if (!std::ranges::count(mistakes, found)) mistakes.push_back(found);
    // A comment without an end hides commands, which may be the cause of all other mistakes.
    const Mistakes openComments = FindOpenComments(sample / "disc");
    if (!mistakes.empty()) return openComments.empty() ? mistakes : openComments;

    std::error_code error;
    // On a drive that ignores case, the folder of the tunes can be the disc's folder MUSIC.
    if (fs::equivalent(disc, sample / "disc", error) || fs::equivalent(disc / "MUSIC", sample / "music", error))
        return {disc.string() + " has files from which the disc is built. Name another folder"};
    // Only replace a disc of this builder. Remove its folders, so that no outdated files stay in them. What the author
    // keeps beside these folders stays: notes, saves or the sources.
    if (HasOldDisc(disc)) {
        for (const char* folder : {"DATAS", "INPUT", "MUSIC", "PARAM", "RTC", "TRTEXT", "VIDEOS", "WORLD"})
            fs::remove_all(disc / folder, error);
    } else if (fs::exists(disc, error) && !fs::is_empty(disc, error)) {
        return {disc.string() + " has files that this builder hasn't made. Name a new folder"};
    }
    contents.Write(disc, mistakes);
    CopyScripts(sample / "disc", disc, mistakes);
    notes = contents.notes;
    notes.insert(notes.end(), openComments.begin(), openComments.end());
    AddBorrowedTexts(contents.declared, disc, mistakes, notes);
    return mistakes;
}
