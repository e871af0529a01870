#pragma once

#include "host/object/event.h"
#include "host/render/materials/property_values.h"
#include "host/ui/ui_component.h"

namespace host
{

class CommandExecutor;
class Material;
class Mesh;
class Texture;

/// Something visible in a canvas. Its mesh, material and size in the layout are renewed by `CanvasUpdates` after it has been
/// marked; that is cheap and may happen many times a frame.
class Graphic : public UiComponent
{
public:
    bool raycastTarget = true;
    Event<> materialMarked;  // its material or texture is another one

    ~Graphic() override;

    Color color() const { return color_; }
    void SetColor(const Color& color);
    Ref<Material> material() const;  // the default one where none is set
    void SetMaterial(Material* material);
    static Ref<Material> defaultMaterial();
    virtual Material* materialForRendering();
    virtual Texture* mainTexture() const;  // without a picture that of its material, or white

    Canvas* canvas() const;  // the nearest one; none outside
    int depth();             // its place in the drawing order of the outermost canvas; -1 outside

    virtual void MarkVertices();
    void MarkMaterial();
    void MarkLayout();
    void MarkAll();

    virtual void BuildMesh(VertexStream& mesh);  // one rectangle
    /// In its rectangle, with nothing that keeps pointers away up to the canvas that draws it.
    bool HitTest(Vector2 screen, const Camera* camera);
    virtual void SetNativeSize() {}

    // The colour that multiplies what is drawn, apart from `color()`.
    void CrossFadeColor(const Color& target, float seconds, bool unscaled, bool withAlpha);
    void CrossFadeAlpha(float alpha, float seconds, bool unscaled);
    Color drawColor() const { return drawColor_; }

    const Mesh* mesh() const;  // none while it shows nothing
    void Rebuild(CanvasStep step) override;

    static void Describe(TypeBuilder<Graphic>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { Graphic::OnCanvasHierarchyChanged(); }
    void OnCanvasHierarchyChanged() override;
    void OnRectDimensionsChanged() override;
    void OnAnimationApplied() override { MarkAll(); }

    /// Changes a property that the mesh depends on.
    template <class T>
    void Set(T& property, const T& value)
    {
        if (property == value) return;
        property = value;
        MarkVertices();
    }
    virtual void UpdateGeometry();
    void UpdateMaterial();
    const CanvasPlace& place();  // up to date

private:
    friend class Canvas;

    struct Fade;
    static std::vector<Fade>& Fades();
    static void AdvanceFades();

    void Draw(CommandExecutor& executor, bool endsMask);
    bool IsClippedAway();
    void FindCanvas();

    Color color_ = Color::White, drawColor_ = Color::White;
    Ref<Material> material_, shownMaterial;
    Ref<Mesh> mesh_;
    PropertyValues values;  // of its draws
    Ref<Canvas> canvas_;
    CanvasPlace place_;
    int depth_ = -1;
    bool isMeshStale = true, isMaterialStale = true;
    bool wantsCanvas = false;  // its shader places it by the canvas
    const RectMask* clippedBy = nullptr;
    bool isClipped = false;
    uint32_t clipVersion = 0, ownVersion = 0;  // when that was found out
};

}
