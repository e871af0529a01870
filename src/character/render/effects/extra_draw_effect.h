#pragma once

#include "character/render/drawers/camera_commands.h"
#include "character/render/effects/model_effect.h"

#include <list>

namespace Draxen::Game
{

/// A private copy of a loaded material, whose alpha follows a fade. It gives back both the copy and the load.
class ExtraMaterial final : public ModelEffect
{
public:
    explicit ExtraMaterial(const Ref<Material>& loaded);
    ExtraMaterial(const ExtraMaterial&) = delete;
    ~ExtraMaterial() override;

    Material* material() const { return instance.Get(); }
    void ApplyFade() const;

private:
    Ref<Material> sharedMaterial, instance;
};

/// Draws submeshes of one character a second time, with other materials.
class ExtraDrawEffect
{
public:
    /// Replaces a pass of the same renderer, path and submesh. False without a world camera or the material.
    bool AddMaterial(Renderer* renderer, std::string_view materialPath, int submeshId, float fadeIn);
    void RemoveMaterial(Renderer* renderer, std::string_view materialPath, int submeshId, float fadeOut);
    void RemoveRenderer(const Ref<Renderer>& renderer);  // at once
    void UpdateTick(float deltaTime);

private:
    struct DrawTaskKey {
        Ref<Renderer> renderer;
        std::string material;
        int submeshId;

        bool operator==(const DrawTaskKey&) const = default;
    };
    struct DrawTask {
        DrawTask(DrawTaskKey key, const Ref<Material>& loaded) : key(std::move(key)), material(loaded) {}

        DrawTaskKey key;
        ExtraMaterial material;
        CameraCommands commands{"ExtraDraw", CameraEvent::BeforeForwardAlpha};
    };

    std::list<DrawTask> tasks;
};

}
