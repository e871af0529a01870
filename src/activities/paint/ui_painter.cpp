/*
 * Paints with a brush into a render texture that a raw image shows, and keeps score of a traced
 * figure. `Init` makes the canvas and the two materials. `DrawPoint` and `DrawLine` then turn
 * screen places into canvas pixels, set up the brush material once and leave each single quad to
 * `Stamp`, which also reports it to `tracing`. Scoring needs both the canvas and the check data,
 * and these may arrive in either order. Retained quads hold copies of the painting in a list that
 * all painters share.
 */
#include "activities/paint/ui_painter.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/immediate.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/ui/image.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::Painter
{

namespace
{

constexpr int LARGEST_CANVAS = 16384;                   // pixels a side
constexpr float MOST_STAMPS = 1e6f;                     // of one line
constexpr float POINT_ALPHA = 0.7f, LINE_ALPHA = 0.5f;  // the least, where it is random

Ref<RenderTexture> NewCanvas(std::string_view namePattern, int width, int height)
{
    const auto canvas = New<RenderTexture>(width, height, 0, RenderTextureFormat::ARGB32);
    canvas->name = Format(namePattern, width, height);
    return canvas;
}

}

void UIPainter::LoadCheckData(const std::string& assetName)
{
    // The new data is loaded and in place before the old is let go.
    SharedAssets::Unload(std::exchange(checkData, SharedAssets::Load<UIPainterCheckData>(DATA_FOLDER + assetName + ".asset")));
    // `Tracing` divides by the grid size, so data below 1 is dropped. With no figure left,
    // `CheckProgress` answers 100.
    if (checkData && checkData->gridSize < 1) {
        GameLog::Error("UIPainter check data {0} has the grid size {1}", assetName, checkData->gridSize);
        SharedAssets::Unload(std::exchange(checkData, nullptr));
    }
    StartTracing();
}

void UIPainter::StartTracing()
{
    // Both `Init` and `LoadCheckData` end here, so whichever comes second starts the tracing.
    // Progress made on an earlier figure is lost.
    tracing.reset();
    if (renderTarget && checkData) tracing.emplace(*checkData, rectSize());
}

void UIPainter::Init(int width, int height)
{
    if (renderTarget) return;
    // `Stamp` divides by the sides of the canvas, so neither may be 0.
    if (std::min(width, height) < 1 || std::max(width, height) > LARGEST_CANVAS)
        throw std::invalid_argument(Format("UIPainter can't have a canvas of {0} x {1}", width, height));
    RawImage& image = *gameObject().GetComponent<RawImage>();

    canvasSize = {static_cast<float>(width), static_cast<float>(height)};
    brushMat = CreateMaterial(brushShaderName);
    // `Stamp` overwrites this value in the material, so it is kept here for the stamps whose alpha
    // isn't random.
    if (brushMat) brushAlpha = brushMat->GetFloat("_Alpha"_id);
    canvasMat = CreateMaterial(canvasShaderName);
    renderTarget = NewCanvas("Painter RenderTarget {0} x {1}", width, height);
    // What the image showed so far becomes the start of the painting, so it must be copied before
    // the canvas takes its place.
    if (image.texture()) CopyInto(*renderTarget, *image.texture());
    image.SetTexture(renderTarget.Get());
    image.SetMaterial(canvasMat.Get());
    StartTracing();
}

void UIPainter::OnDestroy()
{
    // The retained quads are left alone: they have pictures and materials of their own and don't
    // need this canvas.
    DestroyOwned(renderTarget);
    DestroyOwned(brushMat);
    DestroyOwned(canvasMat);
    SharedAssets::Unload(std::exchange(checkData, nullptr));
}

void UIPainter::Clear(const Color& color)
{
    if (renderTarget) renderTarget->Clear(color.Gamma());
    if (tracing) tracing->Reset();
    // Kept even before `Init`, because the eraser paints with it.
    bkgColor = color;
}

// ---- Drawing

void UIPainter::DrawPoint(Vector2 screenPos)
{
    if (!renderTarget || !brushMat) return;
    UpdateProperty();
    const float scale = NextScale();
    if (!(scale > 0)) return;
    // It has a name so that it lasts until the stamp is drawn; a temporary would end with its own
    // line.
    const PixelSpace canvas(*renderTarget);
    Stamp(ToPixel(screenPos), brushPixels() * scale, POINT_ALPHA);
}

void UIPainter::DrawLine(Vector2 fromScreen, Vector2 toScreen)
{
    if (!renderTarget || !brushMat) return;
    const Vector2 from = ToPixel(fromScreen), to = ToPixel(toScreen);
    UpdateProperty();
    const float length = Vector2::Distance(from, to);
    // One scale serves the whole line, while turn and alpha are chosen anew for each stamp. A line
    // without length stops here, before anything is divided by its length.
    const float scale = length > 0 ? NextScale() : 0;
    if (!(scale > 0)) return;

    const Vector2 size = brushPixels() * scale;
    // For a brush of 64 x 32 pixels at scale 1, a `drawLerpStep` of 0.02 puts the stamps 0.64
    // pixels apart.
    const float step = drawLerpStep * std::min(size.x, size.y);
    if (!(step > 0)) return GameLog::DevError("LerpStep cannot be 0!");
    // Besides bounding the work, the limit keeps a step large enough for `distance` to grow with
    // each addition in the loop below.
    if (length / step > MOST_STAMPS)
        return GameLog::Error("UIPainter can't draw a line of {0} pixels in steps of {1}", length, step);

    const PixelSpace canvas(*renderTarget);
    // From 0, a length of 25 and a step of 10 give stamps at 0, 10 and 20. The end itself gets
    // none, and a line no longer than `savedDistance` stays empty.
    for (float distance = savedDistance; distance < length; distance += step)
        Stamp(from + (to - from) * (distance / length), size, LINE_ALPHA);
    savedDistance = std::fmod(length + savedDistance, step);
}

void UIPainter::UpdateProperty()
{
    // This runs once for a point or a line, so all stamps of a line share one colour.
    AdvanceColor();
    brushMat->SetTexture("_MainTex"_id, brush.Get());
    brushMat->SetColor("_Color"_id, (erasers ? bkgColor : brushColor).Gamma());
    brushMat->SetFloat("_BlendAlphaSrc"_id, erasers ? 0 : 1);
}

float UIPainter::NextScale() const
{
    return scaleChange ? Random::Range(scaleChangeMin, scaleChangeMax) : brushScale;
}

Vector2 UIPainter::brushPixels() const
{
    return {static_cast<float>(brush->width()), static_cast<float>(brush->height())};
}

Vector2Int UIPainter::rectSize() const
{
    const Rect rect = gameObject().rectTransform()->rect();
    return {Mathx::ToInt(rect.width), Mathx::ToInt(rect.height)};
}

// The pivot is taken out first, then y is flipped. In an image 200 wide and high with its pivot in
// the middle, the local place -50, 50 gives the fractions 0.25 and 0.75; on a canvas of 1024 that
// is pixel 256, 256.
Vector2 UIPainter::ToPixel(Vector2 screenPos) const
{
    const RectTransform& image = *gameObject().rectTransform();
    const Vector2 local = AppFacade::uiManager->ScreenPointToLocalPoint(image, screenPos);
    const auto fraction = [&](int axis) {
        // A side of almost no length counts as 1, so the division below stays finite.
        const float side = std::abs(image.rect().size()[axis]) < 0.0001f ? 1 : image.rect().size()[axis];
        return (local[axis] + side * image.pivot()[axis]) / side;
    };
    return {fraction(0) * canvasSize.x, canvasSize.y - fraction(1) * canvasSize.y};
}

void UIPainter::Stamp(Vector2 pixel, Vector2 size, float leastAlpha)
{
    // The centre decides: a stamp may hang over the edge, but not start beyond it. Written this
    // way round, the test also turns away a place that isn't a number.
    if (!(pixel.x >= 0 && pixel.x <= canvasSize.x && pixel.y >= 0 && pixel.y <= canvasSize.y)) return;
    const Rect area{pixel.x - size.x / 2, pixel.y - size.y / 2, size.x, size.y};

    Immediate::PushMatrix();
    if (rotate) {
        const Quaternion turn = Quaternion::Euler(0, 0, static_cast<float>(Random::Range(0, 360)));
        // Read from right to left: the centre of the stamp goes to the origin, is turned there and
        // goes back. Without the two moves the stamp would swing around the corner of the canvas.
        Immediate::MultModel(Matrix4::Translate(pixel.WithZ()) * Matrix4::Rotate(turn) * Matrix4::Translate(-pixel.WithZ()));
    }
    // This has to come before `DrawTexture`, whose `SetPass` takes the material as it is then.
    brushMat->SetFloat("_Alpha"_id, alphaChange ? Random::Range(leastAlpha, 1.0f) : brushAlpha);
    DrawTexture(area);
    Immediate::PopMatrix();

    if (!tracing) return;
    // Only the corner is brought into the rectangle's units: the figures were made for stamps that keep their size.
    const Vector2Int rect = rectSize();
    // On a canvas 1024 wide in a rectangle 512 wide, a corner at 200 becomes 100 while a width of
    // 64 stays 64. A turned stamp is counted as if it were upright.
    tracing->Cover(
        {area.x * static_cast<float>(rect.x) / canvasSize.x, area.y * static_cast<float>(rect.y) / canvasSize.y, size.x, size.y},
        rect);
}

void UIPainter::DrawTexture(const Rect& area)
{
    brushMat->SetPass(0);
    Immediate::Begin(Immediate::Quads);
    // The corners go round the quad, as `Quads` needs them. Each serves both as the place in the
    // brush's texture and as the fraction of the area.
    for (const Vector2 corner : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        Immediate::TexCoord(corner.WithZ());
        Immediate::Vertex((area.position() + Vector2::Scale(area.size(), corner)).WithZ());
    }
    Immediate::End();
}

// ---- Copies

Ref<Texture2D> UIPainter::GetCopiedTexture2D(bool gammaToLinear)
{
    if (renderTarget) return ReadBack(*renderTarget, renderTarget->name + " (Copied)", gammaToLinear);
    GameLog::Error("UIPainter get copied rt failed.");
    return Texture2D::black();
}

void UIPainter::CreateRetainedObject(Vector3 position, Vector3 angles, Vector3 scale, bool appendMode)
{
    // This needs a canvas, so `Init` must have run.
    RenderTexture& painting = *renderTarget;
    if (!appendMode) ClearRetainedObject();
    const std::string name = Format("PaintingRetainedQuad_{0}", retained.size());
    // The names refer into the vector and hold only until it next grows or is emptied.
    const auto& [quad, material, picture] = retained.emplace_back(
        RetainedQuad{GameObject::CreatePrimitive(Primitive::Quad), CreateMaterial("Velmara Shaders/FX/ParticleAdditive"),
                     NewCanvas("Painter Retained RenderTarget {0} x {1}", painting.width(), painting.height())});

    CopyInto(*picture, painting);
    material->SetTexture("_MainTex"_id, picture.Get());
    material->SetFloat("_Bright"_id, 1.5f);
    material->SetFloat("_SrcBlend"_id, 5);  // by its alpha: clear parts of a picture may have a colour
    material->SetFloat("_DstBlend"_id, 1);
    quad->name = name;
    quad->GetComponent<Renderer>()->SetSharedMaterial(material.Get());
    quad->transform().SetPositionAndRotation(position, Quaternion::Euler(angles));
    quad->transform().SetLocalScale(scale);
}

void UIPainter::ClearRetainedObject()
{
    // The list is emptied first, then its former quads are destroyed, whichever painter made them.
    for (RetainedQuad& quad : std::exchange(retained, {})) {
        DestroyOwned(quad.object);
        DestroyOwned(quad.material);
        DestroyOwned(quad.picture);
    }
}

void UIPainter::Describe(TypeBuilder<UIPainter>& t)
{
    using P = UIPainter;
    // The strings are separate from the C++ names: renaming a member leaves its string as it was.
    t.Name("Draxen.Painter.UIPainter").Base<Component>();
    DescribeColor(t);
    t.Saved("brush", &P::brush);
    t.Saved("brushScale", &P::brushScale);
    t.Saved("scaleChange", &P::scaleChange);
    t.Saved("scaleChangeMin", &P::scaleChangeMin);
    t.Saved("scaleChangeMax", &P::scaleChangeMax);
    t.Saved("drawLerpStep", &P::drawLerpStep);
    t.Saved("erasers", &P::erasers);
    t.Saved("rotate", &P::rotate);
    t.Saved("alphaChange", &P::alphaChange);

    t.Method("LoadCheckData", &P::LoadCheckData);
    t.Method("Init", &P::Init);
    t.Method("Clear", &P::Clear);
    t.Method("ResetDrawingState", &P::ResetDrawingState);
    t.Method("DrawPoint", &P::DrawPoint);
    t.Method("DrawLine", &P::DrawLine);
    t.Method("CheckProgress", &P::CheckProgress);
    t.Method("CreateRetainedObject", &P::CreateRetainedObject);
    t.Method("ClearRetainedObject", &ClearRetainedObject);
    t.Method("GetCopiedTexture2D", &P::GetCopiedTexture2D);
}

static const Registered<UIPainter> registered;

}
