#pragma once

#include "host/ui/ui_component.h"
#include "ui/hud/plates/text/head_text_geometry.h"
#include "ui/hud/plates/text/head_text_layout.h"

#include <string>

namespace Draxen::TopLogos
{

class HeadAlphaGroup;
class HeadImageMesh;

/// Every text, icon and bar of a name plate. It draws into a mesh of its own, outside any canvas, and fades through its index
/// in the `AlphaTable`. The `TopLogoManager` starts and updates it. The settings of its layout count from the next rebuild.
class HeadTextMesh : public UiComponent, public HeadTextLayout
{
public:
    int order = 0;           // its rank in depth within its template
    float shadowOffset = 1;  // from the next rebuild
    bool cached = false;     // its node is idle: colours, alphas and the alpha index are only stored

    // ---- What rebuilds the text
    std::string_view text() const { return startCalled_ ? text_ : std::string_view(); }  // with markup; empty until started
    void SetText(std::string_view text);
    void SetShadow(bool shadow);
    void SetOutline(bool outline);
    void SetEnableGradient(bool enable);                       // switching it on waits for the next rebuild
    void SetGradientColors(const std::vector<Color>& colors);  // channels up to 255
    void SetFont(Font* font);                                  // of all head texts
    using UiComponent::Rebuild;
    void Rebuild();
    void MarkDirty();

    // ---- What only rewrites a stream, or leaves the mesh alone
    Color color() const { return color_; }
    Color outlineColor() const { return outlineColor_; }
    void SetColor(const Color& color) { ChangeColor(color_, color); }
    void SetOutlineColor(const Color& color) { ChangeColor(outlineColor_, color); }
    float fillAmount() const { return fillAmount_; }
    void SetFillAmount(float amount);
    void SetFillAmountType(FillAmountType type);
    int alphaIndex() const { return alphaIndex_; }
    void SetAlphaIndex(int index);
    void SetAlpha(float alpha);
    void SetGroupAlpha(float alpha);
    float realAlpha() const { return groupAlpha_ * alpha_; }
    void SetSortingOrder(int order);
    void SetTopmost(bool topmost);  // drawn without depth test

    // ---- For the manager
    bool running() const { return running_; }
    bool startCalled() const { return startCalled_; }
    bool needsUpdate() const { return !startCalled_ || dirty || containFlashSprite; }
    void DoStart();
    void DoUpdate()
    {
        if (running_ && (dirty || containFlashSprite)) Advance();
    }
    void OnFontTextrueChanged();

    static void OnTextureUnloaded(const Ref<Texture>& texture);

    SizeHint sizeHint(int axis) override { return {.minimum = 0, .preferred = preferredSize[axis]}; }

    static void Describe(TypeBuilder<HeadTextMesh>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override { running_ = false; }
    void OnDestroy() override;
    void OnRectDimensionsChanged() override;
    void OnParentChanged() override;
    void OnAnimationApplied() override;

private:
    void Advance();
    void ApplySortingOrder();
    void SetAlphaGroup(const Ref<HeadAlphaGroup>& group);
    void ChangeColor(Color& field, const Color& color);
    void OnColorChanged();
    void OnFillAmountChanged();
    void OnAlphaChanged();

    void RebuildTextInfo();
    std::vector<Ref<Sprite>> FindFrames(std::string_view atlas, std::string_view name) const;
    void TakeItems();
    void RequestCharacters() const;
    void ApplyOffsetData();
    void UpdateMesh(unsigned streams);
    void Refresh(unsigned streams);
    void SetImageMeshes(unsigned streams);
    void SetImageMesh(const HeadTextInfo& item, unsigned streams);
    Ref<HeadImageMesh> AddImageMesh() const;
    void ShowImageMeshes() const;

    bool running_ = false, startCalled_ = true, inited = false, dirty = false, rebuilding = false;
    bool containFlashSprite = false;  // one with several frames
    float fTime = 0;                  // since they last moved on

    std::string text_;
    int sortingOrder_ = 0;
    bool topmost_ = false, shadow_ = false, outline_ = false, enableGradient = false;
    Color color_ = Color::White, shadowColor_ = Color::Black, outlineColor_ = Color::Black;
    Gradient effectGradient{{{Color::Black, 0}, {Color::White, 1}}, {}};
    FillAmountType fillAmountType_ = FillAmountType::None;
    float fillAmount_ = 1, alpha_ = 1, groupAlpha_ = 1;
    int alphaIndex_ = 0;
    Ref<HeadAlphaGroup> alphaGroup;

    // As last applied: animations write the fields above directly.
    float lastFillAmount = 1, lastAlpha = 1, lastColorAlpha = 1;

    // From the last rebuild.
    std::vector<HeadTextInfo> info;
    std::u16string characters;
    TextOverlay textOverlay;
    Hud::Extremes infoRange;
    Vector2 preferredSize;
    std::vector<HeadImageInfo> imageInfo;
    std::vector<Ref<HeadImageMesh>> imageMeshList;  // those beyond `imageInfo` are switched off

    Ref<MeshRenderer> meshRenderer;
    Ref<Mesh> textMesh;
};

using TextMeshList = std::vector<Ref<HeadTextMesh>>;

/// Calls a setter on those that still exist.
template <class T>
void SetOnAll(const TextMeshList& meshes, void (HeadTextMesh::*set)(T), std::type_identity_t<T> value)
{
    for (const Ref<HeadTextMesh>& mesh : meshes) {
        if (mesh) (mesh.Get()->*set)(value);
    }
}

}
