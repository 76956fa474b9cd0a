/// A node's own data for an object with levels of detail: data for each level and for the shadow. An actor can also
/// have ActorData_Z, for its light and the ground below it. Without that, the functions for light and shadow do
/// nothing.
#pragma once

#include "ActorData_Z.h"
#include <memory>

class Lod_Z;

class LodData_Z : public ObjectDatas_Z {
public:
    /// The node's LodData_Z; null when the node doesn't show a Lod_Z.
    static LodData_Z* Of(const Node_Z* node);

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;
    /// Adds actor data, if the object needs them.
    void SetActorData(const Lod_Z* lod);

    s32 GetNbLevels() const { return levels.GetSize(); }
    ObjectDatas_Z* GetLevelData(s32 i) const { return u32(i) < u32(levels.GetSize()) ? levels[i].Get() : nullptr; }
    ObjectDatas_Z* GetShadowData() const { return shadow.Get(); }
    ActorData_Z* GetActorData() const { return actor.get(); }

    // These set the colour of this data and of the data for each level.
    void SetDfltColor(const Color& c) override;
    void SetDfltColorNoAlpha(const Color& c) override;
    void SetDfltColorAlpha(f32 alpha) override;

    // ---- Light; see ActorData_Z. The functions that answer a bool tell whether there is actor data.
    bool HasLighting() const { return actor != nullptr; }
    bool SetLightingData(Node_Z* node, Node_Z* ground, f32 dt);
    bool SetLightingData(const Vec3f& direction, const Vec3f& ambient, const Vec3f& lightColor);
    void SetLightingData(const LightData_ZHdl& light);
    /// Gives the node `to` the light of `from`, which is the node that this data belongs to.
    void CopyLightningData(Node_Z* from, Node_Z* to) const;

    // ---- Shadow and reflection
    void SetShadowData(Node_Z* node, const Vec3f& point, const ColLineResult_Z& ground, f32 radius) override;
    void UpdateShadowData(Node_Z* node, const Vec3f& point, f32 radius) override;
    /// Gives the node `to` the same reflection in the ground as `from`, which is the node that this data belongs to.
    void HeritReflectData(Node_Z* from, Node_Z* to) const;
    void FlushShadowData();

private:
    template <class Visit>
    void ForEachLevel(Visit visit) const;

    DynArray_Z<Link_Z<ObjectDatas_Z>> levels;
    Link_Z<ObjectDatas_Z> shadow;
    std::unique_ptr<ActorData_Z> actor;
};
