#pragma once

#include "entities/names.h"
#include "host/object/data_asset.h"
#include "host/object/object.h"
#include "host/object/values.h"

#include <vector>

namespace Draxen::Game
{

/// The authored tables about characters.
class CharacterData : public DataAsset
{
public:
    /// The extra bones of one part, in parallel lists.
    struct PrefabSkeletonData {
        std::vector<std::string> parentName, tranName;
        std::vector<Vector3> localPos, localScale;
        std::vector<Quaternion> localRotate;
    };
    struct AdditionBoneByPhysiqueIdData {
        int physiqueId = 0;

        // TODO(character/appearance): look them up in the authored lists
        const PrefabSkeletonData* GetBodySkeletonData(int modelID) const { return nullptr; }
        const PrefabSkeletonData* GetBeardSkeletonData(int modelID) const { return nullptr; }
        const PrefabSkeletonData* GetHairSkeletonData(int modelID, bool islodhd) const { return nullptr; }
    };

    Vector3 GetHeadOffset(std::string_view key) const { return {}; }  // TODO(character/appearance): look it up

    std::vector<AdditionBoneByPhysiqueIdData> additionBoneConfig;
};

}
