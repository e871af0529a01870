/*
 * Pulses a colour over one band of the hair's dye mask by drawing a second copy of the hair with
 * its own material. Init builds that copy, SetShowIndex picks the band and starts a pulse, and
 * LateUpdate raises the alpha to its peak and lowers it to 0, where the pulse ends and the copy
 * stops drawing. Without a successful Init the setters do nothing.
 */
#include "character/render/effects/hair_dye_hight_light_show_comp.h"

#include "app/const/res_const.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "core/engine/transform_ex.h"
#include "host/assets/instantiate.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/shared_assets.h"

namespace Draxen::Game
{

static constexpr float AreaWidth = 0.125f;  // of the dye mask's values

static const PropertyId areaColorId = PropertyKey("_AreaColor").id;
static const PropertyId dyeMaskId = PropertyKey("_DyeMaskRange").id;

bool HairDyeHightLightShowComp::Init(SkinnedMeshRenderer& hair, Transform* skeletonRoot)
{
    // Stands before DestroyView, so that a repeated call leaves a running pulse alone.
    if (&hair == hairSkinnedMesh.Get()) return false;
    DestroyView();
    loadMat = SharedAssets::Load<Material>(ResShaderConst::HAIR_HIGH_LIGHT_EFFECT);
    if (!loadMat) return false;

    hairSkinnedMesh = &hair;
    instanceMat = New<Material>(*loadMat);
    maxAlpha = instanceMat->GetFloat("_MaxAlpha");
    blinkSpeed = instanceMat->GetFloat("_CurBlinkSpeed");

    const Ref<GameObject> object = Instantiate(&hair.gameObject());
    object->SetActive(true);  // also where the hair is hidden
    copy = object->GetComponent<SkinnedMeshRenderer>();
    copy->SetSharedMaterials({&instanceMat, 1});
    if (const auto drawer = object->GetComponent<HairDepthDrawer>()) drawer->RefreshMaterials();  // it has recorded the hair's
    SetCurColorByAlpha(0);

    object->transform().SetParent(skeletonRoot);
    TransformEx::ResetValue(object->transform());
    return true;
}

void HairDyeHightLightShowComp::DestroyView()
{
    DestroyLater(std::exchange(instanceMat, nullptr).Get());
    if (copy) DestroyLater(&copy->gameObject());
    SharedAssets::Unload(std::exchange(loadMat, nullptr));
    copy = hairSkinnedMesh = nullptr;
    curAlpha = 0;
    isActiveShow = false;
}

void HairDyeHightLightShowComp::SetShowIndex(int index)
{
    if (!instanceMat) return;
    const auto area = static_cast<float>(index);
    const float kept = instanceMat->GetVector(dyeMaskId).z;
    // Eight bands fill 0 to 1: index 3 gives the range 0.25 to 0.375, with 3 in the last
    // component.
    instanceMat->SetVector(dyeMaskId,
                           index == 0 ? Vector4{0, 1, kept, 0} : Vector4{(area - 1) * AreaWidth, area * AreaWidth, kept, area});
    curAlpha = 0;
    isActiveShow = true;
    // A finished pulse leaves the speed negative, and with that the next one would end on its
    // first tick.
    blinkSpeed = std::abs(blinkSpeed);
    SetCurColorByAlpha(0);
}

void HairDyeHightLightShowComp::SetHairHightLightColor(const Color& color)
{
    // The alpha belongs to the pulse, which writes it back on its next tick.
    if (instanceMat) instanceMat->SetColor(areaColorId, color.WithAlpha(0));
}

void HairDyeHightLightShowComp::SetCurColorByAlpha(float alpha)
{
    if (!instanceMat) return;
    instanceMat->SetColor(areaColorId, instanceMat->GetColor(areaColorId).WithAlpha(alpha));
    // The copy hangs under the skeleton, not the hair, so hiding the hair must be passed on to it
    // here.
    const bool isHairShown = hairSkinnedMesh && hairSkinnedMesh->enabled() && hairSkinnedMesh->gameObject().activeInHierarchy();
    if (copy) copy->SetEnabled(isHairShown && !Mathx::Approximately(alpha, 0));
}

void HairDyeHightLightShowComp::LateUpdate()
{
    if (copy && !hairSkinnedMesh) return DestroyView();
    if (!isActiveShow) return;
    curAlpha += blinkSpeed * Time::deltaTime;
    // Comes before the write, so that the last one carries exactly 0 and disables the copy.
    if (curAlpha <= 0) {
        curAlpha = 0;
        isActiveShow = false;
    }
    SetCurColorByAlpha(curAlpha);
    if (curAlpha > maxAlpha) {
        curAlpha = maxAlpha;
        blinkSpeed = -blinkSpeed;
    }
}

}
