#pragma once

#include "character/render/drawers/camera_commands.h"
#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Utility
{

/// Outlines a selected object while the world camera shows its layer. Renderers that are added after `Awake` get no outline.
class SelectOutline : public Component
{
public:
    static constexpr std::string_view OutlineShaderName = "Velmara Shaders/SceneProp/SelectOutline";

    Color outlineColor = Color::Green;
    float outlineWidth = 4;
    int outlineGroup = 1;  // sent as 1 to 255

    void UpdateProperties();
    void UpdateCommandbuffer();

    static void Describe(TypeBuilder<SelectOutline>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override { commands.Release(); }
    void OnDestroy() override;

private:
    void RecordDraws();

    Ref<Material> outlineMaterial;
    Game::CameraCommands commands{"SelectOutlineCommandbuffer", CameraEvent::AfterForwardAlpha};
    std::vector<Ref<Renderer>> renderers;
};

}
