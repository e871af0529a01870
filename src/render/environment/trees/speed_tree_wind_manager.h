#pragma once

#include "core/containers/ordered_map.h"
#include "core/names.h"
#include "host/render/materials/property_block.h"
#include "host/scene/component.h"
#include "world/streaming/material_group.h"

namespace Gazon
{

/// Has the engine compute the wind of each kind of tree on a hidden carrier object, at most once a frame, and hands the values
/// to the grass and to the materials of streamed trees.
class SpeedTreeWindManager : public Component
{
public:
    using MaterialGroup = Draxen::Stream::MaterialGroup;

    inline static Ref<SpeedTreeWindManager> instance;

    static SpeedTreeWindManager& GetOrMakeInstance();
    Ref<Material> GetOrMakeMaterial();

    static bool Register(WindAsset* wind);  // false for null
    static void Unregister(WindAsset* wind);

    /// Replaces the block's values by those of the wind. It stays as it is when the wind can't be computed.
    static void ComputeWindProperties(WindAsset* wind, PropertyBlock& mpb, bool autoRegister);

    // The group's materials of level 0 get the wind about 30 times a second. The calls are counted and come in pairs.
    static bool RegisterAutoUpdate(WindAsset* wind, MaterialGroup* material);
    static void UnregisterAutoUpdate(WindAsset* wind, MaterialGroup* material);

    static void Describe(TypeBuilder<SpeedTreeWindManager>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct SpeedTreeItem {
        Ref<SwayingTree> tree;
        Ref<MeshRenderer> renderer;    // disabled; the engine writes the wind into its block
        int64_t updateTimestamp = -1;  // the frame of the last evaluation

        bool Validate() const;
        void DestroyCarrier() const;
    };

    void CopyWind(Material& material) const;

    OrderedMap<Ref<WindAsset>, SpeedTreeItem> trees;
    OrderedMap<Ref<WindAsset>, OrderedMap<Held<MaterialGroup>, int>> autoUpdateMats;  // with the number of users
    Ref<Material> dummySpeedTreeMaterial;
    PropertyBlock windMpb;
    double lastAutoUpdate = 0;
};

}
