/*
 * Keeps the mesh, material and shader values of one element on a canvas, and tests, fades and
 * draws it. Changes only set stale flags and queue the graphic; Rebuild does the work later, and
 * Draw uses what it left behind. The place among canvases, clips and groups is read after the root
 * canvas has arranged itself, but Draw takes `place_` as it stands, so that must be up to date by
 * then. Running fades of all graphics share one static list, which AdvanceFades moves on.
 */
#include "host/ui/graphic.h"

#include "host/object/describe.h"
#include "host/object/lent.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_group.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/image.h"
#include "host/ui/masks.h"
#include "host/ui/rect_math.h"
#include "host/ui/vertex_stream.h"

namespace host
{

namespace
{

const PropertyId MainTexture = PropertyKey("_MainTex").id, RendererColor = PropertyKey("_RendererColor").id,
                 ClipRect = PropertyKey("_ClipRect").id, ClipSpace = PropertyKey("_ClipSpace").id,
                 CanvasToWorld = PropertyKey("_CanvasToWorld").id, RollOffset = PropertyKey("_RollOffset").id;

}

Graphic::~Graphic()
{
    // UpdateGeometry made this mesh for this graphic alone, so it goes with it.
    if (mesh_) DestroyNow(mesh_.Get(), true);
}

// ---- its place

void Graphic::OnEnable()
{
    FindCanvas();
    transform().MarkTreeChanged();
    MarkAll();
}

void Graphic::OnDisable()
{
    CanvasUpdates::Remove(*this);
    transform().MarkTreeChanged();
    // Calls CanvasUpdates directly, because the graphic's own MarkLayout does nothing once it is
    // inactive.
    CanvasUpdates::MarkLayout(rectTransform());
}

void Graphic::FindCanvas()
{
    canvas_ = Canvas::Above(transform());
}

Canvas* Graphic::canvas() const
{
    // Before the first FindCanvas, or when that found none, the parents are searched anew; the
    // result isn't kept.
    return canvas_ ? canvas_.Get() : Canvas::Above(transform());
}

void Graphic::OnCanvasHierarchyChanged()
{
    FindCanvas();
    MarkAll();
}

void Graphic::OnRectDimensionsChanged()
{
    MarkVertices();
    // A layout pass changes rectangles itself. Without this check it would mark the layout again
    // for its own result.
    if (!CanvasUpdates::IsUpdatingLayout()) MarkLayout();
}

const CanvasPlace& Graphic::place()
{
    // Nothing is worked out here: the root canvas arranges first, then `place_` is read. An
    // inactive graphic, or one without a canvas, gets an empty place and depth -1.
    Canvas* const above = canvas();
    if (above && IsActive())
        above->rootCanvas()->Arrange();
    else
        place_ = {}, depth_ = -1;
    return place_;
}

int Graphic::depth()
{
    // The call comes first for its effect on `depth_`, which could be out of date otherwise.
    return place(), depth_;
}

// ---- what is stale

void Graphic::MarkVertices()
{
    // The flag is set even while inactive, but only an active graphic is queued; OnEnable marks
    // everything again.
    isMeshStale = true;
    if (IsActive()) CanvasUpdates::QueueGraphic(*this);
}

void Graphic::MarkMaterial()
{
    isMaterialStale = true;
    if (!IsActive()) return;
    CanvasUpdates::QueueGraphic(*this);
    materialMarked.Raise();
}

void Graphic::MarkLayout()
{
    if (IsActive()) CanvasUpdates::MarkLayout(rectTransform());
}

void Graphic::MarkAll()
{
    MarkLayout();
    MarkVertices();
    MarkMaterial();
}

void Graphic::Rebuild(CanvasStep step)
{
    if (step != CanvasStep::Graphic) return;
    // The flag is cleared before the work, so a mark made by a mesh modifier during the rebuild
    // isn't lost.
    if (std::exchange(isMeshStale, false)) UpdateGeometry();
    if (std::exchange(isMaterialStale, false)) UpdateMaterial();
}

void Graphic::UpdateGeometry()
{
    const Lent<VertexStream> stream;
    stream->Clear();
    const Rect area = rectTransform().rect();
    // A rectangle of negative size adds nothing of its own, yet the modifiers below still run and
    // may add vertices.
    if (area.width >= 0 && area.height >= 0) BuildMesh(*stream);
    gameObject().VisitHooked(Hooks::ModifyMesh, [&](Component& component) {
        if (component.enabled()) static_cast<UiComponent&>(component).ModifyMesh(*stream);
    });
    // No mesh is made until there is something to show. One that exists is filled even from an
    // empty stream, so that the old picture goes away.
    if (!mesh_ && stream->count() == 0) return;
    if (!mesh_) mesh_ = New<Mesh>();
    const Canvas* above = canvas();
    stream->FillMesh(*mesh_, above ? above->rootCanvas()->extraChannels | above->extraChannels : 0);
}

const Mesh* Graphic::mesh() const
{
    const Mesh* mesh = mesh_.Get();
    // An empty mesh counts as none, which lets Draw leave early.
    return mesh && mesh->vertexCount() ? mesh : nullptr;
}

void Graphic::UpdateMaterial()
{
    shownMaterial = materialForRendering();
    const Shader* const shader = shownMaterial ? shownMaterial->shader().Get() : nullptr;
    // Remembered here so that Draw needn't search the shader each time for a matrix that it may
    // not use.
    wantsCanvas = shader && shader->FindProperty(CanvasToWorld);
    values.SetTexture(MainTexture, mainTexture());
}

// ---- how it looks

void Graphic::SetColor(const Color& color)
{
    Set(color_, color);
}

Ref<Material> Graphic::defaultMaterial()
{
    // Shared by the graphics without a material. The reference is never deleted, so no destructor
    // runs on it at exit.
    static Ref<Material>& material = *new Ref<Material>;
    if (!material) material = New<Material>(Shader::Find("UI/Default").Get());
    return material;
}

Ref<Material> Graphic::material() const
{
    return material_ ? material_ : defaultMaterial();
}

void Graphic::SetMaterial(Material* material)
{
    if (material_ == Ref<Material>(material)) return;
    material_ = material;
    MarkMaterial();
}

Material* Graphic::materialForRendering()
{
    return material().Get();
}

Texture* Graphic::mainTexture() const
{
    // Asks only a material that was set, not the default one; white stands in for a missing
    // texture.
    const Ref<Texture> own = material_ ? material_->mainTexture() : nullptr;
    return own ? own.Get() : Texture2D::white().Get();
}

void Graphic::BuildMesh(VertexStream& mesh)
{
    // `color_` goes into the vertices, while the fading `drawColor_` is a shader value set in
    // Draw. So a fade needs no new mesh.
    mesh.AddRect(rectTransform().rect(), {0, 0, 1, 1}, Color32(color_));
}

bool Graphic::HitTest(Vector2 screen, const Camera* camera)
{
    if (!IsActive() || !RectMath::Contains(rectTransform(), screen, camera)) return false;
    const Canvas* const layer = place().layer;
    // The walk includes the object of a nested layer canvas and stops above it. Under a root
    // canvas `end` is null, and the walk goes on to the top of the hierarchy.
    const Transform* const end = layer && !layer->isRootCanvas() ? layer->transform().parent() : nullptr;
    bool ignoresGroups = false, isHit = true;
    for (const Transform* at = &transform(); at != end && isHit; at = at->parent()) {
        at->gameObject().VisitHooked(Hooks::IsHitAt, [&](Component& component) {
            // The visit can't be broken off from here, so after a miss the remaining components
            // are passed over.
            if (!isHit || !component.enabled()) return;
            const bool isGroup = component.Class()->Is(typeOf<CanvasGroup>);
            if (isGroup && ignoresGroups) return;
            isHit = static_cast<UiComponent&>(component).IsHitAt(screen, camera);
            // Set only after the group itself has been asked: a group that ignores its parents
            // still has its own say. Groups visited later are skipped, but other filters above
            // still count.
            ignoresGroups = ignoresGroups || (isGroup && static_cast<CanvasGroup&>(component).ignoreParentGroups());
        });
    }
    return isHit;
}

// ---- fading

struct Graphic::Fade {
    Ref<Graphic> graphic;
    Color from, to;
    float time, seconds;
    bool unscaled;
};

std::vector<Graphic::Fade>& Graphic::Fades()
{
    static auto& fades = *new std::vector<Fade>;
    return fades;
}

void Graphic::CrossFadeColor(const Color& target, float seconds, bool unscaled, bool withAlpha)
{
    // Without alpha, the target keeps the alpha shown now, not that of `color_`.
    const Color to = withAlpha ? target : target.WithAlpha(drawColor_.a);
    // At most one fade runs for each graphic. A new one starts from the colour reached so far, so
    // nothing jumps.
    std::erase_if(Fades(), [this](const Fade& fade) { return fade.graphic.Get() == this; });
    // Applied at once, which also keeps a zero out of the division in AdvanceFades.
    if (seconds <= 0)
        drawColor_ = to;
    else if (!(drawColor_ == to))
        Fades().push_back({this, drawColor_, to, 0, seconds, unscaled});
}

void Graphic::CrossFadeAlpha(float alpha, float seconds, bool unscaled)
{
    // Takes the colour shown now as its target, so a colour fade still under way stops where it
    // is.
    CrossFadeColor(drawColor_.WithAlpha(alpha), seconds, unscaled, true);
}

void Graphic::AdvanceFades()
{
    std::erase_if(Fades(), [](Fade& fade) {
        Graphic* graphic = fade.graphic.Get();
        // The graphic may be destroyed before its fade ends; the entry is then dropped.
        if (!graphic) return true;
        fade.time += fade.unscaled ? Time::unscaledDeltaTime : Time::deltaTime;
        // With 1 second and frames of 0.25, the share is 0.25, 0.5, 0.75 and 1, and the fade is
        // removed in the fourth frame.
        graphic->drawColor_ = Color::Lerp(fade.from, fade.to, fade.time / fade.seconds);
        return fade.time >= fade.seconds;
    });
}

// ---- drawing

bool Graphic::IsClippedAway()
{
    if (!place_.clip) {
        // The exchange makes the removal happen once, on the first draw after the clip has gone.
        if (std::exchange(clippedBy, nullptr)) values.RemoveNumbers(ClipRect);
        return false;
    }
    const uint32_t clip = place_.clip->clipVersion(), own = transform().version();
    // As long as the clip, its version and the graphic's own transform are the same, both the
    // answer and the shader values set below remain in use.
    if (clippedBy == place_.clip && clip == clipVersion && own == ownVersion) return isClipped;
    clippedBy = place_.clip, clipVersion = clip, ownVersion = own;
    const Rect& left = place_.clip->clip();
    const Transform& canvas = place_.canvas->rootCanvas()->transform();
    const bool isRolling = shownMaterial && shownMaterial->FindFloat(RollOffset);  // it may be seen beside its rectangle
    // Both rectangles are in the space of the root canvas. A clip without area hides even a
    // rolling picture.
    isClipped = left.width <= 0 || left.height <= 0 || (!isRolling && !left.Overlaps(rectTransform().RectIn(canvas)));
    // Passed as corners, not as a size: x 10, y 20, width 100, height 50 become 10, 20, 110, 70.
    values.SetVector(ClipRect, {left.x, left.y, left.xMax(), left.yMax()});
    // Brings the graphic's local points into the root canvas's space, where the clip rectangle
    // lies.
    values.SetMatrix(ClipSpace, canvas.localToWorld().Inverse() * transform().localToWorld());
    return isClipped;
}

void Graphic::Draw(CommandExecutor& executor, bool endsMask)
{
    const Mesh* mesh = this->mesh();
    if (!mesh || IsClippedAway()) return;
    // The group's alpha multiplies that of the fade: 0.5 in a group of 0.5 gives 0.25. At 0
    // nothing is submitted.
    const float alpha = drawColor_.a * (place_.group ? place_.group->TotalAlpha() : 1);
    if (alpha <= 0) return;
    const Vector4 color{drawColor_.r, drawColor_.g, drawColor_.b, alpha};
    const Vector4* shown = values.FindVector(RendererColor);
    if (!shown || !(*shown == color)) values.SetVector(RendererColor, color);
    if (wantsCanvas) values.SetMatrix(CanvasToWorld, place_.canvas->rootCanvas()->transform().localToWorld());
    // The edges of a sprite don't show the colours of the opposite ones, unless its material repeats or moves the picture.
    const Vector4* const tiling = shownMaterial ? shownMaterial->FindVector(PropertyOfScaleOffset(MainTexture)) : nullptr;
    const bool isWhole = !tiling || *tiling == Vector4{1, 1, 0, 0};
    Texture* const picture = isWhole && Class()->Is(typeOf<Image>) ? mainTexture() : nullptr;
    // The wrap mode belongs to the texture, which others may use too, so it is changed for this
    // one call and put back after it. A return added in between would leave it clamped.
    const TextureWrap wrap = picture ? std::exchange(picture->wrapMode, TextureWrap::Clamp) : TextureWrap::Clamp;
    executor.DrawMesh({.mesh = mesh,
                       .material = shownMaterial.Get(),
                       .pass = CommandExecutor::ForwardPasses,
                       .models = {&transform().localToWorld(), 1},
                       .block = &values,
                       .wholeBlock = GraphicMask::Stencil(place_, endsMask),
                       .origin = this});
    if (picture) picture->wrapMode = wrap;
}

void Graphic::Describe(TypeBuilder<Graphic>& t)
{
    t.Name("Host.UI.Graphic").Base<UiComponent>();
    t.SavedProperty("color", &Graphic::color_, &Graphic::color, &Graphic::SetColor);
    t.SavedProperty("material", &Graphic::material_, &Graphic::material, &Graphic::SetMaterial);
    t.Saved("raycastTarget", &Graphic::raycastTarget);
    t.Property("materialForRendering", &Graphic::materialForRendering, nullptr);
    t.Property("mainTexture", &Graphic::mainTexture, nullptr);
    t.Property("canvas", &Graphic::canvas, nullptr);
    t.Property("depth", &Graphic::depth, nullptr);
    // The published names differ from the methods here: `SetVerticesDirty` calls MarkVertices, and
    // so on to `SetAllDirty`.
    t.Method("SetVerticesDirty", &Graphic::MarkVertices);
    t.Method("SetMaterialDirty", &Graphic::MarkMaterial);
    t.Method("SetLayoutDirty", &Graphic::MarkLayout);
    t.Method("SetAllDirty", &Graphic::MarkAll);
    t.Method("SetNativeSize", &Graphic::SetNativeSize);
    t.Method("CrossFadeColor", &Graphic::CrossFadeColor);
    t.Method("CrossFadeAlpha", &Graphic::CrossFadeAlpha);
}

static const Registered<Graphic> registered;

}
