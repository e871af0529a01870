#pragma once

#include "character/model/names.h"
#include "host/physics/cloth.h"
#include "host/scene/routine.h"

#include <optional>
#include <span>

namespace Draxen::Game
{

/// The cloth simulation of one body part: the root cloth on the part's object, and the "_sim" objects below it.
class PartCloth : public Shared
{
public:
    using SimObjects = std::vector<Ref<GameObject>>;

    explicit PartCloth(Ref<AvatarPartModelLoader> part) : part(part) {}

    // ---- Called by the loader
    void SetUp(const SimObjects& cloned);
    void BindBones(const SimObjects& cloned, const Transform& source) const;
    void Forget();

    // ---- On and off. The switch is one for all models; the scripts are asked for it when it is first read.
    static bool enableSoftCloth();
    static void ForgetSoftCloth() { softCloth.reset(); }
    void ForceSetWarpClothEnable(bool enable, bool forceSetToServerConfig, bool autoRefreshEnable);
    bool CheckClothSimEnable(bool ignoreMainPlayer) const;
    void RefreshClothSimEnable(bool oneFrameDelay);  // only switching on is delayed
    void SetClothSimEnable(bool enable);

    // ---- How it moves
    void SetClothMaterialByIndex(int index, bool autoUpdate, bool forceSetMat);
    void UpdateClothMaterialByIndex();
    void SetClothStableLevel(int level);  // 0 to 2
    void AppendAttachedColliders(std::span<const Ref<ClothCollider>> colliders);
    void RemoveAttachedColliders(std::span<const Ref<ClothCollider>> colliders);

    // ---- Colliders, on the simulation objects whose names end with the suffix
    void AdjustCubeColliderParamByBoneName(std::string_view boneName, Vector3 center, Vector3 size, Vector3 rotate,
                                           float frictionScale, std::string_view simNodeNameSubfix);
    void AdjustSphereColliderParamByBoneName(std::string_view boneName, Vector3 center, float radius, int priority,
                                             float pinchRadius, std::string_view simNodeNameSubfix);
    void DisableColliderByBoneName(std::string_view boneName, std::string_view simNodeNameSubfix);
    void DisableAllCubeColliders();
    void RecoverAllCubeColliders();    // from `DisableAllCubeColliders`
    void RecoverAllSphereColliders();  // from `AdjustSphereColliderParamByBoneName`
    void RecoverAllSimObjWarpCloth();
    void CheckClothSimComponentAndRelocateColliders(Cloth& cloth) const;

private:
    struct SavedCubes {
        Ref<Cloth> cloth;
        std::vector<Ref<Transform>> transforms;
    };
    struct SavedSphere {
        Ref<Cloth> cloth;
        size_t index;
        ClothSphereCollider collider;
    };

    Routine EnableSimclothOneFrame();
    std::vector<Ref<Cloth>> SimCloths(std::string_view nameSuffix = {}) const;

    inline static std::optional<bool> softCloth;

    const Ref<AvatarPartModelLoader> part;
    Ref<Cloth> rootCloth;
    SimObjects clothSimObjs;  // only with a root cloth
    std::vector<SavedCubes> cubeColliderCache;
    std::vector<SavedSphere> sphereColliderCache;
    int oldClothMatIndex = 0, newClothMatIndex = 0;
};

}
