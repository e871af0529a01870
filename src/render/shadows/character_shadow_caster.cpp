/*
 * Renders one character into a depth texture of its own and publishes that texture, its matrix and
 * its bias as shader globals. CommonUpdate drives the work: TryInit creates or looks up what is
 * still missing, the camera is placed along the light, and UpdateMatrix hands the result to the
 * shaders. The listed renderers are marked through their property blocks, so the mark has to come
 * off again when the list changes or the caster ends. DestroyView undoes the whole setup and calls
 * for the default shadow again.
 */
#include "render/shadows/character_shadow_caster.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "character/lighting/light_manager.h"
#include "host/device/log.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/quality/quality_manager.h"
#include "render/shadows/depth_caster.h"
#include "render/shadows/shadow_manager.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

// There is no custom type for four samples, so SAMPLE_4 shares the one for eight. Levels not named
// here get the 36 type.
static SOFT_SHADOW_TYPE CustomTypeOf(Quality::CharacterSoftShadowLevel level)
{
    using enum Quality::CharacterSoftShadowLevel;
    switch (level) {
        case SAMPLE_12: return SOFT_SHADOW_TYPE::SOFT_SHADOW_CUSTOM_TYPE_12;
        case SAMPLE_8:
        case SAMPLE_4: return SOFT_SHADOW_TYPE::SOFT_SHADOW_CUSTOM_TYPE_8;
        default: return SOFT_SHADOW_TYPE::SOFT_SHADOW_CUSTOM_TYPE_36;
    }
}

// Creates no texture or camera yet; both wait for the first update. A size below 16, also 0 or a
// negative one, is raised to 16.
CharacterShadowCasterData::CharacterShadowCasterData(const ShadowData& data, int textureSize, Transform& target, bool isNPCLayer,
                                                     std::vector<Ref<Renderer>> renderers)
    : curData(data), textureSize(std::max(textureSize, 16)), targetTran(&target), isNPCLayer(isNPCLayer),
      allRenderers(std::move(renderers))
{}

// Fills in only what is still null, so it can run on each update and pick up a light or world
// camera that appears later. The texture comes before the camera, which takes it as its target.
bool CharacterShadowCasterData::TryInit()
{
    if (!targetTran) return false;
    if (!depthTexture) InitDepthTexture();
    if (!depthCam) InitDepthCamera();
    if (!mainLight && AppFacade::lightManager) mainLight = AppFacade::lightManager->target;
    if (!worldCam) worldCam = CameraManager::worldCamera();
    return mainLight && worldCam;
}

void CharacterShadowCasterData::InitDepthTexture()
{
    // Borrowed from the temporary pool, so DestroyView has to return it and not destroy it.
    depthTexture = RenderTexture::GetTemporary(textureSize, textureSize, 16, RenderTextureFormat::Depth, true);
    depthTexture->name = depthTextureName;
    depthTexture->wrapMode = TextureWrap::Clamp;
    depthTexture->filterMode = FilterMode::Point;
}

void CharacterShadowCasterData::InitDepthCamera()
{
    depthCam = Shadows::CreateDepthCamera(casterGOName, depthTexture, 0.5f, curData.farClipPlane);
    depthCam->cullingMask = LayerDefine::MaskOf(isNPCLayer ? LayerDefine::LAYER_NPC : LayerDefine::LAYER_MAIN_PLAYER);
    // Replaces the -999 set by CreateDepthCamera. Cameras draw in ascending depth, so the map is
    // ready before those with a higher value.
    depthCam->depth = -10000;
    if (const Ref<Shader> shader = ResourcesManager::LoadShader("Hidden/CharacterDepth"))
        depthCam->SetReplacementShader(shader.Get(), "ObjectType");
    else
        Log::Write(LogType::Error, "Hidden / CharacterDepth 丢失！");
    // CreateDepthCamera hands the camera over disabled; it goes on once mask, depth and shader are
    // set.
    depthCam->SetEnabled(true);
}

void CharacterShadowCasterData::CommonUpdate()
{
    if (!TryInit()) return;
    const Vector3 target = targetTran->position();
    const float near = curData.closetCameraDis, far = curData.farCameraDis;
    const float distance = Mathx::Clamp(Vector3::Distance(worldCam->transform().position(), target), near, near + far);
    // With near 2 and far 10, a camera 6 away gives (6 - 2) / (10 - 2) = 0.5, halfway between the
    // closest and the far settings. Equal values would divide by zero, so they use the closest
    // settings.
    const float farness = far != near ? Mathx::Clamp01((distance - near) / (far - near)) : 0;

    constexpr float radius = 1;  // from the character towards the light
    const Vector3 direction = mainLight->customShadowDirection;
    const Quaternion rotation = Quaternion::LookRotation(direction);
    const Vector3 offset = Vector3::Lerp(curData.closetOffset, curData.farOffset, farness);
    depthCam->orthographicSize = Mathx::Lerp(curData.closetSize, curData.farSize, farness);
    // Steps back one unit against the light and looks along it. The offset is turned by the same
    // rotation, so it shifts the frame in the light's own axes and not in the world's.
    depthCam->transform().SetPositionAndRotation(target - direction * radius + rotation * offset, rotation);
    // Comes last, because the matrix is read from the camera as it has just been sized and placed.
    UpdateMatrix(Mathx::Lerp(curData.closetShadowBias, curData.farShadowBias, farness));
}

void CharacterShadowCasterData::UpdateMatrix(float bias)
{
    // Halves and then adds 0.5, so clip coordinates from -1 to 1 become texture coordinates from 0
    // to 1: -1 gives 0, and 0 gives 0.5.
    static const Matrix4 clipToTexture = Matrix4::Placement(Vector3::One * 0.5f, {}, Vector3::One * 0.5f);
    ShaderGlobals::SetMatrix("_CustomShadowMatrix"_id, clipToTexture * depthCam->projectionMatrix() * depthCam->worldToCamera());
    ShaderGlobals::SetTexture("_CustomShadowTex"_id, depthTexture.Get());
    ShaderGlobals::SetFloat("_CustomShadowBias"_id, bias);
    ShaderGlobals::SetVector("_CharacterGlobalParams"_id, {1, 0, 0, 0});
    ShadowManager::UpdateCharacterShadowSoftness(curData.shadowSoftness);

    const SOFT_SHADOW_TYPE type = CustomTypeOf(AppFacade::qualityManager->GetCloseSoftShadowLevel());
    // Written on each update, so a changed quality level and newly set renderers need no separate
    // notice.
    for (const Ref<Renderer>& renderer : allRenderers) {
        if (renderer) renderer->EditBlock().SetInt("_SoftShadowType"_id, static_cast<int>(type));
    }
}

void CharacterShadowCasterData::SetRenderers(std::vector<Ref<Renderer>> renderers)
{
    // The new list is stored first and the loop runs over the old one. A renderer in both loses
    // its mark here and gets it back at the next UpdateMatrix.
    for (const Ref<Renderer>& renderer : std::exchange(allRenderers, std::move(renderers))) {
        if (renderer) renderer->EditBlock().RemoveNumbers("_SoftShadowType"_id);
    }
}

void CharacterShadowCasterData::DestroyView()
{
    Shadows::DestroyDepthCamera(depthCam);
    ReturnToPool(depthTexture);
    SetRenderers({});
    ShadowManager::SetNotCustomSoftShadowSampleByLevel(true);
    ShadowManager::UpdateDefaultShadow();
}

}
