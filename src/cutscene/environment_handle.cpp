/*
 * Keeps the list of registered environments, whose last entry is the current one, and carries out
 * the camera, interface and post-processing changes of their sets. Callers get a set through a
 * handle, or through `Peek` when they have none, and change the world by it. `UnRegister` takes
 * the handle off the list and disposes its sets. The second camera and the volume are made when
 * they are first asked for, so a set that is never used leaves nothing to destroy.
 */
#include "cutscene/environment_handle.h"

#include "cutscene/story_utils.h"
#include "host/assets/instantiate.h"
#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/ui/canvas.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/effects/masking_effects.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/runtime_utilities.h"

namespace Draxen::StoryTelling
{

using namespace PostProcessing;

// ---- The registered handles

static std::vector<Held<EnvironmentHandle>>& EnvList()
{
    // Never freed, so the handles aren't released among the other statics when the program exits.
    static auto& list = *new std::vector<Held<EnvironmentHandle>>;
    return list;
}

Ref<EnvironmentHandle> EnvironmentHandle::Register(Transform* root, Held<CameraSet> cameraSet, Held<UserInterfaceSet> uiSet,
                                                   Held<WeatherSet> weatherSet, Held<PostProcessingSet> ppsSet)
{
    const auto handle = Make<EnvironmentHandle>();
    handle->root = root;
    handle->cameraSet = std::move(cameraSet);
    handle->uiSet = std::move(uiSet);
    handle->weatherSet = std::move(weatherSet);
    handle->ppsSet = std::move(ppsSet);
    EnvList().push_back(handle);
    return handle;
}

void EnvironmentHandle::UnRegister(Ref<EnvironmentHandle> handle)
{
    if (!handle) return;
    const Held<EnvironmentHandle> leaving(handle);
    // Leaves the list before its sets are disposed: the weather set then looks through the list
    // for a successor and must not meet its own handle. `leaving` keeps the handle alive until the
    // end.
    std::erase(EnvList(), leaving);
    leaving->root = nullptr;
    if (leaving->cameraSet) leaving->cameraSet->Dispose();
    if (leaving->uiSet) leaving->uiSet->Dispose();
    if (leaving->weatherSet) leaving->weatherSet->Dispose();
    if (leaving->ppsSet) leaving->ppsSet->Dispose();
}

Ref<EnvironmentHandle> EnvironmentHandle::Peek()
{
    // The default has no root, so `LastWeather` passes over it, and its camera is looked up in
    // `GetCamera`. Its weather and post-processing sets change nothing until they are used.
    if (EnvList().empty()) {
        Register(nullptr, Make<CameraSet>(nullptr), Make<UserInterfaceSet>(nullptr), Make<WeatherSet>(nullptr),
                 Make<PostProcessingSet>(nullptr));
    }
    return EnvList().back();
}

/// A scene change replaces the world's camera.
Ref<EnvironmentHandle::CameraSet> EnvironmentHandle::GetCamera(const Ref<EnvironmentHandle>& env)
{
    const Ref<CameraSet> cameras = OrCurrent(env).cameraSet;
    if (cameras && !cameras->camera) cameras->camera = Camera::Main();
    return cameras;
}

// Goes from the latest to the oldest, the default included. Each call shortens the list, which
// ends the loop.
void EnvironmentHandle::UnRegisterAll()
{
    while (!EnvList().empty()) UnRegister(EnvList().back());
}

Ref<EnvironmentHandle::WeatherSet> EnvironmentHandle::LastWeather()
{
    // Counts down without passing below zero: for three handles `i` is 2, 1 and 0. A set that has
    // gone back to the game's weather is skipped, so an older cutscene may be the answer.
    for (size_t i = EnvList().size(); i-- > 0;) {
        const EnvironmentHandle& handle = *EnvList()[i];
        if (handle.root && handle.weatherSet && handle.weatherSet->isInUse) return handle.weatherSet;
    }
    return nullptr;
}

// ---- Camera and interface

Ref<Camera> EnvironmentHandle::CameraSet::InitSecondCamera()
{
    constexpr int offScreenDisplay = 12;
    if (secondCamera) DestroyNow(&secondCamera->gameObject());
    if (!camera) return secondCamera;

    const Ref<GameObject> object = GameObject::Create("SecondCamera");
    object->hideFlags = HideFlags::NotSaved;
    // Survives a change of scene, so the set has to destroy it itself, in `Dispose` or before
    // making the next one.
    Scenes::KeepAcrossLoads(object.Get());
    secondCamera = object->AddComponent<Camera>();
    CopyCamera(*camera, *secondCamera);
    secondCamera->targetDisplay = offScreenDisplay;
    return secondCamera;
}

void EnvironmentHandle::CameraSet::CopyCamera(const Camera& source, Camera& target)
{
    target.transform().SetPositionAndRotation(source.transform().position(), source.transform().rotation());
    target.nearClip = source.nearClip;
    target.farClip = source.farClip;
    target.fieldOfView = source.fieldOfView;
    target.cullingMask = source.cullingMask;
    target.kind = source.kind;
    // Set after the planes and the field of view, so that the source's own matrix is what remains,
    // even if it doesn't follow from them.
    target.SetProjectionMatrix(source.projectionMatrix());
    target.backgroundColor = source.backgroundColor;
    target.useOcclusionCulling = source.useOcclusionCulling;
    target.allowHdr = source.allowHdr;
    target.allowMsaa = source.allowMsaa;
}

void EnvironmentHandle::CameraSet::Dispose()
{
    // The world's camera is only borrowed and stays.
    Utils::DeleteObjectOf(secondCamera);
}

void EnvironmentHandle::UserInterfaceSet::Dispose()
{
    // The canvas belongs to the set from the constructor on and ends with it.
    Utils::DeleteObjectOf(std::exchange(canvas, nullptr));
}

// ---- Post-processing

EnvironmentHandle::PostProcessingSet::PostProcessingSet(PostProcessProfile* profile)
{
    if (profile) Switch(profile, 0);
}

/// The volume gets copies of the profile's settings: the asset has to be there, unchanged, for the next playback.
void EnvironmentHandle::PostProcessingSet::Switch(PostProcessProfile* profile, float fadeTime)
{
    // `OwnProfile` calls this before every change, so an existing volume must stay, or the earlier
    // changes would be lost.
    if (ppv) return;
    std::vector<Ref<PostProcessEffectSettings>> copies;
    if (profile) {
        for (const auto& effect : profile->settings) {
            if (effect) copies.push_back(Instantiate(effect.Get()));
        }
    }
    // Without a profile the list is empty, and the volume starts with no effects. The `Modify`
    // methods add the ones they need.
    ppv = PostProcessManager::instance().QuickVolume(PostProcessPriority::TIMELINE, copies);
}

PostProcessProfile& EnvironmentHandle::PostProcessingSet::OwnProfile()
{
    Switch(nullptr, 0);
    return *ppv->profile();
}

void EnvironmentHandle::PostProcessingSet::ModifyBloom(const PostProcessAnimationAdapter::BloomModel& model)
{
    // Works on the volume's copy: an effect that the profile already had is overridden, a lacking
    // one is added first. The other four do the same for their effects.
    OwnProfile().GetOrAddSettings<Bloom>()->OverrideWithAnimation(model);
}

void EnvironmentHandle::PostProcessingSet::ModifyDof(const PostProcessAnimationAdapter::DepthOfFieldModel& model)
{
    OwnProfile().GetOrAddSettings<DepthOfField>()->OverrideWithAnimation(model);
}

void EnvironmentHandle::PostProcessingSet::ModifyLut(const PostProcessAnimationAdapter::LutModel& model)
{
    OwnProfile().GetOrAddSettings<Lut>()->OverrideWithAnimation(model);
}

void EnvironmentHandle::PostProcessingSet::ModifyColorFilter(const PostProcessAnimationAdapter::ColorFilterModel& model)
{
    OwnProfile().GetOrAddSettings<ColorFilter>()->OverrideWithAnimation(model);
}

void EnvironmentHandle::PostProcessingSet::ModifyStencil(const PostProcessAnimationAdapter::StencilModel& model)
{
    OwnProfile().GetOrAddSettings<Stencil>()->OverrideWithAnimation(model);
}

void EnvironmentHandle::PostProcessingSet::Dispose()
{
    // With the field empty, a later change would make a new volume instead of writing to the
    // destroyed one.
    RuntimeUtilities::DestroyVolume(std::exchange(ppv, nullptr), true, true);
}

}
