/// A level's scene while it is read: a line for each node, those of its sons below it and farther in.
///
///     level ATTIC
///     light SUN towards 0.4 0.9 -0.3
///       node SUB_ROOT
///         box BOX at 1 0.2 1 size 0.4 0.4 0.4 picture CARD
///           text NEEDSAVE
///         include attic/toys.corner
///
/// What the first word of a line means stands in the tables of SceneWords.cpp; this class is what those words work on.
#pragma once

#include "MeshWriter.h"
#include "NodeWriter.h"
#include "Picture.h"
#include "WorldWriter.h"
#include <any>
#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <unordered_map>

class Shape;
enum class MISSION_TYPE : s32;
struct Model;
using Models = std::map<std::string, Model>;
struct NodeAnimation;
struct ObjectHeader;
class UserDefine_Z;

struct SceneNode {
    std::string name;
    s32 indent = -1;
    SceneNode *parent = nullptr, *lastSon = nullptr;
    std::string text{};             ///< what the game reads about it
    std::shared_ptr<Shape> shape{}; ///< of a box, ramp, floor or wall
    NodeWriter record{};
    std::shared_ptr<NodeAnimation> animation{}; ///< the last one below it
    bool moves = false;                         ///< by one of them
    bool unshaded = false;                      ///< neither it nor what hangs on it darkens the ground
    /// Of the box around what it shows.
    Vec3f centre = VEC3F_NULL, halfExtents = VEC3F_NULL;
    std::any parts{}; ///< what the lines below it add to, for a thing that is written `Later`
    SourceLine* line = nullptr;
    std::vector<SourceLine*> textLines{}; ///< where each part of its text stands that a ; ends
    std::string reader{};                 ///< of its text: the class of its agent, or what the line says it is
    std::string model{};
    // Of a volume.
    Vec3f size = VEC3F_NULL;
    std::vector<std::string> links{}; ///< by slot
    bool teleports = false;           ///< to its first link
    size_t nbPictures = 0;

    /// The game knows OPEN#1 and OPEN#2 both as OPEN.
    std::string GetOwnName() const { return name.substr(0, name.find('#')); }
    /// However far below.
    bool HangsOn(const SceneNode& above) const { return parent && (parent == &above || parent->HangsOn(above)); }
    /// By an animation or a rule, of its own or of what it hangs on.
    bool IsMoved() const { return moves || text.find("TELEP_") != std::string::npos || (parent && parent->IsMoved()); }
};

class Scene {
public:
    static constexpr f32 MaxSize = 31; ///< of a thing

    Scene(const Pictures& newPictures, const Models& newModels, DiscContents& newDisc, Mistakes& newMistakes)
        : pictures(newPictures), models(newModels), disc(newDisc), mistakes(newMistakes) {}
    virtual ~Scene() = default;

    /// Adds the archive WORLD/<level>.DGC; its nodes are called "ATTIC>BOX", and everything hangs below a node ROOT.
    void AddLevel(const std::filesystem::path& file);
    /// A text that begins "library NAME": each thing that hangs on no other joins that library.
    void AddToLibrary(const std::filesystem::path& file, ObjectLibraries& libraries);

    /// A text that begins "sublevel NAME" becomes the archive WORLD/<name>.DGC, whose nodes are to hang on that node of
    /// the level.
    void AddSubLevel(const std::filesystem::path& file, const Scene& whole, const SceneNode& parent,
                     const RangeWriter& range);

    // For the words of a scene.

    /// Everything up to the end of the line: at x y z, turned x y z (degrees), slippery, unshaded, and whatever `take`
    /// answers true to.
    template <class Take>
    static void ReadWords(SourceLine& line, SceneNode& node, Take take) {
        line.ReadRest([&] { return ReadPlace(line, node) || take(); });
    }
    static void ReadWords(SourceLine& line, SceneNode& node) {
        line.ReadRest([&] { return ReadPlace(line, node); });
    }
    static Vec3f ReadSize(SourceLine& line);
    /// The picture that the next word names; it joins the level. Null, and a mistake, when there is none.
    const Picture* FindPicture(SourceLine& line);
    /// The resource of the picture's material animation, for what links to one.
    std::string UseAnimation(const Picture& picture);
    /// The same picture with a material of its own, which has these collision flags; it joins the level.
    const Picture& GetVariant(const Picture& picture, u32 colFlag);
    /// A face of that size shows the picture right before the camera; it is painted finely enough for the largest.
    void ShowClosely(const Picture& picture, const Vec2f& size);
    /// Null when there is none; one that stands farther down in the text is found only `Later`.
    SceneNode* FindNode(const std::string& name);
    void Rename(SceneNode& node, const std::string& name);
    /// The line hides and shows the node of that resource, which may stand farther down. A mistake when there is none.
    void Toggles(const std::string& resource, SourceLine& line);
    bool ComesAndGoes(const SceneNode& node) const { return toggled.contains(ToUpper(IdOf(node.name))); }
    SceneNode& AddNode(SceneNode node);
    /// A mistake when something is called so already. `shown`: what the author calls it.
    void CheckNewName(const std::string& name, const std::string& shown, SourceLine& line);
    /// A line that stands below the wrong thing, unless that has a mistake of its own, from which this one follows.
    static void FailBelow(const SceneNode& node, SourceLine& line, const std::string& what);
    /// Of all that it has, in upper case.
    std::vector<std::string> GetNames() const;
    /// The same for splines, or for those whose text says the word.
    std::vector<std::string> GetSplines(const std::string& keyword = "") const;

    /// The resource name of something in this level.
    std::string IdOf(const std::string& name) const { return level + ">" + name; }
    void Add(const std::string& cls, const std::string& resource, const ByteWriter& links, const ByteWriter& data = {});
    void Show(const Shape& shape, SceneNode& node);
    /// An object of any class, and its default data if it has some.
    void Show(const std::string& cls, ObjectHeader header, const ByteWriter& object, SceneNode& node,
              const std::string& dataClass = "", const ByteWriter& data = {});
    /// Reads `text` as if it stood below the node; its mistakes are those of `line`.
    void ReadBelow(const SceneNode& node, const SourceLine& line, const std::string& text);
    /// Runs when every line is read and before the nodes are written. Lines and nodes stay where they are until then.
    void Later(std::function<void()> step) { lateSteps.push_back(std::move(step)); }

    static constexpr f32 NoGround = 1e10f;
    /// What it stands or swims on, if it faces up; the corners as the node has them, counter-clockwise as one sees it.
    struct Ground {
        const SceneNode* node;
        std::array<Vec3f, 3> corners;
        enum Kind : u8 {
            Faces, ///< of boxes, floors and walls: bodies fall through
            Firm,
            Water
        } kind;
    };
    std::vector<Ground> ground;
    /// The tops and bottoms of a mesh's or a model's solid shapes; of a round one, the square around it.
    template <class Shapes>
    void AddGround(const SceneNode& node, const Shapes& shapes) {
        for (const MeshWriter::Box& box : shapes.boxes) AddTopAndBottom(node, box.flags, box.centre, box.halfExtents);
        for (const MeshWriter::Sphere& ball : shapes.spheres)
            AddTopAndBottom(node, ball.flags, ball.centre, VEC3F_ONE * ball.radius);
        for (const MeshWriter::Cylinder& can : shapes.cylinders)
            AddTopAndBottom(node, can.flags, can.base + VEC3F_UP * can.height / 2,
                            {can.radius, can.height / 2, can.radius});
    }
    void AddTopAndBottom(const SceneNode& node, u32 flags, const Vec3f& centre, const Vec3f& halfExtents);

    /// A flat part of a surface, as the node has it; its corners run clockwise for whoever looks at it.
    struct Flat {
        const SceneNode* node;
        std::vector<Vec3f> corners;
    };
    std::vector<Flat> flats;

    const Pictures& pictures;
    const Models& models;
    DiscContents& disc;
    Mistakes& mistakes;
    std::string level, archive;
    std::filesystem::path folder; ///< of its text
    WorldWriter world;

protected:
    static bool ReadPlace(SourceLine& line, SceneNode& node);
    /// `indent`: how far in the lines stand as a whole.
    virtual void ReadLine(SourceLine& line, s32 indent);
    void Include(SourceLine& line, s32 indent);
    /// What a line with this indent hangs on.
    SceneNode& FindParent(s32 indent);
    /// With the name that the line goes on with. After a mistake, too: more lines may stand below it.
    SceneNode& AddNode(SourceLine& line, s32 indent);
    /// Its first line, behind that word. Null when the file says nothing, or begins with another.
    SourceLine* Open(const std::filesystem::path& file, const char* firstWord);
    /// The lines behind the first, then the late steps. `above`: what the root will hang on.
    void ReadBody(const NodeWriter& above = {});
    /// What the camera takes along hangs on nothing in the level; it comes with the level's own library.
    std::vector<std::string> TakeCameraEffects();
    /// shades/SceneShades.cpp: soft ones where things stand on the ground, and where the sides of a room meet.
    /// A part of a level also darkens what lies there in the whole.
    void AddShades(const Scene* whole = nullptr);
    /// Of the pictures that are shown, once it is known how large they are seen closely.
    void AddPixels();
    // SceneChecks.cpp
    void CheckTexts();
    /// Whether the game has room for all of it; else that is a mistake of the first line.
    bool CheckRoom(SourceLine& first) const;
    /// What only a whole level has.
    void CheckLevel(SourceLine& first);
    void CheckEnemy(const SceneNode& nest, const Model& enemy) const;
    void CheckLinks(const SceneNode& volume);
    void CheckWayOn(const SceneNode& volume);
    void CheckArrival(const SceneNode& node) const;
    /// How far below the node the nearest ground of that kind, or a better one, is; NoGround when there is none. It may
    /// lie so far aside.
    f32 GetDrop(const SceneNode& node, Ground::Kind least, f32 aside = 0) const;
    /// A mistake, unless a lift, a ferry or a part of the level may be there by then.
    void TellNoGround(const SceneNode& node, const std::string& what) const;
    /// Whether he falls through an abyss on the way down.
    bool IsOverAbyss(const SceneNode& node, f32 drop) const;
    // MissionChecks.cpp
    void CheckMission(const SceneNode& volume);
    std::vector<const SceneNode*> GetNests(const SceneNode& volume);
    std::string FindWhyNoSwitch(const SceneNode& volume, const UserDefine_Z* text);
    std::string FindWhyNoRun(const SceneNode& volume);
    void CheckWayTo(const SceneNode& node, const char* what) const;
    /// What the things have in common.
    void AddSharedData();
    void WriteNodes();

    std::deque<std::vector<SourceLine>> sources;
    std::deque<SceneNode> nodes;
    std::vector<std::string> shown;    ///< pictures that the level has
    std::map<std::string, s32> finest; ///< how much finer they are painted than their recipes count
    std::unordered_map<std::string, SceneNode*> nodesByName; ///< in upper case
    std::set<std::string> toggled;                           ///< resources in upper case
    Pictures variants;
    std::deque<std::function<void()>> lateSteps;
    std::vector<std::filesystem::path> open; ///< each includes the next
};
