#include "ui/effects/scene_ui_object.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/const/res_const.h"
#include "app/const/shader_config_data.h"
#include "camera/camera_manager.h"
#include "camera/layer_mask_controller.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_scaler.h"
#include "render/owned_resources.h"
#include "render/postprocess/runtime_utilities.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"

namespace Draxen::SceneUI
{

using Const::ShaderConfigData;

static constexpr int LastSilhouetteQueue = 2449, LastOpaqueQueue = 2500;
// The number is the last shell pass to draw, counted from 1: FurHD draws passes 1 to 15, FurLOD2
// only pass 1, and None no shell at all.
static constexpr int FurShellPasses[] = {0, 15, 7, 3, 1};  // by `FurShaderType`

/// Null while the shader is missing.
static Material* CreateOnce(Ref<Material>& material, std::string_view shaderName)
{
    // A failed lookup is repeated on the next call, so a shader that arrives late is still picked
    // up.
    if (!material && AppFacade::resManager) {
        if (const Ref<Shader> shader = AppFacade::resManager->GetShaderByName(shaderName)) material = New<Material>(shader.Get());
    }
    return material.Get();
}

static FurShaderType FurTypeOf(const Shader& shader)
{
    const Ref<ShaderConfigData> config = ShaderConfigData::instance();
    // A fur shader that matches none of the four configured names also ends as None and is then
    // drawn like an ordinary material.
    if (!config || !ShaderConfigData::IsFur(shader)) return FurShaderType::None;
    if (shader.name == config->furHDShader) return FurShaderType::FurHD;
    if (shader.name == config->fur1Shader) return FurShaderType::Fur;
    if (shader.name == config->fur2Shader) return FurShaderType::FurLOD1;
    return shader.name == config->fur3Shader ? FurShaderType::FurLOD2 : FurShaderType::None;
}

// The camera has to be set before TakePanel, which does nothing without one and then leaves the
// panel where it was. The new object is still disabled when it is returned.
Ref<SceneUIObject> SceneUIObject::CreateUIObject(Transform* ui, GameObject* go, bool shadow)
{
    const Ref<SceneUIObject> object = GameObject::Create("SceneUIObject")->AddComponent<SceneUIObject>();
    object->SetCamera(Manager::CameraManager::worldCamera().Get());
    object->SetUIObjects({go});
    object->SetSilhouetteActive(shadow);
    object->TakePanel(ui);
    return object;
}

void SceneUIObject::TakePanel(Transform* panel)
{
    if (!cam || !SharedAssets::LoadOnce(canvasPrefab, Const::ResUIConst::UI_SCENE_UI_OBJECT_CANVAS_PREFAB)) return;
    canvas = Instantiate(canvasPrefab.Get());
    canvas->GetComponent<Canvas>()->worldCamera = cam;
    if ((ui = panel) && ui->parent()) {
        place = GameObject::Create("SceneUIObjectPlace");
        place->transform().SetParent(ui->parent(), false);
        place->transform().SetSiblingIndex(ui->siblingIndex());
    }
    PlaceCanvas();
    if (ui) ui->SetParent(&canvas->transform(), false);
}

void SceneUIObject::ClearStaticAssets()
{
    SharedAssets::Unload(std::exchange(canvasPrefab, nullptr));
}

/// In every frame, after the scripts: a close shot changes the near plane, and a turned window the interface's scale.
void SceneUIObject::PlaceCanvas() const
{
    if (!canvas || !cam) return;
    const auto own = canvas->GetComponent<Canvas>();
    own->SetEnabled(IsActiveAndEnabled());  // else it would take touches unseen
    // Just behind the near plane, where the canvas is not clipped and little of the scene can come
    // before it: a near plane of 0.3 gives 0.31.
    own->planeDistance = cam->nearClip + 0.01f;
    const auto home = place ? place->InParents<Canvas>(true) : nullptr;
    const auto scaler = canvas->GetComponent<CanvasScaler>();
    if (!home || !scaler) return;
    scaler->uiScaleMode = ScaleMode::ConstantPixelSize;
    // Keeps the panel as many units wide as at home. With a home scale of 1.5 and widths of 1280
    // here and 1920 there, the factor is 1.5 * 1280 / 1920 = 1.
    scaler->scaleFactor = home->scaleFactor() * own->pixelRect().width / home->pixelRect().width;  // the scene's pixels
}

void SceneUIObject::StartRendereringInUI()
{
    if (!cam || rootObjs.empty()) return;
    // Enabling an enabled component would not run OnEnable again, so the layer is claimed
    // directly.
    if (IsActiveAndEnabled())
        OnCurrent();  // a cutscene may have hidden the layer since
    else
        SetEnabled(true);
}

void SceneUIObject::OnCurrent()
{
    const int shown = cam ? cam->cullingMask.value | 1 << Const::LayerDefine::LAYER_UI : 0;
    if (cam && AppFacade::cameraManager) AppFacade::cameraManager->ControlLayer(shown, Game::MaskControlID::SceneUI);
}

void SceneUIObject::OnDisable()
{
    // The component no longer counts as enabled here, so this call switches the canvas off.
    PlaceCanvas();
    commands.Release();
    if (AppFacade::cameraManager) AppFacade::cameraManager->UncontrolLayer(Game::MaskControlID::SceneUI);
    drawing.Leave(this);
}

void SceneUIObject::SetCamera(Camera* camera)
{
    // The buffer hangs on the old camera and has to come off before `cam` forgets it.
    if (camera != cam.Get()) commands.Release();
    cam = camera;
}

void SceneUIObject::SetSilhouetteActive(bool value)
{
    silhouetteEnabled = value;
    if (!value) DestroyOwned(silhouetteMaterial);
}

void SceneUIObject::LateUpdate()
{
    PlaceCanvas();
    // The buffer is taken off the camera before it is rewritten and goes back only when complete.
    // The order of recording is the order on screen: depth is cleared so that the scene cannot
    // hide the objects, then the silhouette is drawn, and the objects cover it.
    commands.Detach();
    commands.buffer().Clear();
    RefreshRenderUnits();
    if (Material* clearDepth = CreateOnce(clearDepthMaterial, "Hidden/Util/SceneUIClearDepth"))
        commands.buffer().DrawFull(PostProcessing::RuntimeUtilities::fullscreenTriangle().Get(), clearDepth);
    if (silhouetteEnabled) DrawSilhouette();
    DrawUnits();
    commands.AttachTo(cam.Get());
}

void SceneUIObject::RefreshRenderUnits()
{
    for (auto* list : {&units, &hairDepthUnits, &furDepthUnits}) list->clear();
    for (const Ref<GameObject>& root : rootObjs) {
        if (!root) continue;
        root->Collect(renderers);
        for (const Ref<Renderer>& renderer : renderers) {
            // The material's slot also serves as the submesh index in the draw calls. Empty slots
            // are skipped without shifting the later ones.
            for (int slot = 0; renderer->isPicture() && slot < renderer->materialCount(); ++slot) {
                if (Material* material = renderer->sharedMaterials()[static_cast<size_t>(slot)].Get())
                    AddUnit(*renderer, *material, slot);
            }
        }
    }
    // DrawUnits relies on this order to split opaque from transparent in one walk. The sort is not
    // stable, so units of equal queue may come in either order.
    std::ranges::sort(units, {}, [](const RenderUnit& unit) { return unit.material->renderQueue(); });
}

void SceneUIObject::AddUnit(Renderer& renderer, Material& material, int slot)
{
    const Ref<Shader> shader = material.shader();
    if (!shader) return;
    RenderUnit unit{&renderer, &material, slot, -1, FurTypeOf(*shader)};
    units.push_back(unit);

    const bool isFur = unit.furShaderType != FurShaderType::None;
    if (!isFur && !ShaderConfigData::IsHair(*shader)) return;
    // Hair and fur are in `units` already; this second entry only adds a depth pass. A material
    // without such a pass gets no second entry.
    unit.preDepthPass = material.FindPass("PreDepth");
    if (unit.preDepthPass >= 0) (isFur ? furDepthUnits : hairDepthUnits).push_back(unit);
}

void SceneUIObject::DrawSilhouette()
{
    Material* material = CreateOnce(silhouetteMaterial, "Hidden/Util/SceneUISilhouette");
    if (!material) return;
    material->SetVector("_VertexOffset"_id, {silhouetteOffset.x, silhouetteOffset.y, 0, 0});
    material->SetColor("_Color"_id, silhouetteColor);
    for (const RenderUnit& unit : units) {
        // Materials from queue 2450 upwards cast no silhouette.
        if (unit.material->renderQueue() <= LastSilhouetteQueue)
            commands.buffer().DrawRenderer(unit.renderer, material, unit.submeshID, 0);
    }
}

void SceneUIObject::DrawUnits()
{
    const auto draw = [&](const RenderUnit& unit, int pass) {
        commands.buffer().DrawRenderer(unit.renderer, unit.material, unit.submeshID, pass);
    };
    auto next = units.begin();
    // Pass 0 of everything up to queue 2500 comes first, and `next` then stands at the first
    // transparent unit.
    for (; next != units.end() && next->material->renderQueue() <= LastOpaqueQueue; ++next) draw(*next, 0);
    // Depth of hair and fur is laid down after the opaque units and before the transparent ones,
    // so that it is there when their colour passes are drawn.
    for (const RenderUnit& unit : hairDepthUnits) draw(unit, unit.preDepthPass);
    for (const RenderUnit& unit : furDepthUnits) draw(unit, unit.preDepthPass);
    for (; next != units.end(); ++next) {
        // Transparent fur skips pass 0 and draws its shells instead; for other units the loop
        // below runs zero times.
        if (next->furShaderType == FurShaderType::None) draw(*next, 0);
        for (int pass = 1; pass <= FurShellPasses[static_cast<int>(next->furShaderType)]; ++pass) draw(*next, pass);
    }
}

void SceneUIObject::OnDestroy()
{
    Scenes::VisitRoots([&](GameObject& root) {
        const Ref<SceneUIObject> next = root.GetComponent<SceneUIObject>();  // to which the panel has gone from here
        if (next && canvas && next->place && next->place->transform().parent() == &canvas->transform())
            std::swap(next->place, place), ui = nullptr;
        return false;
    });
    if (ui && place) {
        ui->SetParent(place->transform().parent(), false);  // it stood before the world's camera
        ui->SetSiblingIndex(place->transform().siblingIndex());
    } else if (ui) {
        DestroyLater(&ui->gameObject());
    }
    DestroyOwned(place);
    DestroyOwned(canvas);
    DestroyOwned(silhouetteMaterial);
    DestroyOwned(clearDepthMaterial);
    DZBehaviour::OnDestroy();
}

void SceneUIObject::Describe(TypeBuilder<SceneUIObject>& t)
{
    t.Name("Draxen.SceneUI.SceneUIObject").Base<DZBehaviour>();
    t.Saved("silhouetteOffset", &SceneUIObject::silhouetteOffset);
    t.Saved("silhouetteColor", &SceneUIObject::silhouetteColor);
    t.Method("CreateUIObject", &SceneUIObject::CreateUIObject);
    t.Method("ClearStaticAssets", &SceneUIObject::ClearStaticAssets);
    t.Method("StartRendereringInUI", &SceneUIObject::StartRendereringInUI);
    t.Method("EndRendereringInUI", &SceneUIObject::EndRendereringInUI);
    t.Method("SetCamera", &SceneUIObject::SetCamera);
    t.Method("SetUIObjects", &SceneUIObject::SetUIObjects);
    t.Method("SetSilhouetteActive", &SceneUIObject::SetSilhouetteActive);
}

static const Registered<SceneUIObject> registered;

}
