/// What will stand on the disc: archives by file name, and everything in them by name. It knows every name and every
/// link, so it can say what the program would only notice as something that is missing.
#pragma once

#include "ArchiveWriter.h"
#include "Declarations.h"
#include "NodeWriter.h"
#include <algorithm>
#include <functional>

/// The resources of the nodes in each library of objects, by its name.
using ObjectLibraries = std::map<std::string, std::vector<std::string>>;
inline std::string ArchiveOfLevel(const std::string& name) { return "WORLD/" + name + ".DGC"; }
inline std::string ArchiveOfLibrary(const std::string& name) { return "DATAS/" + name + ".DGC"; }

class DiscContents {
public:
    /// What other archives may link to.
    static constexpr char SharedArchive[] = "DATAS/SHARED.DGC";

    /// An archive that nothing is added to is empty, and still there.
    void AddArchive(const std::string& file) { archives[file]; }
    void Add(const std::string& file, const std::string& cls, const std::string& resource, const ByteWriter& links,
             const ByteWriter& data = {});
    /// The same for what takes long to paint or to play, and links to nothing: `Make` calls for it.
    void AddLater(const std::string& file, const std::string& cls, const std::string& resource, const ByteWriter& links,
                  std::function<ByteWriter()> make);
    /// The other archive is in memory whenever this one is, so links may lead there.
    void IsLoadedAfter(const std::string& file, const std::string& other) { archives[file].earlier.insert(other); }
    /// A file that is no archive, whose bytes `Make` calls for. `source`: the line at fault when the name is taken;
    /// `make` gets it, too, for what is wrong with the bytes.
    void AddFile(const std::string& file, std::function<std::string(SourceLine&)> make, SourceLine& source);

    bool HasFile(const std::string& file) const { return archives.contains(file) || files.contains(file); }
    bool HasResource(const std::string& resource) const;
    /// Something of a level, whichever it is.
    bool HasThing(const std::string& name) const;
    /// What scripts and texts call them: NIB is also NIB_FR, for one language or shape of screen.
    std::set<std::string> GetMovies() const;
    /// A mistake of the line when no recipe makes that sound.
    void CheckSound(const std::string& name, SourceLine& line) const;
    /// A mistake of the line when nobody speaks that text.
    void CheckSpoken(s32 text, SourceLine& line) const;
    /// What can be, but looks like a mistake: the author is told, and the disc is built.
    void Note(const SourceLine& line, const std::string& what) { notes.push_back(line.GetPlace() + ": " + what); }
    /// A node that another level should have: that it is missing is told about this line.
    void Expect(const std::string& resource, const SourceLine& line, const std::string& note);
    /// Nobody can win it by its volume: a mistake of this line, unless something else wins it.
    void DoubtWin(const OfLevel& mission, const SourceLine& line, const std::string& why);
    /// What only the whole disc knows.
    void CheckExpected();
    /// By another mission's text or a figure's move, whether it is open or not.
    bool IsStartedByOthers(const OfLevel& mission) const;
    /// The archive and the link, for each that leads nowhere.
    std::vector<std::pair<std::string, std::string>> GetMissingLinks() const;
    /// Those, and names that can't be told apart.
    void Check(Mistakes& mistakes) const;
    /// Paints and plays, once the sources are known to be right, on all processors at once. The pictures and sounds
    /// that were read still live.
    void Make(Mistakes& mistakes);
    /// What `Make` has made.
    void Write(const std::filesystem::path& disc, Mistakes& mistakes) const;

    Declarations declared;
    std::vector<std::string> notes{};
    std::map<std::string, u32> sounds;          ///< that anything may name, and how notes play them (PlayFlag)
    std::map<s32, f32> spoken;                  ///< seconds that a line takes, by its text
    std::map<std::string, NodeWriter> placed;   ///< what stands in levels, by its resource
    std::map<std::string, std::string> nests{}; ///< the model that is sent out, by the resource of the node
    std::map<OfLevel, bool> missions{};         ///< that have a volume; whether another one opens them
    std::set<OfLevel> started{};                ///< missions that the text of another one starts
    std::set<OfLevel> wonElsewhere{};           ///< missions that the volume of another one wins
    std::set<OfLevel> filmed{};                 ///< what a cutscene uses of its level
    /// The moves of each figure by their numbers, and the messages in them.
    std::map<std::string, std::map<s32, std::set<s32>>> moves{};

private:
    /// The text of NAMES.TXT, from which the log takes names.
    std::string ListNames() const;

    struct Resource {
        std::string cls, name;
        ByteWriter links, data;
        std::function<ByteWriter()> make{}; ///< in place of `data`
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
    std::map<std::string, std::string> made; ///< the bytes of them all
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
