/// One jet: drops that leave its node along +Z and fall. Each drop is drawn as a ribbon through several points, its
/// samples. These leave the node one after the other and follow the same path, so that the ribbon forms an arc. Nothing
/// is allocated while the jet runs.
#pragma once

#include "DynArray_Z.h"
#include "Handle_Z.h"
#include "Math_Z.h"

class Game_Z;
class LiquidFlow_G;
class Material_Z;
class Node_Z;
class ParticlesAgent_Z;
class World_Z;
struct ColLineResult_Z;
struct DrawInfo_Z;
class WordList_G;

/// What the node's text says.
struct LiquidSettings {
    s32 nbParticles = 0;
    s32 nbSplashes = 0;  ///< the limit for splashes of water that play at once, and also for splashes of dirt
    f32 collidable = 1;  ///< the fraction of the drops that hit things
    f32 lifetime = 1.2f; ///< seconds that a drop lasts if it hits nothing
    f32 speed = 5, gravity = 9.81f, friction = 0.01f;
    f32 timeBetweenSamples = 0.1f;
    f32 startSize = 0.1f, endSize = 0.2f;
    f32 spreadRadius = 0.02f, spreadAngle = 0.1f;
    f32 randomSpeed = 0.1f, randomSize = 0.1f; ///< the largest random increase, as a fraction
    Name_Z texture;
};

struct LiquidPart {
    static constexpr s32 NbSamples = 5;
    struct Sample {
        /// Applies gravity and drag. Answers how far the sample moves in `dt`.
        Vec3f Accelerate(f32 dt, const LiquidSettings& jet);

        Vec3f position = VEC3F_NULL, velocity = VEC3F_NULL, drag = VEC3F_NULL;
    };

    /// Moves the drop. True in the frame in which its first sample hits something.
    bool Update(f32 dt, const LiquidSettings& jet, const World_Z& world, ColLineResult_Z& hit);
    void Draw(const DrawInfo_Z& info, const LiquidSettings& jet) const;

    bool alive = false, collides = false;
    bool stopped = false; ///< the first sample has hit something, and no longer moves
    f32 age = 0, sizeFactor = 1;
    s32 nbStarted = 1;
    Sample samples[NbSamples]; ///< in the order in which they start
    Vec3f hitPoint = VEC3F_NULL, hitNormal = VEC3F_NULL;
};

class LiquidStream {
public:
    static void TellWords(WordList_G& words);

    using Relocatable_Z = void;

    /// Reads the node's text. An impossible number of drops or splashes is logged, and the jet then has none.
    void InitFromUserDefine(const Node_Z& nozzle);
    void CreateParticles(Game_Z& game);
    void DeleteSplashes(Game_Z& game);
    const Node_Z* GetNode() const;

    void Update(f32 dt, LiquidFlow_G& flow);
    void Draw(const DrawInfo_Z& info) const;

private:
    /// Particle effects for the places where drops hit something. Each new splash takes the effect that was started the
    /// longest ago.
    struct Splashes {
        void Create(Game_Z& game, const Name_Z& effect, s32 count);
        void PlayParticles(const Vec3f& position, const Quat& rotation);

        DynArray_Z<Handle_Z<ParticlesAgent_Z>, 4> agents;
        s32 last = -1;
    };

    s32 CountDue(f32 dt) const;
    void Emit(const Node_Z& nozzle);

    Handle_Z<Node_Z> node;
    LiquidSettings settings;
    Handle_Z<Material_Z> material;
    DynArray_Z<LiquidPart> particles; ///< a ring buffer
    s32 lastParticle = -1;
    Splashes jetSplashes, dirtSplashes;
};
