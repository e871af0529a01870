#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

namespace Draxen::Game
{

/// How fat or slim each physique can be.
class BodyModifyData : public DataAsset
{
public:
    /// One fat or slim type.
    struct ModyfiyData {
        float ribbonOffset = 0, addBoneOffset = 0;  // along each bone's up axis
        float colliderScale = 1;                    // of the dynamic bones' colliders
        std::vector<std::string> boneNameList;
        std::vector<Vector3> boneScaleList;  // parallel to the names

        static void Describe(TypeBuilder<ModyfiyData>& t);
    };
    /// One physique.
    struct AvatarBodyModyfiyData {
        int physicqueID = 0;
        std::vector<ModyfiyData> bodyModifyDataList;
        std::vector<std::string> colliderFilters;

        static void Describe(TypeBuilder<AvatarBodyModyfiyData>& t);
    };

    std::vector<AvatarBodyModyfiyData> avatarModifyDataArray;
    std::vector<std::string> ribbonNames;
    std::vector<std::string> addBoneContainNames;  // fragments of the names of the bones that a body brings along

    static void Describe(TypeBuilder<BodyModifyData>& t);
};

}
