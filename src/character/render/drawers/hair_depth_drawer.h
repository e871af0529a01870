#pragma once

#include "character/render/drawers/camera_commands.h"
#include "entities/names.h"
#include "host/scene/component.h"

namespace Draxen::Game
{

/// Draws the depth of the hair and fur on its object before the transparent pass, for every camera that sees them.
class HairDepthDrawer : public Component
{
public:
    enum class PreDepthType { NONE, HAIR, FUR };

    static Ref<HairDepthDrawer> CreateHairDepthDrawer(Renderer* renderer);  // or finds the existing one
    static PreDepthType MaterialNeedDepth(const Material* material);
    static bool IsHair(const Material* material);

    void InitHairDressMask(const Renderer& renderer);
    void SetHairDepthDrawOn(bool enabled);  // fur is always drawn
    void RefreshMaterials();

    Ref<ShaderView> shaderView;  // without one the renderer's own materials are drawn
    int hairDressMask = -1;      // a bit for each slot that holds an accessory; -1 until computed
    bool hideHairDress = false;

    static void Describe(TypeBuilder<HairDepthDrawer>& t);

protected:
    void OnEnable() override;
    void OnDisable() override { commands.Release(); }
    void Update() override { commands.Detach(); }  // the cameras that still see it attach it again
    void OnWillRenderObject() override;

private:
    CameraCommands commands{"HairDepthCommandBuffer", CameraEvent::AfterForwardOpaque};
    Ref<Renderer> renderer;
    bool hairDepthDrawOn = true;
};

}
