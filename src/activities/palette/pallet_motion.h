#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

class RadialPallets;

/// Opens, spins and closes the colour wheel on its object, and picks the cell that is tapped. In the custom mode the cells fold
/// into a square where saturation and value are picked, while the wheel's turn is the hue.
class PalletMotion : public UiComponent,
                     public IPointerDown,
                     public IPointerUp,
                     public IPointerClick,
                     public IBeginDrag,
                     public IDrag,
                     public IEndDrag
{
public:
    float gustureDragSensitivity = 1;
    float mouseDragSensitivity = 3;  // only in the frame in which the button goes down
    float customDragSensitivityMultiplier = 2;
    float speedFactor = 1;                                         // divides the push of a drag
    float frictionAcceleratedSpeed = 1, frictionReleaseSpeed = 1;  // while it is held, and afterwards
    float expandSpeed = 0, shrinkSpeed = 0, fadeSpeed = 0;         // per second
    float fadein = 0;                                              // the progress below which a shrinking wheel fades
    Vector2 selectableArea;                                        // the local heights between which a tap counts
    Vector2 displace;                                              // x: is added to the number of the tapped sector
    Ref<Image> colorPicker;                                        // the marker in the square

    Callback<void(Color)> actionColorChanged;
    Callback<void()> actionClose;  // a closing animation has ended

    // ---- Modes
    void OpenRadialPallet(const Color& current);
    void CloseRadialPallet() { Switch(Mode::CloseWheel); }
    void OpenCustomColor(const Color& current);
    void OpenCustomColorWithNoAnim(const Color& current);
    void CloseCustomColor() { Switch(Mode::CloseSquare); }
    void GoToCustomColor();
    void GoToRadialPallet();

    // ---- The colour
    Color selectedColor() const { return selectedColor_; }
    void SetSelectColor(const Color& color, bool invoke = true);
    bool SelectColor(const Color& color);  // false when no cell has it
    Vector2 GetPalletCoord() const { return selectedCell; }
    void ChangeCustomColor(const Color& color);  // without the callback
    void MoveColorPickerPosition(Vector2 delta);
    void SetColorPickerPosition(Vector2 screenPos);
    bool checkInCustomSquare(Vector2 screenPos) const { return CheckInCustomSquareByLocalPos(ToLocal(screenPos)); }
    bool CheckInCustomSquareByLocalPos(Vector2 point) const;

    Ref<Texture2D> GetPalletTexture() const;
    void ChangePalletTexture(Texture2D* texture);

    void OnPointerDown(PointerEvent&) override { friction = frictionAcceleratedSpeed; }
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override { finger.Follows(DragStep::End, event); }

    static void Describe(TypeBuilder<PalletMotion>& t);

protected:
    void Update() override;
    void LateUpdate() override;
    void OnRectDimensionsChanged() override;
    void OnDestroy() override;

private:
    enum class Mode { OpenWheel, CloseWheel, OpenSquare, CloseSquare, Fold, Unfold };

    RadialPallets& wheel() const;
    bool hasWheel() const;
    void Open(const Color& current);
    void InitWithMat();
    void Switch(Mode mode);
    void Expand();

    void ApplyTurn();
    void ShowTurn();
    void ShowHue(float hue);  // of the square
    float hue() const;
    float radians() const { return appliedTurn * Mathx::DegreesToRadians; }
    Vector2 ToLocal(Vector2 screenPos) const;
    void Select(Vector2 point);
    void PickColor(Vector2 point);
    void MatchColor();
    void PlaceMarker(Vector2 point);

    Ref<Material> mat;  // the wheel's, a copy of its own from the first opening on
    Rect square;        // of the custom mode
    Color selectedColor_;
    Vector2 selectedCell;  // column and layer
    Vector4 selection;  // for the material: column, row, time and turn of a tap; 1, 1, turn and time for a colour without a cell
    Vector2 tapPoint;   // from which the selection spreads

    float turn = 0, appliedTurn = 0;  // degrees
    float turnSpeed = 0, friction = 0;

    FirstFinger finger{this};
    bool isCustom = false, isDragInCustomSquare = false;
    bool waitsToMatch = false;  // the square takes the colour once it has folded
    bool isAnimating = false, isClosing = false;
    float progress = 0, progressSpeed = 0, fade = 1;
};

/// Switches the buttons around the colour wheel.
class PalletContrl : public Component
{
public:
    Ref<PalletMotion> controller;
    Ref<GameObject> radialPallet, colorBtn, confirmBtn, closeBtn;
    Ref<Transform> customBtn;
    Ref<Image> title, arrow;
    bool open = false, close = true, custom = false;

    void OpenPallet();
    void Custom();
    void ClosePallet();

    static void Describe(TypeBuilder<PalletContrl>& t);

protected:
    void Start() override;

private:
    void ShowButtons(bool show);
    void ShowTitle(bool show);
};

}
