#pragma once

#include "app/base_manager.h"
#include "host/maths/values.h"
#include "host/ui/events/event_handlers.h"

#include <optional>

namespace Draxen::GUIs
{

/// The board on which the player draws a wish with one finger, in dots of one colour. It has the children "PaintBoard", the
/// surface, whose pivot is its top right corner, and "Background", as large as the middle part that is shown and saved.
class PaintBoard : public DZ::Core::DZBehaviour, public IPointerDown, public IDrag, public IPointerUp, public IPointerExit
{
public:
    Color clearColor = Color::Clear, paintColor, showColor;
    int brushSize = 0;  // the radius of a dot, in pixels
    Ref<Image> showPic;
    Callback<void()> actionRelease;

    void ClearBoard();
    void SetShowPic();  // recolours the drawing itself
    void GetPaintPicToPNG();

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;

    static void Describe(TypeBuilder<PaintBoard>& t);

protected:
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct Pixel {
        uint8_t a, r, g, b;
        explicit Pixel(const Color& color);
    };

    void CreatePaintCollider(GameObject& board);
    std::optional<Vector2Int> PixelUnder(const PointerEvent& event) const;
    void DrawCircle(Vector2Int centre);
    void DrawLine(Vector2Int from, Vector2Int to);
    void Upload();
    void CopyShownPart(Texture2D& into);

    Vector2Int paintSize, showSize;
    std::vector<Pixel> pixels;  // the bottom row first
    bool isUploaded = false;
    Ref<Texture2D> paintText, showText;
    Ref<Material> paintMaterial, showMaterial;
    Ref<Image> paintPic;
    Ref<Collider> paintCollider;
    Ref<PointerEvent> currentPointer;
    std::optional<Vector2Int> lastPos;  // of this stroke; none before it has come to the board
};

}
