/// Reads the scene of a level. Each line is a node, or a detail of the node above it. The children of a node follow
/// below it, indented.
///
///     level ATTIC
///     light SUN towards 0.4 0.9 -0.3
///       node SUB_ROOT
///         box BOX at 1 0.2 1 size 0.4 0.4 0.4 picture CARD
///           text VISION
///         include attic/toys.corner
///
/// The tables in SceneWords.cpp have a function for nearly every word that a line can begin with; those functions use
/// this class.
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
    std::shared_ptr<Shape> shape{}; ///< of a box, star, ramp, floor or wall
    NodeWriter record{};
    std::shared_ptr<NodeAnimation> animation{}; ///< the last of its animations
    bool moves = false;                         ///< whether an animation moves it
    /// Removes the soft shadows on and around this node and all that is attached to it. If the node's model `casts` a
    /// shadow, removes that one, too. On SUB_ROOT, it removes the soft shadows of the whole level, even those in its
    /// corners. Things that move, break or are carried never have soft shadows.
    bool unshaded = false;
    /// The box around the node's object. Only objects that `Show` adds have one.
    Vec3f centre = VEC3F_NULL, halfExtents = VEC3F_NULL;
    std::any parts{}; ///< what has been read so far of an effect, a flare or a surface
    SourceLine* line = nullptr;
    std::vector<SourceLine*> textLines{}; ///< the line of each part of the text; a ';' ends a part
    /// The class of its agent, a word such as "fog" or "rope", or just the name of the node or of its model.
    std::string kind{};
    std::string model{};
    // Only for a volume.
    Vec3f size = VEC3F_NULL;
    std::vector<std::string> links{}; ///< by slot
    bool teleports = false;           ///< moves a player who enters to the node of its first link
    size_t nbPictures = 0;

    /// The node's name in the game. It lacks the '#' and what follows it: OPEN#1 and OPEN#2 are both called OPEN.
    std::string GetOwnName() const { return name.substr(0, name.find('#')); }
    /// Whether the node is attached to that one, directly or through others.
    bool HangsOn(const SceneNode& above) const { return parent && (parent == &above || parent->HangsOn(above)); }
    /// Whether an animation or a rule moves the node, or a node that it is attached to.
    bool IsMoved() const { return moves || text.find("TELEP_") != std::string::npos || (parent && parent->IsMoved()); }
};

class Scene {
public:
    static constexpr f32 MaxSize = 31; ///< of a thing, in units

    Scene(const Pictures& newPictures, const Models& newModels, DiscContents& newDisc, Mistakes& newMistakes)
        : pictures(newPictures), models(newModels), disc(newDisc), mistakes(newMistakes) {}
    virtual ~Scene() = default;

    /// Adds the archive WORLD/<level>.DGC. Its nodes are called "ATTIC>BOX", and are attached to a node ROOT.
    void AddLevel(const std::filesystem::path& file);
    /// Reads a text that begins with "library NAME". Each node at its top level becomes an object of that library.
    void AddToLibrary(const std::filesystem::path& file, ObjectLibraries& libraries);

    /// Reads a text that begins with "sublevel NAME" into the archive WORLD/<name>.DGC. Its nodes will be attached to
    /// the node `parent` of the level `whole`.
    void AddSubLevel(const std::filesystem::path& file, const Scene& whole, const SceneNode& parent,
                     const RangeWriter& range);

    // Functions for the words of a scene.

    /// Reads up to the end of the line: "at x y z", "turned x y z" (degrees), "slippery", "unshaded", and what `take`
    /// reads. `take` answers whether it knew the next word.
    template <class Take>
    static void ReadWords(SourceLine& line, SceneNode& node, Take take) {
        line.ReadRest([&] { return ReadPlace(line, node) || take(); });
    }
    static void ReadWords(SourceLine& line, SceneNode& node) {
        line.ReadRest([&] { return ReadPlace(line, node); });
    }
    static Vec3f ReadSize(SourceLine& line);
    /// Finds the picture that the next word names, and adds it to the level. If there is none, that is a mistake and
    /// the answer is null.
    const Picture* FindPicture(SourceLine& line);
    /// Adds the animation of the picture's material, and answers its resource.
    std::string UseAnimation(const Picture& picture);
    /// The same picture with these collision flags, in a material of its own, which is added to the level.
    const Picture& GetVariant(const Picture& picture, u32 colFlag);
    /// Says that the camera may come close to a face of that size with this picture. `AddPixels` then paints the
    /// picture finely enough for the largest such face.
    void ShowClosely(const Picture& picture, const Vec2f& size);
    /// Null when there is none. A node farther down in the text can only be found in a `Later` step.
    SceneNode* FindNode(const std::string& name);
    void Rename(SceneNode& node, const std::string& name);
    /// Says that the line may hide or show the node with that resource, which may be farther down in the text. If there
    /// is none, that is a mistake.
    void Toggles(const std::string& resource, SourceLine& line);
    bool ComesAndGoes(const SceneNode& node) const { return toggled.contains(ToUpper(IdOf(node.name))); }
    SceneNode& AddNode(SceneNode node);
    /// Reports a mistake if a node already has the name. `shown`: the name as the author wrote it.
    void CheckNewName(const std::string& name, const std::string& shown, SourceLine& line);
    /// Reports that the line is below the wrong thing. Reports nothing if that thing's own line has a mistake, which is
    /// then the cause.
    static void FailBelow(const SceneNode& node, SourceLine& line, const std::string& what);
    /// The names of all nodes and of the players' characters, in upper case.
    std::vector<std::string> GetNames() const;
    /// The names of all splines, or of those whose text has the keyword.
    std::vector<std::string> GetSplines(const std::string& keyword = "") const;

    /// The resource name of something in this level.
    std::string IdOf(const std::string& name) const { return level + ">" + name; }
    void Add(const std::string& cls, const std::string& resource, const ByteWriter& links, const ByteWriter& data = {});
    void Show(const Shape& shape, SceneNode& node);
    /// Adds an object of any class, and its default data if it has some. The node will show the object.
    void Show(const std::string& cls, ObjectHeader header, const ByteWriter& object, SceneNode& node,
              const std::string& dataClass = "", const ByteWriter& data = {});
    /// Reads `text` as if it were indented below the node. Its mistakes are reported for `line`.
    void ReadBelow(const SceneNode& node, const SourceLine& line, const std::string& text);
    /// Runs the step when all lines have been read, before the nodes are written. Lines and nodes don't move in memory
    /// until then.
    void Later(std::function<void()> step) { lateSteps.push_back(std::move(step)); }

    static constexpr f32 NoGround = 1e10f;
    /// A triangle to stand or swim on, if it faces up. The corners are in the node's space, counter-clockwise as seen
    /// from the front.
    struct Ground {
        const SceneNode* node;
        std::array<Vec3f, 3> corners;
        enum Kind : u8 {
            Faces, ///< the visible faces of boxes, floors and the like: rigid bodies fall through them
            Firm,  ///< surfaces and solid shapes: rigid bodies can lie on these, except on cylinders
            Water
        } kind;
    };
    std::vector<Ground> ground;
    /// Adds the tops and bottoms of the solid shapes of a mesh or a model. A round shape counts as the box around it.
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

    /// A flat part of a surface. The corners are in the node's space, clockwise as seen from the front.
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
    std::filesystem::path folder; ///< the folder of the scene's text
    bool isSubLevel = false;
    WorldWriter world;

protected:
    static bool ReadPlace(SourceLine& line, SceneNode& node);
    /// `indent`: added to the line's own indentation, for a text that is included.
    virtual void ReadLine(SourceLine& line, s32 indent);
    void Include(SourceLine& line, s32 indent);
    /// The parent for a line with this indentation.
    SceneNode& FindParent(s32 indent);
    /// Adds a node with the name that is the line's next word. Does so even after a mistake, because more lines may be
    /// below it.
    SceneNode& AddNode(SourceLine& line, s32 indent);
    /// Reads the file, and answers its first line, of which `firstWord` has been read. Null when the file is empty or
    /// begins with another word.
    SourceLine* Open(const std::filesystem::path& file, const char* firstWord);
    /// Reads all lines but the first, then runs the late steps. `above`: the node to which the root will be attached.
    void ReadBody(const NodeWriter& above = {});
    /// Some effects, such as rain, move with the camera. Detaches them from the tree of nodes, and answers their
    /// resources, which go into a library of the level.
    std::vector<std::string> TakeCameraEffects();
    /// Adds soft shadows where things stand on the ground and where the sides of a room meet (shades/SceneShades.cpp).
    /// A sub-level also casts them on what is near it in the level `whole`.
    void AddShades(const Scene* whole = nullptr);
    /// Adds the pixels of the level's pictures. Each picture gets the resolution that its closest view needs.
    void AddPixels();
    // SceneChecks.cpp
    void CheckTexts();
    /// Whether the game has room for all things of the scene: 12,000 things and bones. If not, that is a mistake in the
    /// first line.
    bool CheckRoom(SourceLine& first) const;
    /// Makes the checks that are only for whole levels.
    void CheckLevel(SourceLine& first);
    void CheckEnemy(const SceneNode& nest, const Model& enemy) const;
    void CheckLinks(const SceneNode& volume);
    void CheckWayOn(const SceneNode& volume);
    void CheckArrival(const SceneNode& node) const;
    /// How far below the node the nearest ground is; NoGround when there is none.
    /// - `kind`: which ground counts. Faces: all ground except water. Firm: only firm ground. Water: only water.
    /// - `aside`: how far to the side of the node the ground may be.
    f32 GetDrop(const SceneNode& node, Ground::Kind kind, f32 aside = 0) const;
    /// Reports missing ground as a mistake. If something that moves, or a sub-level, may bring ground there, adds only
    /// a note.
    void TellNoGround(const SceneNode& node, const std::string& what) const;
    /// Whether there is an abyss below the node, at most `drop` units down. Ignores an abyss that can vanish.
    bool IsOverAbyss(const SceneNode& node, f32 drop) const;
    // MissionChecks.cpp
    void CheckMission(const SceneNode& volume);
    std::vector<const SceneNode*> GetNests(const SceneNode& volume);
    std::string FindWhyNoSwitch(const SceneNode& volume, const UserDefine_Z* text);
    std::string FindWhyNoRun(const SceneNode& volume);
    void CheckWayTo(const SceneNode& node, const char* what) const;
    /// Adds the data that the meshes of all shapes share.
    void AddSharedData();
    void WriteNodes();

    std::deque<std::vector<SourceLine>> sources;
    std::deque<SceneNode> nodes;
    std::vector<std::string> shown; ///< names of the pictures that the level uses
    /// How many times wider and higher than its recipe says a picture is painted. The key is the resource of the
    /// picture's pixels.
    std::map<std::string, s32> finest;
    std::unordered_map<std::string, SceneNode*> nodesByName; ///< in upper case
    std::set<std::string> toggled;                           ///< resources that a line may hide or show, in upper case
    Pictures variants;
    std::deque<std::function<void()>> lateSteps;
    std::vector<std::filesystem::path> open; ///< the files that are being read; each includes the next
};
