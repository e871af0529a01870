#pragma once

#include "character/animation/ik/animated_value.h"
#include "character/physique/body_modify_data.h"
#include "core/containers/ordered_map.h"
#include "host/object/name_map.h"

#include <array>
#include <optional>
#include <span>

namespace Draxen::Game
{

/// Makes one body fatter or slimmer. The scales act on the skin alone, so no bone moves; ribbons are pushed out to stay on it.
class BodyModifyView : public Shared
{
public:
    static constexpr size_t maxProsthesisCount = 4;

    bool Init(int physiqueID);  // false when it has run before, or the physique has no types
    void DestroyView();

    // ---- Scales. Null unbinds a mesh.
    void SetFaceSkinnedMesh(SkinnedMeshRenderer* faceSkinMesh);
    void SetBodySkinnedMesh(SkinnedMeshRenderer* bodySkinMesh);
    void SetProsthesisSkinnedMesh(std::span<const Ref<SkinnedMeshRenderer>> meshes);  // those beyond the four slots are ignored
    void SetBoneScaleByType(int index);                                               // shown by the next `RefreshBoneScale`
    void RefreshBoneScale();
    void SetBoneScale(const std::string& boneName, Vector3 scaleValue);
    const BodyModifyData::ModyfiyData* GetCurBoneScaleData() const;
    const BodyModifyData::AvatarBodyModyfiyData* GetCurAvatarScaleData() const { return avatar ? &*avatar : nullptr; }

    // ---- Ribbons, and after them the bones that the body brings along
    void ClearRibbones();
    void AddRibbones(Transform* bone);
    void AddAdditionBone(Transform* bone);
    void RefreshRibboneOffset();  // after each pass of the animation
    void PutBack();               // before it: clips needn't move these bones
    void SetRibbonOffset(float offset);
    void SetAddBoneOffset(float offset);

private:
    struct Skin {
        Ref<SkinnedMeshRenderer> mesh;
        NameMap<int> boneIndices;  // of those that may be scaled

        bool Bind(SkinnedMeshRenderer* renderer, bool withExtremities);  // true when it has a new mesh
    };
    struct Ribbon {
        Ref<Transform> bone;
        bool isAddition;
        AnimatedValue<Vector3> place;  // local
    };

    static constexpr size_t Face = 0, Body = 1, FirstProsthesis = 2;

    void SetBoneScaleByNameInner(const std::string& boneName, Vector3 scale);
    void UseSelfScale(bool use);

    std::optional<BodyModifyData::AvatarBodyModyfiyData> avatar;  // from `Init` on
    int curIndex = 0;
    std::array<Skin, FirstProsthesis + maxProsthesisCount> skins;
    OrderedMap<std::string, Vector3> boneScales;
    std::vector<Ribbon> ribbons;
    float ribbonOffset = 0, addBoneOffset = 0;
};

}
