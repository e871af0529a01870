/*
 * Stamps a brush picture onto the texture of a model in the scene. BeginPaintModel swaps the main
 * texture of the shared material for a render texture that starts as a copy of it, which it does
 * only with a camera. A touch then passes through TouchAt to DrawToModel, which fills the brush
 * material, places the brush box in the world and draws the model's mesh into the canvas.
 * ReleaseCanvas puts the earlier texture back, and the static list of painters lets it correct
 * others that began on its canvas.
 */
#include "activities/paint/model_painter.h"

#include "camera/screen_places.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "render/owned_resources.h"
#include "render/property_id.h"

namespace Draxen::Painter
{

namespace
{

constexpr int PAINT_PASS = 0, ERASE_PASS = 1;
constexpr float STAMP_SIZE = 0.1f;  // at the scale 1

/// What a model without a picture looks like.
Texture& OrWhite(Texture* picture)
{
    return picture ? *picture : *Texture2D::white();
}

Ref<RenderTexture> CanvasFrom(Texture* picture)
{
    const auto canvas =
        New<RenderTexture>(picture ? picture->width() : ModelPainter::defaultCanvasWidth,
                           picture ? picture->height() : ModelPainter::defaultCanvasHeight, 0, RenderTextureFormat::ARGB32);
    canvas->wrapMode = TextureWrap::Repeat;
    // A new render texture has no defined content, so it is filled before anyone sees it, with
    // white when there is no picture.
    CopyInto(*canvas, OrWhite(picture));
    return canvas;
}

}

Ref<ModelPainter> ModelPainter::AttachScript(GameObject* target)
{
    return target ? target->AddComponent<ModelPainter>() : nullptr;
}

// ---- The canvas

void ModelPainter::BeginPaintModel(GameObject& obj, Camera* camera)
{
    if (!brushMat) brushMat = CreateMaterial(brushShaderName);
    const Ref<Renderer> renderer = obj.InChildren<Renderer>();
    if (!brushMat || !renderer) return;

    Material& material = *renderer->sharedMaterial();
    const Ref<Texture> shown = material.mainTexture();
    // Beginning again on a model that already shows this canvas keeps targetMainTexture. Otherwise
    // the canvas itself would pass for the model's own texture.
    if (!canvasTexture || shown.Get() != canvasTexture.Get()) {
        ReleaseCanvas();  // another model may still show it
        targetMainTexture = shown;
    }
    targetRenderer = renderer;
    targetMeshFilter = obj.InChildren<MeshFilter>();
    targetCamera = camera;
    if (!camera) return;

    // The shown texture may be the old canvas, so it is copied before the old one is destroyed,
    // and earlier strokes carry over. In that case this painter is already in the list and is not
    // added twice.
    Ref<RenderTexture> before = std::exchange(canvasTexture, CanvasFrom(shown.Get()));
    targetMaterial = &material;
    material.SetMainTexture(canvasTexture.Get());
    if (before)
        DestroyOwned(before);
    else
        painters.push_back(this);
}

void ModelPainter::ReleaseCanvas()
{
    if (!canvasTexture) return;
    // A texture that something else has put on the material since then is left alone.
    if (targetMaterial && targetMaterial->mainTexture().Get() == canvasTexture.Get())
        targetMaterial->SetMainTexture(targetMainTexture.Get());
    std::erase(painters, Ref<ModelPainter>(this));
    for (const Ref<ModelPainter>& other : painters) {  // one that paints the same material may have begun on this canvas
        // If A began on texture T and B then began on A's canvas, the end of A hands T to B, which
        // would otherwise restore a destroyed canvas.
        if (other && other->targetMainTexture.Get() == canvasTexture.Get()) other->targetMainTexture = targetMainTexture;
    }
    DestroyOwned(canvasTexture);
}

void ModelPainter::EndPaintModel()
{
    ReleaseCanvas();
    DestroyOwned(brushMat);
}

// Leaves the canvas on the material and this painter in the list, so a later EndPaintModel, or
// OnDestroy, still takes the painting off.
void ModelPainter::EndPaintModelWithoutResotre()
{
    DestroyOwned(brushMat);
}

void ModelPainter::OnDestroy()
{
    EndPaintModel();
    DestroyOwned(targetBakedMesh);
}

void ModelPainter::Clear()
{
    if (canvasTexture) CopyInto(*canvasTexture, OrWhite(targetMainTexture.Get()));
}

Ref<Texture2D> ModelPainter::GetPaintedTexture(bool gammaToLinear)
{
    constexpr char copyName[] = "ModelPainter Current RT (Temp)";
    if (canvasTexture) return ReadBack(*canvasTexture, copyName, gammaToLinear);

    // Without a canvas the picture comes from a renderer under this component's own object, by way
    // of a temporary canvas.
    const Ref<Renderer> renderer = gameObject().InChildren<Renderer>();
    const Ref<Material> material = renderer ? renderer->sharedMaterial() : nullptr;
    if (!material) {
        GameLog::Error("ModelPainter get painted rt failed.");
        return Texture2D::black();
    }
    Ref<RenderTexture> shown = CanvasFrom(material->mainTexture().Get());
    const Ref<Texture2D> picture = ReadBack(*shown, copyName, gammaToLinear);
    DestroyOwned(shown);
    return picture;
}

void ModelPainter::SetPaintedTexture(Texture* texture)
{
    if (!texture) return;
    if (!canvasTexture) return GameLog::Error("ModelPainter SetPaintedTexture需要在Begin和End Painting之间调用.");
    // The canvas keeps its size; a picture of another size is stretched over it.
    CopyInto(*canvasTexture, *texture);
}

// ---- Stamps

void ModelPainter::TouchModel(Vector2 screenPos)
{
    Vector3 point, normal;
    TouchModel(screenPos, point, normal);
}

bool ModelPainter::TouchModel(Vector2 screenPos, Vector3& point, Vector3& normal)
{
    // Cleared first, so that a touch that paints nothing reports zeros.
    point = normal = Vector3::Zero;
    if (!targetCamera || !targetRenderer) return false;
    RayHit hit;
    if (!CollisionScene::CastRay(ScreenPlaces::RayThrough(*targetCamera, screenPos), hit)) return false;
    // The collider must sit on the very object of the renderer, which may be a child of the one
    // given to BeginPaintModel. A hit on another object paints nothing.
    if (&hit.collider->gameObject() != &targetRenderer->gameObject() || !TouchAt(hit.point, hit.normal)) return false;
    point = hit.point;
    normal = hit.normal;
    return true;
}

bool ModelPainter::TouchAt(Vector3 point, Vector3 normal)
{
    // The new point is stored even when the touch is then skipped. With a threshold of 0.01, a
    // drag in steps of 0.005 therefore paints nothing, however far it goes.
    const float moved = Vector3::Distance(std::exchange(cachedPaintPos, point), point);
    return !(stopPaintingOnSamePosition && moved < samePostionThreshold) && DrawToModel(point, normal);
}

bool ModelPainter::DrawToModel(Vector3 point, Vector3 normal)
{
    if (!brushMat || !canvasTexture || !targetRenderer || !targetCamera) return false;
    PrepareBrush();
    if (!PlaceBrush(point, normal)) return false;
    const auto [mesh, toWorld] = PrepareMesh();

    const ActiveTargetScope canvas(canvasTexture.Get());
    // SetPass comes after all the properties are set and directly before the draw, since
    // DrawMeshNow uses the pass that was set last.
    brushMat->SetPass(erase ? ERASE_PASS : PAINT_PASS);
    Graphics::DrawMeshNow(mesh.Get(), toWorld);
    return true;
}

void ModelPainter::PrepareBrush()
{
    AdvanceColor();
    brushMat->SetColor("_Color"_id, brushColor);
    // Erasing without an eraser picture uses the shape of the brush.
    brushMat->SetTexture("_MainTex"_id, (erase && eraser ? eraser : brush).Get());
    brushMat->SetTexture("_PaintMaskTex"_id, paintMask.Get());
    brushMat->SetTextureScale("_PaintMaskTex"_id, paintMaskScale);
    brushMat->SetTextureOffset("_PaintMaskTex"_id, paintMaskOffset);
    brushMat->SetFloat("_Alpha"_id, Random::Range(alphaMin, alphaMax));
    // The erase pass gets the model's own texture, or white if it had none, to bring back.
    if (erase) brushMat->SetTexture("_OriTex"_id, &OrWhite(targetMainTexture.Get()));
}

/// The brush is a box that looks at the surface, with the proportions of its picture. False when it has no size.
bool ModelPainter::PlaceBrush(Vector3 point, Vector3 normal)
{
    // The box looks into the surface, and the camera's up vector keeps the picture upright for the
    // viewer. The random turn is about the box's own z axis, so it still faces the surface.
    Quaternion facing = Quaternion::LookRotation(-normal, targetCamera->transform().up());
    if (rotate) facing = facing * Quaternion::Euler(0, 0, static_cast<float>(Random::Range(0, 360)));
    const float longerSide = Random::Range(scaleMin, scaleMax) * STAMP_SIZE;
    // A box without size would give a matrix that has no inverse. The negated test also catches
    // NaN.
    if (!(longerSide > 0)) return false;

    const Vector2 shape = brush ? Vector2{static_cast<float>(brush->width()), static_cast<float>(brush->height())} : Vector2::One;
    // A brush of 200 by 100 pixels at scale 2 has a longer side of 0.2, so the box is 0.2 by 0.1
    // units.
    const Vector2 box = shape * (longerSide / std::max(shape.x, shape.y));
    const Vector3 outwards = facing * Vector3::Back;
    // The inverse takes world positions into the box, where its size, depth included, counts as 1
    // along each axis.
    brushMat->SetMatrix("_Matrix"_id, Matrix4::Placement(point, facing, box.WithZ(depth)).Inverse());
    brushMat->SetVector("_Direction"_id, {outwards.x, outwards.y, outwards.z, 0});
    brushMat->SetFloat("_NormalOffset"_id, 1 - normalOffset);
    return true;
}

std::pair<Ref<Mesh>, Matrix4> ModelPainter::PrepareMesh()
{
    const Transform& model = targetRenderer->transform();
    const auto skin = targetRenderer.As<SkinnedMeshRenderer>();
    if (!skin) return {targetMeshFilter->sharedMesh, model.localToWorld()};

    if (!targetBakedMesh) targetBakedMesh = New<Mesh>();
    // Baked anew for each stamp, so that the stamp lands on the current pose; the mesh object is
    // reused. The placement has scale 1, so the model's scale is not applied on top of the bake.
    skin->BakeMesh(*targetBakedMesh);
    return {targetBakedMesh, Matrix4::Placement(model.position(), model.rotation(), Vector3::One)};
}

void ModelPainter::Describe(TypeBuilder<ModelPainter>& t)
{
    using P = ModelPainter;
    t.Name("Draxen.Painter.ModelPainter").Base<Component>();
    DescribeColor(t);
    t.Saved("brush", &P::brush);
    t.Saved("eraser", &P::eraser);
    t.Saved("erase", &P::erase);
    t.Saved("scaleMin", &P::scaleMin);
    t.Saved("scaleMax", &P::scaleMax);
    t.Saved("alphaMin", &P::alphaMin);
    t.Saved("alphaMax", &P::alphaMax);
    t.Saved("rotate", &P::rotate);
    t.Saved("depth", &P::depth);
    t.Saved<Access::None>("normalOffset", &P::normalOffset);
    t.Saved<Access::None>("paintMask", &P::paintMask);
    t.Saved<Access::None>("paintMaskScale", &P::paintMaskScale);
    t.Saved<Access::None>("paintMaskOffset", &P::paintMaskOffset);
    t.Saved<Access::None>("stopPaintingOnSamePosition", &P::stopPaintingOnSamePosition);
    t.Saved<Access::None>("samePostionThreshold", &P::samePostionThreshold);

    t.Method("AttachScript", &AttachScript);
    t.Method("BeginPaintModel", &P::BeginPaintModel);
    // Two methods share this name, so each pointer has to be picked by its signature.
    t.Method("TouchModel", Overload<void(Vector2)>(&P::TouchModel));
    t.Method("TouchModel", Overload<bool(Vector2, Vector3&, Vector3&)>(&P::TouchModel));
    t.Method("TouchModelWithRecord", &P::TouchModelWithRecord);
    t.Method("Clear", &P::Clear);
    t.Method("EndPaintModel", &P::EndPaintModel);
    t.Method("EndPaintModelWithoutResotre", &P::EndPaintModelWithoutResotre);
    t.Method("GetPaintedTexture", &P::GetPaintedTexture);
    t.Method("SetPaintedTexture", &P::SetPaintedTexture);
}

static const Registered<ModelPainter> registered;

}
