/// One jet: drops that leave its node along +Z and fall. Each is drawn as a ribbon through itself and a few copies that
/// repeat its flight later, so that together they make an arc. Nothing is allocated while it runs.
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
    s32 nbSplashes = 0;  ///< of each kind, that can play at once
    f32 collidable = 1;  ///< the share of the drops that hit things
    f32 lifetime = 1.2f; ///< seconds in which each drop is sent once
    f32 speed = 5, gravity = 9.81f, friction = 0.01f;
    f32 timeBetweenSamples = 0.1f;
    f32 startSize = 0.1f, endSize = 0.2f;
    f32 spreadRadius = 0.02f, spreadAngle = 0.1f;
    f32 randomSpeed = 0.1f, randomSize = 0.1f; ///< at most that share more
    Name_Z texture;
};

struct LiquidPart {
    static constexpr s32 NbSamples = 5;
    struct Sample {
        /// Gravity and drag act; the answer is its way in that time.
        Vec3f Accelerate(f32 dt, const LiquidSettings& jet);

        Vec3f position = VEC3F_NULL, velocity = VEC3F_NULL, drag = VEC3F_NULL;
    };

    /// True in the frame in which its head hits something.
    bool Update(f32 dt, const LiquidSettings& jet, const World_Z& world, ColLineResult_Z& hit);
    void Draw(const DrawInfo_Z& info, const LiquidSettings& jet) const;

    bool alive = false, collides = false;
    bool stopped = false; ///< its head; the drop ends when the next sample has passed there
    f32 age = 0, sizeFactor = 1;
    s32 nbStarted = 1;
    Sample samples[NbSamples]; ///< the head first
    Vec3f hitPoint = VEC3F_NULL, hitNormal = VEC3F_NULL;
};

class LiquidStream {
public:
    static void TellWords(WordList_G& words);

    using Relocatable_Z = void;

    /// A text that makes no sense is logged, and the jet stays dry.
    void InitFromUserDefine(const Node_Z& nozzle);
    void CreateParticles(Game_Z& game);
    void DeleteSplashes(Game_Z& game);
    const Node_Z* GetNode() const;

    void Update(f32 dt, LiquidFlow_G& flow);
    void Draw(const DrawInfo_Z& info) const;

private:
    /// Effects that are played in turn.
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
    DynArray_Z<LiquidPart> particles; ///< a ring
    s32 lastParticle = -1;
    Splashes jetSplashes, dirtSplashes;
};
