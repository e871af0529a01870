#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/scene/component.h"
#include "ui/effects/panels/texture_pair.h"

namespace Draxen
{

namespace Manager
{
class UILitManager;
}

/// Draws the light and shadow volumes of a screen into a small texture for its materials, and aims the interface's light.
class UIGodrayRender : public Component
{
public:
    static constexpr int NoVolume = -1;
    inline static bool uiGodrayEnabled = false;  // by the quality settings

    int RTFraction = 4;  // the canvas is so many times as large as the texture
    Vector2Int RTSize;
    bool separateLight = false;  // light and shadow go to a channel each
    bool doubleBuffer = false;   // draws every other frame, and blends
    bool effectSupported = true;
    std::string target;  // the child that the light shines at
    Ref<Material> RenderMat, BkgMat;
    Vector2 initPos{0, -0.5f}, constPos{0, 0.5f};  // from the target: where the light comes from, and where it rests
    float CamDis = 2;

    void Init();  // runs once, at the start or for the first volume
    int AddVolume(Mesh* mesh, Material* material, const Matrix4& transform, bool lightMesh);
    void UpdateVolume(Mesh* mesh, Material* material, const Matrix4& transform, int id);  // leaves it disabled
    void EnableVolume(int id, bool enable);
    Vector3 Pos2Angle(Vector2 pos) const;
    void InitAngle(Vector2 size);
    void RenderVolumes();
    void CheckCommandBuffer();

    static void Describe(TypeBuilder<UIGodrayRender>& t);

protected:
    void Start() override { Init(); }
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    struct LightVolume {
        Ref<Mesh> mesh;
        Ref<Material> material;
        Matrix4 transform;
        bool enabled = false;
    };

    const UIGodrayRender* SharerOf(Ref<Material> UIGodrayRender::* material) const;
    bool HasVolume(int id) const { return effectSupported && id >= 0 && id < std::ssize(lightVolumes); }
    void CreateTextures();
    void SwitchOff();
    void FixLight(Vector3 angle, Vector2 position);

    Ref<Camera> uiCamera;
    Ref<Manager::UILitManager> gyro;
    Game::CameraCommands commands{"UI God Ray", CameraEvent::BeforeForwardOpaque};
    TexturePair textures;
    std::vector<LightVolume> lightVolumes;  // by id
    Vector3 constAngle;
    bool initialized = false, angleInitialized = false, sourceGiven = false, hasBuffer = false, restsThisFrame = true;

    inline static std::vector<UIGodrayRender*> open, shown;  // they may end in any order
    // As they were before this screen.
    Vector3 defaultAngle;
    Vector2 defaultPos;
    float bkgBrightness = 0, renderBrightness = 0;
};

}
