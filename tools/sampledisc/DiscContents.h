/// Everything that is built for the disc: archives by file name with their resources by name, and other files. It knows
/// all names and links, so it can report a missing resource before the program would run into it.
#pragma once

#include "ArchiveWriter.h"
#include "Declarations.h"
#include "NodeWriter.h"
#include <algorithm>
#include <functional>

/// The resources of the nodes in each library of objects, by the library's name.
using ObjectLibraries = std::map<std::string, std::vector<std::string>>;
inline std::string ArchiveOfLevel(const std::string& name) { return "WORLD/" + name + ".DGC"; }
inline std::string ArchiveOfLibrary(const std::string& name) { return "DATAS/" + name + ".DGC"; }

/// Answers the path of a file that is about to be written to the disc, and makes the folders for it. Removes an old
/// file of that name, and links: writing through a link could overwrite a file outside of the disc.
std::filesystem::path MakeRoom(const std::filesystem::path& disc, const std::filesystem::path& file);

class DiscContents {
public:
    /// The archive to which all others may link.
    static constexpr char SharedArchive[] = "DATAS/SHARED.DGC";
    /// The file in which the log looks up names. Only discs of this builder have it.
    static constexpr char NameList[] = "NAMES.TXT";

    /// Makes sure that the archive exists, even if nothing is added to it.
    void AddArchive(const std::string& file) { archives[file]; }
    void Add(const std::string& file, const std::string& cls, const std::string& resource, const ByteWriter& links,
             const ByteWriter& data = {});
    /// Adds a resource whose data takes a long time to make, such as a picture or a sound. `make` returns the data, and
    /// isn't called until `Make` runs. Links to other resources must be in `links`, not in the data.
    void AddLater(const std::string& file, const std::string& cls, const std::string& resource, const ByteWriter& links,
                  std::function<ByteWriter()> make);
    /// Says that the other archive is in memory whenever this one is, so this one may link to it.
    void IsLoadedAfter(const std::string& file, const std::string& other) { archives[file].earlier.insert(other); }
    /// Adds a file that isn't an archive. `make` returns its bytes, and isn't called until `Make` runs. `source` is the
    /// line for which mistakes are reported: those that `make` finds, and a file name that is already taken.
    void AddFile(const std::string& file, std::function<std::string(SourceLine&)> make, SourceLine& source);

    bool HasFile(const std::string& file) const { return archives.contains(file) || files.contains(file); }
    bool HasResource(const std::string& resource) const;
    /// Whether any archive has a thing of that name.
    bool HasThing(const std::string& name) const;
    /// The names by which scripts and texts can play the movies. NIB_FR, the French version of a movie, can also be
    /// played as NIB, because the game adds the language and the aspect ratio by itself.
    std::set<std::string> GetMovies() const;
    /// Reports a mistake if there is no such sound. The name of a resource, with a '>', isn't checked.
    void CheckSound(const std::string& name, SourceLine& line) const;
    /// Reports a mistake if speech.txt doesn't have that text.
    void CheckSpoken(s32 text, SourceLine& line) const;
    /// Tells the author about something that is allowed, but looks like a mistake. The disc is built all the same.
    void Note(const SourceLine& line, const std::string& what) { notes.push_back(line.GetPlace() + ": " + what); }
    /// Says that some level should have this node. If none does, `CheckExpected` adds the note to this line.
    void Expect(const std::string& resource, const SourceLine& line, const std::string& note);
    /// Call this for a mission that can't be won by playing it. `why` is the reason. `CheckExpected` reports it as a
    /// mistake in this line, unless a script or the volume of another mission wins the mission.
    void DoubtWin(const OfLevel& mission, const SourceLine& line, const std::string& why);
    /// Makes the checks that `Expect` and `DoubtWin` have left for later. All levels must have been read.
    void CheckExpected();
    /// Whether the mission may start although it is closed: because another mission's text starts it, or because some
    /// figure has a move that starts a mission. It isn't checked which mission the move starts.
    bool IsStartedByOthers(const OfLevel& mission) const;
    /// The links that lead nowhere: the file name of the archive, then the missing resource.
    std::vector<std::pair<std::string, std::string>> GetMissingLinks() const;
    /// Reports missing links, names that are used twice or that the program can't tell apart, and files that would be
    /// outside of the disc.
    void Check(Mistakes& mistakes) const;
    /// Generates the contents of all files, in parallel. The sources must have no mistakes, and the pictures and sounds
    /// that were read must still exist.
    void Make(Mistakes& mistakes);
    /// Writes the files that `Make` has made.
    void Write(const std::filesystem::path& disc, Mistakes& mistakes) const;

    Declarations declared;
    std::vector<std::string> notes{};
    std::map<std::string, u32> sounds;          ///< how to play each sound: its PlayFlags, by its name
    std::map<s32, f32> spoken;                  ///< how many seconds a spoken text takes, by its number
    std::map<std::string, NodeWriter> placed;   ///< the nodes of all levels, by resource
    std::map<std::string, std::string> nests{}; ///< the model of the creatures that a node sends out, by the node's
                                                ///< resource
    std::map<OfLevel, bool> missions{};         ///< missions that have a volume, and whether another mission may open
                                                ///< them
    std::set<OfLevel> started{};                ///< missions that another mission's text starts
    std::set<OfLevel> originMissions{};         ///< missions that can be won at the volume of another mission
                                                ///< (ORIGINMISSION)
    std::set<OfLevel> filmed{};                 ///< things in levels that cutscenes use
    /// For each figure, the numbers of its moves and the messages that each move sends.
    std::map<std::string, std::map<s32, std::set<s32>>> moves{};
    /// The resource of each move that a model has, by the move's own name, such as "DOLL>MOVE_7". These differ when the
    /// model borrows the move.
    std::map<std::string, std::string> moveResources{};

private:
    /// The text of `NameList`.
    std::string ListNames() const;

    struct Resource {
        std::string cls, name;
        ByteWriter links, data;
        std::function<ByteWriter()> make{}; ///< makes `data` later; may be empty
    };
    struct Archive {
        std::vector<Resource> resources;
        std::set<std::string> links;
        std::set<std::string> earlier{SharedArchive};

        bool Has(const std::string& resource) const {
            return std::ranges::find(resources, resource, &Resource::name) != resources.end();
        }
    };
    std::map<std::string, Archive> archives;
    struct File {
        std::function<std::string(SourceLine&)> make;
        SourceLine source;
    };
    std::map<std::string, File> files;
    std::map<std::string, std::string> made; ///< the contents of all files, by name
    struct Expected {
        std::string resource;
        SourceLine line;
        std::string note;
    };
    std::vector<Expected> expected;
    struct Doubt {
        OfLevel mission;
        SourceLine line;
        std::string why;
    };
    std::vector<Doubt> doubts;
};
