/*
 * Declares the settings for changing a body's proportions and the view that callers use to apply
 * them to the face, body and ribbons. `Init` returns false and both getters return null, so a
 * caller has to work with a body that has no scale data.
 */
#pragma once

#include "entities/names.h"
#include "host/object/data_asset.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::Game
{

/// How fat or slim each physique can be.
class BodyModifyData : public DataAsset
{
public:
    struct ModyfiyData {
        // A default of 1 is neutral when used as a factor.
        float colliderScale = 1;
    };
    struct AvatarBodyModyfiyData {
        std::vector<std::string> colliderFilters;
    };

    std::vector<std::string> ribbonNames, addBoneContainNames;
};

/// Makes one body fatter or slimmer.
class BodyModifyView : public Shared
{
public:
    // TODO(character/appearance): scale the bones and offset the ribbons
    bool Init(int physiqueId) { return false; }
    void SetFaceSkinnedMesh(SkinnedMeshRenderer* face) {}
    void SetBodySkinnedMesh(SkinnedMeshRenderer* body) {}
    void ClearRibbones() {}
    void AddRibbones(Transform* bone) {}
    void AddAdditionBone(Transform* bone) {}
    void RefreshRibboneOffsetByCurOffset() {}
    void RefreshRibboneOffset() {}
    void SetBoneScaleByType(int index) {}
    void RefreshBoneScale() {}
    // Test the pointer before reading `colliderScale`.
    const BodyModifyData::ModyfiyData* GetCurBoneScaleData() const { return nullptr; }
    const BodyModifyData::AvatarBodyModyfiyData* GetCurAvatarScaleData() const { return nullptr; }
    void DestroyView() {}
};

}
