/*
 * Keeps a list of extra draws, each with its own material copy and command buffer on the world
 * camera. AddMaterial records the draw once; after that UpdateTick advances the fades, follows the
 * camera and drops finished entries. RemoveMaterial only starts a fade-out, so the pass goes away
 * in a later UpdateTick.
 */
#include "character/render/effects/extra_draw_effect.h"

#include "app/const/shader_const.h"
#include "camera/camera_manager.h"
#include "character/render/shader_view.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/scene/game_object.h"
#include "render/shared_assets.h"

namespace Draxen::Game
{

ExtraMaterial::ExtraMaterial(const Ref<Material>& loaded) : sharedMaterial(loaded), instance(ShaderView::GetMaterial(*loaded)) {}

ExtraMaterial::~ExtraMaterial()
{
    SharedAssets::Unload(std::exchange(sharedMaterial, nullptr));
    ShaderView::RecycleMaterial(instance);
}

// The first property found carries the fade: vertex alpha, then alpha, then the alpha of the main
// colour, whose other channels stay. With none of them nothing is written.
void ExtraMaterial::ApplyFade() const
{
    if (!instance) return;
    if (instance->HasProperty(ShaderConst::ID_VERTEXALPHA))
        instance->SetFloat(ShaderConst::ID_VERTEXALPHA, progress);
    else if (instance->HasProperty(ShaderConst::ID_ALPHA))
        instance->SetFloat(ShaderConst::ID_ALPHA, progress);
    else if (instance->HasProperty(ShaderConst::ID_MAINCOLOR))
        instance->SetColor(ShaderConst::ID_MAINCOLOR, instance->GetColor(ShaderConst::ID_MAINCOLOR).WithAlpha(progress));
}

bool ExtraDrawEffect::AddMaterial(Renderer* renderer, std::string_view materialPath, int submeshId, float fadeIn)
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!camera || submeshId < 0) return false;
    // Loaded before the old pass is removed, so a failed load leaves that pass in place.
    const Ref<Material> loaded = SharedAssets::Load<Material>(materialPath);
    if (!loaded) return false;

    const DrawTaskKey key{renderer, std::string(materialPath), submeshId};
    tasks.remove_if([&](const DrawTask& task) { return task.key == key; });
    // Built in place in a list, because ExtraMaterial can be neither copied nor moved.
    DrawTask& task = tasks.emplace_back(key, loaded);
    task.material.StartFadeIn(fadeIn);
    task.material.ApplyFade();
    task.commands.AttachTo(camera.Get());
    task.commands.buffer().DrawRenderer(renderer, task.material.material(), submeshId);
    return true;
}

void ExtraDrawEffect::RemoveMaterial(Renderer* renderer, std::string_view materialPath, int submeshId, float fadeOut)
{
    const auto task = std::ranges::find(tasks, DrawTaskKey{renderer, std::string(materialPath), submeshId}, &DrawTask::key);
    if (task != tasks.end()) task->material.StartFadeOut(fadeOut);
}

void ExtraDrawEffect::RemoveRenderer(const Ref<Renderer>& renderer)
{
    tasks.remove_if([&](const DrawTask& task) { return task.key.renderer == renderer; });
}

void ExtraDrawEffect::UpdateTick(float deltaTime)
{
    for (DrawTask& task : tasks) {
        if (task.material.UpdateTick(deltaTime)) task.material.ApplyFade();
        const Ref<Renderer>& renderer = task.key.renderer;
        // A hidden renderer only takes its commands off the camera; the entry stays and its effect
        // is still ticked.
        if (renderer && renderer->isPicture() && renderer->gameObject().activeInHierarchy())
            task.commands.AttachTo(Manager::CameraManager::worldCamera().Get());
        else
            task.commands.Detach();
    }
    tasks.remove_if([](const DrawTask& task) { return !task.material.active; });
}

}
