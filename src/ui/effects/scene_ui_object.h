#pragma once

#include "app/base_manager.h"
#include "character/render/drawers/camera_commands.h"
#include "core/engine/current.h"
#include "host/maths/values.h"

namespace Draxen::SceneUI
{

enum class FurShaderType : int { None, FurHD, Fur, FurLOD1, FurLOD2 };

/// Shows objects of the world in front of a panel: the world camera draws the panel, clears depth, and draws them again.
class SceneUIObject : public DZ::Core::DZBehaviour
{
public:
    Vector2 silhouetteOffset{0.016f, 0.016f};
    Color silhouetteColor{0, 0, 0, 0.6f};

    static Ref<SceneUIObject> CreateUIObject(Transform* ui, GameObject* go, bool shadow);
    static void ClearStaticAssets();

    void StartRendereringInUI();
    void EndRendereringInUI() { SetEnabled(false); }
    void SetCamera(Camera* camera);
    void SetUIObjects(std::vector<Ref<GameObject>> objects) { rootObjs = std::move(objects); }
    void SetSilhouetteActive(bool value);

    static void Describe(TypeBuilder<SceneUIObject>& t);

protected:
    void OnAttached() override { SetEnabled(false); }  // it draws when it is told to
    void OnEnable() override { drawing.Join(this); }
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    friend Current<SceneUIObject>;
    struct RenderUnit {
        Renderer* renderer;  // valid within the frame
        Material* material;
        int submeshID, preDepthPass;
        FurShaderType furShaderType;
    };

    void OnCurrent();  // has the world's camera show the interface, too
    void TakePanel(Transform* panel);
    void PlaceCanvas() const;
    void RefreshRenderUnits();
    void AddUnit(Renderer& renderer, Material& material, int slot);
    void DrawSilhouette();
    void DrawUnits();

    inline static Current<SceneUIObject> drawing;
    inline static Ref<GameObject> canvasPrefab;
    Ref<GameObject> canvas, place;  // `place` stands in for the panel among its siblings
    Ref<Transform> ui;
    Ref<Camera> cam;
    std::vector<Ref<GameObject>> rootObjs;
    std::vector<Ref<Renderer>> renderers;
    std::vector<RenderUnit> units, hairDepthUnits, furDepthUnits;
    Game::CameraCommands commands{"Scene UI Command Buffer", CameraEvent::AfterForwardAlpha};
    Ref<Material> clearDepthMaterial, silhouetteMaterial;
    bool silhouetteEnabled = false;
};

}
