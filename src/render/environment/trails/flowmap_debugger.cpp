/*
 * Splits the trail's texture into two pictures and shows them in an immediate-mode panel. `Start`
 * makes one target for each channel, `Update` redraws both through the debug shader, and `OnGui`
 * shows them or an error. The three share `channels`, `material_` and `loadShaderFailed`. Closing
 * the panel destroys its object, and `OnDestroy` then releases what the panel made.
 */
#include "render/environment/trails/flowmap_debugger.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/scenes.h"
#include "host/ui/debug_gui.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/owned_resources.h"
#include "resources/resources_manager.h"

namespace Draxen
{

static constexpr char SHADER_NAME[] = "Hidden/Velmara Shaders/Util/FlowmapDebugger", TITLE_STRING[] = "Flowmap Debugger";
static constexpr float BoxWidth = 640, BoxHeight = 320, Padding = 20, PictureSide = 256;

static GuiStyle Large(GuiStyle style)
{
    style.fontSize = 28;
    return style;
}

void FlowmapDebugger::OpenFlowmapDebugger()
{
    const Ref<GameObject> panel = GameObject::Create(TITLE_STRING);
    Scenes::KeepAcrossLoads(panel.Get());
    panel->AddComponent<FlowmapDebugger>();
}

Ref<Material> FlowmapDebugger::material()
{
    if (material_) return material_;
    // Tried again at each call until it succeeds, so the error goes away once the shader can be
    // loaded.
    if (const Ref<Shader> shader = Manager::ResourcesManager::LoadShader(SHADER_NAME)) material_ = New<Material>(shader.Get());
    loadShaderFailed = !material_;
    return material_;
}

void FlowmapDebugger::Start()
{
    const auto flowmap = FlowmapComponent::TryGetInstance();
    // Read once: a later change of the trail's resolution doesn't resize the channels.
    const int size = flowmap ? flowmap->flowmapResolution : 256;
    for (size_t i = 0; i < channels.size(); ++i) {
        channels[i] = New<RenderTexture>(size, size, 0, RenderTextureFormat::ARGB32, true);
        channels[i]->name = Format("flowmap debugger channel {0} {1}x{1}", "RG"[i], size);
    }
}

void FlowmapDebugger::Update()
{
    if (!material()) return;
    // With no source given, the pass number alone tells the two draws apart, so the shader's
    // passes must keep the order of `channels`.
    for (int pass = 0; pass < std::ssize(channels); ++pass) Graphics::Blit(nullptr, channels[pass].Get(), material_.Get(), pass);
}

void FlowmapDebugger::OnGui()
{
    // `error` is copied before `box` is centred, so it keeps the skin's alignment.
    GuiStyle box = Large(DebugGui::skin().textField), error = box;
    const GuiStyle button = Large(DebugGui::skin().button);
    box.alignment = TextAnchor::UpperCenter;
    error.textColor = Color::Red;

    constexpr float Top = Padding * 1.5f;
    DebugGui::Box({0, 0, BoxWidth, BoxHeight}, TITLE_STRING, &box);
    if (loadShaderFailed) {
        DebugGui::TextField({Padding, Top, 600, 40}, "Load Debug Shader Failed", &error);
    } else {
        DebugGui::Picture({Padding, Top, PictureSide, PictureSide}, channels[0].Get());
        // Starts at 256 + 40 = 296 and ends at 552, within the box's 640.
        DebugGui::Picture({PictureSide + 2 * Padding, Top, PictureSide, PictureSide}, channels[1].Get());
    }
    if (DebugGui::Button({BoxWidth, 0, BoxWidth / 10, BoxWidth / 10}, "X", &button)) DestroyLater(&gameObject());
}

void FlowmapDebugger::OnDestroy()
{
    DestroyOwned(material_);
    for (Ref<RenderTexture>& channel : channels) DestroyOwned(channel);
}

void FlowmapDebugger::Describe(TypeBuilder<FlowmapDebugger>& t)
{
    t.Name("FlowmapDebugger").Base<Component>();
}

static const Registered<FlowmapDebugger> registered;

}
