#pragma once

#include "character/render/drawers/camera_commands.h"
#include "character/render/materials.h"

namespace Draxen::Face
{
class SeparableSSS;
}

namespace Draxen::Game
{

/// The texture "_SSS_Mask", which tells the scattering effect where the skin of the player's models is. All views share it. Its
/// draws are recorded only in a frame in which it is rebuilt.
class SSSMask
{
public:
    static SSSMask& instance();

    inline static bool sssMaskSwitch = true;  // allows the mask at all
    inline static bool isRecording = false;   // it was rebuilt in this frame, so each view adds its skin

    static bool MaterialNeedSSSMask(const Material* material) { return KindOf(material) == ShaderKind::Skin; }

    /// Switches the mask on or off, or rebuilds it. In player mode it is rebuilt every frame.
    void BeginFrame(bool isInPlayer);
    bool CheckSSSMaskSizeChanged() const;

    void Record(Renderer& renderer, const Materials& materials);
    void RecordScene();  // every skinned renderer, for all views at once
    void Publish();

private:
    bool IsWanted();
    void SwitchOff();
    bool Rebuild();
    void ReleaseTexture();

    CameraCommands commands{"SSSMaskCommandBuffer ", CameraEvent::AfterForwardOpaque};
    PassCache passes{"SSSMaskPass", "Caster"};
    Ref<Camera> camera;
    Ref<Face::SeparableSSS> scattering;
    Ref<RenderTexture> texture;
    std::vector<Ref<SkinnedMeshRenderer>> sceneSkins;  // kept for its storage
};

}
