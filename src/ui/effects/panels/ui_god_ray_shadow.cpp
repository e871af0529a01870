/*
 * Turns a picture into volumes for the god ray renderer among its parents: a shadow and, unless
 * nolight is set, a light. Both ways of setting up run BaseSetup first, since the mesh needs the
 * rectangle and the volumes need the renderer and the copied materials; mesh and matrix must exist
 * before SetupVolumes hands them over. Afterwards Update looks for a move, a new scale or another
 * canvas size, and refreshes the volumes in the same frame. Hiding disables them and withdraws the
 * picture from the renderer's material.
 */
#include "ui/effects/panels/ui_god_ray_shadow.h"

#include "app/app_facade.h"
#include "app/const/res_const.h"
#include "core/containers/requests.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/image.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "ui/effects/panels/lit_canvas.h"
#include "ui/effects/panels/staggered_grid.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen
{

static constexpr char GridName[] = "Procedural Grid";

static Ref<Material> CopyOf(const Ref<Material>& source, bool spotLight)
{
    if (!source) return nullptr;
    const Ref<Material> copy = New<Material>(*source);
    LitCanvas::SetKeyword(copy.Get(), "_SpotLight", spotLight);
    return copy;
}

void UIGodRayShadow::Start()
{
    if (!gameObject().GetComponent<RawImage>()) InitWithoutRawImage();
}

void UIGodRayShadow::Init(Vector2Int meshSize, Texture* scrTex, Transform*, bool rChannelAsAlpha)
{
    BaseSetup();
    gridsSize = meshSize;
    maskTex = scrTex;
    GenerateMesh();
    UpdateMatrix();
    for (Material* material : {lightMat.Get(), shadowMat.Get()}) {
        if (material && hasMask()) material->SetTexture("_ShadowMap"_id, scrTex);
    }
    SetupVolumes(rChannelAsAlpha);
}

void UIGodRayShadow::InitWithoutRawImage()
{
    BaseSetup();
    if (const Ref<Image> image = gameObject().GetComponent<Image>()) maskTex = image->mainTexture();
    if (!mesh || mesh->name == GridName) GenerateMesh();  // a copy has that of the first one, which ends with it
    UpdateMatrix();
    for (Material* material : {lightMat.Get(), shadowMat.Get()}) {
        // A texture that came with the template is kept here, whereas Init replaces it.
        if (material && hasMask() && !material->GetTexture("_ShadowMap"_id)) material->SetTexture("_ShadowMap"_id, maskTex.Get());
    }
    SetupVolumes(false);
}

void UIGodRayShadow::SetRedChannelAsAlpha(Material* mat, bool flag)
{
    LitCanvas::SetKeyword(mat, "_RChannelAsAlpha", flag);
}

bool UIGodRayShadow::hasMask() const
{
    // A picture up to 3 wide counts as none.
    return maskTex && maskTex->width() > 3;
}

void UIGodRayShadow::BaseSetup()
{
    // A set rect means that this has been done; a second Init must not listen twice or copy the
    // materials again.
    if (rect) return;
    rect = gameObject().rectTransform();
    if (AppFacade::winSizeManager) AppFacade::winSizeManager->onWindowSizeChanged.Add(this, &UIGodRayShadow::UpdatePos);
    render = gameObject().InParents<UIGodrayRender>();
    rawImage = gameObject().GetComponent<RawImage>();
    CopyMaterials();
    UpdatePos();
}

void UIGodRayShadow::CopyMaterials()
{
    if (!nolight) {
        if (!_shadowMaterial) _shadowMaterial = SharedAssets::LoadOnce(loadedShadow, Const::ResUIConst::UI_GOD_RAY_MAT);
        if (!_lightMaterial) _lightMaterial = SharedAssets::LoadOnce(loadedLight, Const::ResUIConst::UI_GOD_RAY_BEAMS_MAT);
        lightMat = CopyOf(_lightMaterial, true);
    }
    // With nolight and no shadow template, the light's template serves for the shadow, with its
    // spot light keyword on. lightMat stays null under nolight.
    shadowMat = _shadowMaterial || !nolight ? CopyOf(_shadowMaterial, false) : CopyOf(_lightMaterial, true);
}

void UIGodRayShadow::GenerateMesh()
{
    const int columns = std::clamp(gridsSize.x, 1, MaxGridCells), rows = std::clamp(gridsSize.y, 1, MaxGridCells);
    const Rect area = rect->rect();
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= columns; ++column) {
            // Odd rows lie half a cell to the left: with 4 columns they run from -0.125 to 0.875,
            // even ones from 0 to 1.
            const Vector2 uv{(static_cast<float>(column) - (row % 2 ? 0.5f : 0)) / static_cast<float>(columns),
                             static_cast<float>(row) / static_cast<float>(rows)};
            uvs.push_back(uv);
            vertices.push_back((area.position() + Vector2::Scale(area.size(), uv)).WithZ());
        }
    }
    // Only a mesh made here is destroyed; one that was assigned or came with a copy is left to its
    // owner.
    DestroyOwned(ownMesh);
    mesh = ownMesh = New<Mesh>();
    mesh->name = GridName;
    mesh->SetVertices(vertices);
    mesh->SetUvs(0, uvs);
    mesh->SetTriangles(StaggeredTriangles(columns, rows));
}

void UIGodRayShadow::UpdateMatrix()
{
    matrix = transform().localToWorld();
    if (!rawImage) return;
    const Rect uv = rawImage->uvRect();
    const Vector3 scale = transform().localScale();
    // Undoes the cropping of the raw image: a uv width of 0.5 stretches the mesh by 2, and
    // textureScale.x becomes 0.5.
    matrix =
        matrix * Matrix4::Translate({-uv.x * scale.x, -uv.y * scale.y, 0}) * Matrix4::Scale({1 / uv.width, 1 / uv.height, 1});
    textureScale = uv.size();
}

void UIGodRayShadow::SetupVolumes(bool rChannelAsAlpha)
{
    renderMat = render ? render->RenderMat : nullptr;
    if (!nolight) {
        SetRedChannelAsAlpha(lightMat.Get(), rChannelAsAlpha);
        Register(lightId, lightMat.Get(), true);
        SetRedChannelAsAlpha(renderMat.Get(), rChannelAsAlpha);
        if (const Transform* parent = transform().parent(); parent && parent->parent()) parent->parent()->SetAsFirstSibling();
    }
    SetRedChannelAsAlpha(shadowMat.Get(), rChannelAsAlpha);
    Register(shadowId, shadowMat.Get(), false);
    SetOccluding(true);
    if (occlusion && renderMat && hasMask()) UpdateRect();
    // Register and SetOccluding have just switched everything on, which has to be undone on an
    // object that isn't showing.
    if (!IsActiveAndEnabled()) OnDisable();
}

void UIGodRayShadow::Register(int& id, Material* material, bool isLight)
{
    if (!render) return;
    if (id == UIGodrayRender::NoVolume) {
        id = render->AddVolume(mesh.Get(), material, matrix, isLight);
    } else {
        render->UpdateVolume(mesh.Get(), material, matrix, id);
        // UpdateVolume leaves a volume disabled, so it has to be enabled again.
        render->EnableVolume(id, true);
    }
}

/// The picture may go back to the pool while its caster is hidden. The material is the template's, so all its copies share it.
void UIGodRayShadow::SetOccluding(bool occludes)
{
    // Never freed, so it outlives the casters whatever the order of destruction at exit.
    static auto& pictures = *new std::map<int, Requests<Ref<Texture>>>;  // by material
    if (!occlusion || !renderMat || !hasMask()) return;
    // Creates the entry where there is none, even for a withdrawal; the last line drops it again
    // when no picture is left.
    Requests<Ref<Texture>>& asked = pictures[renderMat.Id()];
    if (occludes)
        asked.Ask(this, maskTex);
    else
        asked.Withdraw(this);
    renderMat->SetTexture("_AlphaTex"_id, asked.value().Get());
    if (!asked.value()) pictures.erase(renderMat.Id());
}

void UIGodRayShadow::OnEnable()
{
    EnableVolumes(true);
    SetOccluding(true);
}

void UIGodRayShadow::OnDisable()
{
    EnableVolumes(false);
    SetOccluding(false);
}

void UIGodRayShadow::EnableVolumes(bool enable)
{
    if (!render) return;
    if (shadowMat) render->EnableVolume(shadowId, enable);
    if (lightMat) render->EnableVolume(lightId, enable);
}

void UIGodRayShadow::Update()
{
    if (!rect) return;
    UpdatePos();
    if (wheel && cycleTime > 0) Rotate();
    if (updateRect) UpdateRect();
}

void UIGodRayShadow::SetOnBoth(PropertyId id, const Vector4& value)
{
    if (lightMat) lightMat->SetVector(id, value);
    if (shadowMat) shadowMat->SetVector(id, value);
}

void UIGodRayShadow::UpdatePos()
{
    const std::pair now(transform().position(), transform().worldScale());  // of a window that unfolds
    // The exchange comes first, so the new place is stored whatever the size test says.
    if (std::exchange(place, now) == now && LitCanvas::Size() == resolution) return;
    resolution = LitCanvas::Size();
    SetOnBoth("_Rect"_id, {now.first.x, now.first.y, now.first.z, 0});
    // Only noted here, as this also runs from the window's event and from BaseSetup, where the
    // mesh and volumes may not exist yet.
    updateRect = true;
}

void UIGodRayShadow::UpdateRect()
{
    UpdateMatrix();
    const Vector2 size = LitCanvas::SizeOf(*rect);
    // Canvas size over the picture's size: 1920 across a picture 480 wide gives 4, or 2 if the raw
    // image shows half its texture.
    ST = {textureScale.x * resolution.x / size.x, textureScale.y * resolution.y / size.y, 1, 1};
    SetOnBoth("_ShadowMap_ST"_id, ST);
    if (render) {
        render->UpdateVolume(mesh.Get(), shadowMat.Get(), matrix, shadowId);
        render->UpdateVolume(mesh.Get(), lightMat.Get(), matrix, lightId);
    }
    // Needed after the two updates, which store their volumes as disabled.
    EnableVolumes(true);
    updateRect = false;
}

void UIGodRayShadow::Rotate()
{
    // The caller has checked that cycleTime is above 0. With 8 seconds a turn, second 10 gives 2 /
    // 8 = 0.25: 90 degrees, sine 1, cosine 0.
    const float turns = Mathx::Repeat(Time::sinceSceneLoad(), cycleTime) / cycleTime;
    wheel->SetEulerAngles({0, 0, turns * 360});
    const float sine = std::sin(2 * Mathx::Pi * turns), cosine = std::cos(2 * Mathx::Pi * turns);
    if (shadowMat) shadowMat->SetVector("_Rotation"_id, {cosine, -sine, sine, cosine});
}

void UIGodRayShadow::OnDestroy()
{
    // The destructor calls this as well, so each step has to bear a second run.
    SharedAssets::Unload(loadedLight);
    SharedAssets::Unload(loadedShadow);
    DestroyOwned(ownMesh);
    DestroyOwned(shadowMat);
    DestroyOwned(lightMat);
}

void UIGodRayShadow::Describe(TypeBuilder<UIGodRayShadow>& t)
{
    t.Name("UIGodRayShadow").Base<Component>();
    t.Saved("mesh", &UIGodRayShadow::mesh);
    t.Saved("gridsSize", &UIGodRayShadow::gridsSize);
    t.Saved("maskTex", &UIGodRayShadow::maskTex);
    t.Saved("_shadowMaterial", &UIGodRayShadow::_shadowMaterial);
    t.Saved("_lightMaterial", &UIGodRayShadow::_lightMaterial);
    t.Saved("nolight", &UIGodRayShadow::nolight);
    t.Saved("wheel", &UIGodRayShadow::wheel);
    t.Saved("cycleTime", &UIGodRayShadow::cycleTime);
    t.Saved("occlusion", &UIGodRayShadow::occlusion);
    t.Saved("ST", &UIGodRayShadow::ST);
}

static const Registered<UIGodRayShadow> registered;

}
