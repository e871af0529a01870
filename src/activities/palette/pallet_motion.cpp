/*
 * Runs a colour wheel that can fold into a square for picking free colours. The public mode
 * methods prepare the wheel and pass a row of `MODE_SWITCHES` to the material, and `Update` then
 * carries the animation to its end. Drags only push `turnSpeed`; `LateUpdate` makes `turn` of it
 * and `ApplyTurn` passes that on as `appliedTurn`, from which the drawing, the tapping and the hue
 * are worked out. The material exists from the first opening on, and much of the code does nothing
 * before. `PalletContrl` separately shows and hides the buttons.
 */
#include "activities/palette/pallet_motion.h"

#include "activities/palette/radial_pallets.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "host/ui/rect_math.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shader_values.h"

#include <optional>

namespace Draxen
{

namespace
{

enum Shape { WHEEL, FOLDING, SQUARE };  // as the material knows them
constexpr float AT_REST = 2;            // its "_Expand" for a wheel that no longer grows or shrinks
constexpr float SQUARE_REACH = 0.7f;    // sides from its centre

/// How an animation begins. What is left empty stays as it is.
struct ModeSwitch {
    Shape shape;
    bool isCustom;
    std::optional<bool> isClosing;
    float progress;  // it grows from 0 and shrinks from 1
    // The speeds differ by object, so the constant table names the member and `Switch` reads its
    // value.
    float PalletMotion::* speed;
    float fade;
    // Where this is false, the material keeps its old "_Expand" until the first step of the
    // animation.
    bool showsProgress;  // at once
    // `Fold` leaves it empty because `MatchColor` brings the marker out once the square is there.
    std::optional<bool> showsMarker;
};

// clang-format off
constexpr ModeSwitch MODE_SWITCHES[] = {
    {WHEEL,   false, false,        0, &PalletMotion::expandSpeed, 1, true,  false},         // OpenWheel
    {WHEEL,   false, true,         1, &PalletMotion::shrinkSpeed, 1, false, false},         // CloseWheel
    {SQUARE,  true,  false,        1, &PalletMotion::shrinkSpeed, 0, true,  true},          // OpenSquare
    {SQUARE,  false, true,         0, &PalletMotion::shrinkSpeed, 0, true,  false},         // CloseSquare
    {FOLDING, true,  std::nullopt, 1, &PalletMotion::expandSpeed, 1, false, std::nullopt},  // Fold
    {FOLDING, false, std::nullopt, 0, &PalletMotion::expandSpeed, 1, false, false},         // Unfold
};
// clang-format on

struct Hsv {
    float hue = 0, saturation = 0, value = 0;
    explicit Hsv(const Color& color) { color.ToHsv(hue, saturation, value); }
};

}

RadialPallets& PalletMotion::wheel() const
{
    return *gameObject().GetComponent<RadialPallets>();
}

bool PalletMotion::hasWheel() const
{
    // `ShowTurn` and `Select` read the rings without asking, so callers check this first.
    return mat && !wheel().rings.empty();
}

void PalletMotion::InitWithMat()
{
    RadialPallets& mesh = wheel();
    mesh.InitMesh();
    mesh.MarkVertices();
    mat->SetFloat("_Reslution"_id, mesh.resref.y * 0.5f);
    mat->SetVector("_Center"_id, AsVector4(transform().localPosition()));

    const float pitch = mesh.tile.x + mesh.tile.z, side = pitch * (mesh.trim.y - mesh.trim.x + 1);
    // The square is centred on height 0 and ends at `tile.w + 1` pitches. With a pitch of 20, a
    // trim from 2 to 6 and a `tile.w` of 7, its side is 100 and it reaches from 60 to 160 across
    // and from -50 to 50 in height.
    square = {(mesh.tile.w + 1) * pitch - side, -side / 2, side, side};
    if (hasWheel()) ShowTurn();  // it is counted in segments
}

void PalletMotion::OnRectDimensionsChanged()
{
    // Before the first opening there is nothing to refresh, and `Open` does this work itself.
    if (mat) InitWithMat();
}

void PalletMotion::OnDestroy()
{
    DestroyOwned(mat);
}

Ref<Texture2D> PalletMotion::GetPalletTexture() const
{
    return wheel().tex;
}

void PalletMotion::ChangePalletTexture(Texture2D* texture)
{
    wheel().tex = texture;
    if (mat) InitWithMat();
}

// ---- Modes

void PalletMotion::Open(const Color& current)
{
    if (!mat) {
        wheel().Init();
        mat = New<Material>(*wheel().material());  // or the next wheel would open as this one is left
        wheel().SetMaterial(mat.Get());
    }
    InitWithMat();  // what lies on the screen may have changed
    // A spin left over from the last time ends here, but the wheel keeps the angle it had.
    turnSpeed = 0;
    // This already calls `actionColorChanged`, so opening reports the current colour.
    SetSelectColor(current);
}

void PalletMotion::Switch(Mode mode)
{
    if (!mat) return;  // never opened
    // The mode is the index, so the rows must stay in the order of the enum.
    const ModeSwitch& to = MODE_SWITCHES[static_cast<size_t>(mode)];
    mat->SetFloat("_Custom"_id, static_cast<float>(to.shape));
    isAnimating = true;
    isCustom = to.isCustom;
    // Folding and unfolding say nothing about closing and keep what was set before.
    isClosing = to.isClosing.value_or(isClosing);
    progress = to.progress;
    // The start decides the direction: from 0 it grows, from 1 it shrinks. A `shrinkSpeed` of 2
    // closes the wheel at -2 per second, in half a second.
    progressSpeed = progress == 0 ? this->*to.speed : -(this->*to.speed);
    fade = to.fade;
    mat->SetFloat("_Fade"_id, fade);
    if (to.showsProgress) mat->SetFloat("_Expand"_id, progress);
    if (to.showsMarker) colorPicker->gameObject().SetActive(*to.showsMarker);
}

void PalletMotion::OpenRadialPallet(const Color& current)
{
    Open(current);
    Switch(Mode::OpenWheel);
    if (SelectColor(current)) return;
    selection = {1, 1, radians(), static_cast<float>(Time::time)};
    mat->SetVector("_Select"_id, selection);
}

void PalletMotion::OpenCustomColor(const Color& current)
{
    Open(current);
    Switch(Mode::OpenSquare);
    // It has to follow `Open`, which sets the selected colour and measures the square that the
    // marker is placed in.
    MatchColor();
}

void PalletMotion::OpenCustomColorWithNoAnim(const Color& current)
{
    OpenCustomColor(current);
    // Set after `Switch`, which would overwrite it. A frame of 0.02 seconds moves the progress by
    // -2, so it is clamped to 0 in one step.
    progressSpeed = -100;
}

void PalletMotion::GoToCustomColor()
{
    Switch(Mode::Fold);
    ShowHue(Hsv(selectedColor_).hue);
    // The hue shows at once, but turn and marker wait until `Expand` reaches 0. Until then
    // `ApplyTurn` leaves the colour alone, so a wheel still spinning can't change it.
    waitsToMatch = true;
}

void PalletMotion::GoToRadialPallet()
{
    // If the colour from the square is in no cell, it stays selected and only the cell's
    // coordinates are reset.
    SelectColor(selectedColor());
    Switch(Mode::Unfold);
}

void PalletMotion::Update()
{
    if (isAnimating) Expand();
}

void PalletMotion::Expand()
{
    // Clamping lands exactly on 0 or 1, which the comparisons below rely on.
    progress = Mathx::Clamp01(progress + progressSpeed * Time::deltaTime);
    mat->SetFloat("_Expand"_id, progress);
    if (progressSpeed < 0) {
        // A shrinking wheel stays as it is until the progress falls below `fadein`. If the fading
        // hasn't finished by the end, the next line finishes it.
        if (progress < fadein) fade = std::max(0.0f, fade - fadeSpeed * Time::deltaTime);
        if (progress == 0) fade = 0;
        mat->SetFloat("_Fade"_id, fade);
    }
    if (progress == 0 && isCustom && waitsToMatch) MatchColor();
    if (progress != 0 && progress != 1) return;

    isAnimating = false;
    if (!isCustom) mat->SetFloat("_Expand"_id, AT_REST);
    // It comes last, so a callback that starts another mode isn't undone by the lines above.
    if (isClosing) actionClose();
}

// ---- Spinning

void PalletMotion::OnPointerUp(PointerEvent&)
{
    // In the custom mode the friction of holding stays in force after the release.
    if (!isCustom) friction = frictionReleaseSpeed;
}

void PalletMotion::OnBeginDrag(PointerEvent& event)
{
    // The start decides for the whole drag: one begun in the square goes on picking outside it,
    // and one begun elsewhere goes on turning the wheel across it.
    if (finger.Follows(DragStep::Begin, event)) isDragInCustomSquare = isCustom && checkInCustomSquare(event.position);
}

void PalletMotion::OnDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Move, event)) return;
    Vector2 arm = ToLocal(event.position);
    if (isCustom && isDragInCustomSquare) return PickColor(arm);
    float sensitivity = DeviceInput::mouseDown(0) ? mouseDragSensitivity : gustureDragSensitivity;
    if (isCustom) {
        sensitivity *= customDragSensitivityMultiplier;
        // The turn is now felt around the square, so the arm is measured from its centre instead
        // of the wheel's.
        arm -= square.center();
    }
    // The cross product of arm and movement counts only what goes around the centre, anticlockwise
    // as positive. An arm of 100, 0 moved by 0, 5 with a sensitivity of 1 and a `speedFactor` of
    // 10 adds 50 degrees per second. A factor of 0 turns dragging off.
    if (speedFactor != 0) turnSpeed += (event.delta.y * arm.x - event.delta.x * arm.y) * sensitivity / speedFactor;
}

void PalletMotion::LateUpdate()
{
    if (!hasWheel()) return;
    mat->SetVector("_Center"_id, AsVector4(transform().localPosition()));
    // At 1 degree per second or less the wheel stands still. Above that, a friction of 2 over 0.02
    // seconds leaves 96 percent of the speed.
    if (std::abs(turnSpeed) > 1) {
        turnSpeed *= std::max(0.0f, 1 - friction * Time::deltaTime);  // a long frame doesn't throw it back
        turn += turnSpeed * Time::deltaTime;
    }
    // `MatchColor` sets `turn` too, so this also takes over a turn that came from a colour and not
    // from a spin.
    if (turn != appliedTurn) ApplyTurn();
}

float PalletMotion::hue() const
{
    // The inverse of the turn in `MatchColor`: hue 0.25 is a turn of 0, and a turn of -90 gives
    // 180 / 360, hue 0.5.
    return Mathx::Repeat(90 - appliedTurn, 360) / 360;
}

void PalletMotion::ApplyTurn()
{
    // It must be set before the rest, since `ShowTurn` and `hue` read it and not `turn`.
    appliedTurn = turn;
    ShowTurn();
    if (!isCustom || waitsToMatch) return;
    const Hsv before(selectedColor_);
    SetSelectColor(Color::FromHsv(hue(), before.saturation, before.value));
    // Only the hue has changed, so the marker gets a new colour but keeps its place.
    colorPicker->SetColor(selectedColor_.Gamma());
    ShowHue(hue());
}

void PalletMotion::ShowHue(float hue)
{
    // `ChangeCustomColor` can lead here before the wheel was ever opened, hence the check.
    if (mat) mat->SetColor("_Color"_id, Color::FromHsv(hue, 1, 1));
}

void PalletMotion::ShowTurn()
{
    const RadialPallets& mesh = wheel();
    const auto columns = static_cast<float>(mesh.columns());
    // The turn as a fraction of all columns, wrapped so that it is never negative. With 12 columns
    // of 30 degrees, 45 degrees are 1.5 segments, or 0.125.
    mat->SetFloat("_Rotation"_id, Mathx::Repeat(radians() / mesh.rings[RadialPallets::INNER_LAYERS].arc, columns) / columns);

    std::vector<Vector4> withinSegment;
    std::vector<float> inSegments;
    for (size_t i = 0; i < mesh.rings.size(); ++i) {
        // Each ring gets its turn twice: the angle left over within a segment, and the signed
        // count of segments. For 45 degrees and an arc of 30 that is 15 degrees and -1.5, or 1.5
        // for the ring at index 1, which counts the other way.
        const float arc = mesh.rings[i].arc, rest = Mathx::Repeat(radians(), arc);
        withinSegment.push_back({std::cos(rest), std::sin(rest)});
        inSegments.push_back((i == 1 ? radians() : -radians()) / arc);
    }
    mat->SetVectorArray("_Angle"_id, withinSegment);
    mat->SetFloatArray("_Rotf"_id, inSegments);

    const Vector2 centre = transform().position().XY();
    // After a tap, `selection.w` holds the turn at that moment. The place the selection spreads
    // from is moved on by the difference, so that it goes along with the wheel.
    const float sinceTap = radians() - selection.w;
    mat->SetVector(
        "_Source"_id,
        AsVector4((RadialPallets::Rotate(tapPoint - centre, {std::cos(sinceTap), std::sin(sinceTap)}) + centre).WithZ()));
}

// ---- Picking from the wheel

void PalletMotion::SetSelectColor(const Color& color, bool invoke)
{
    selectedColor_ = color;
    if (invoke) actionColorChanged(color);
}

bool PalletMotion::SelectColor(const Color& color)
{
    const auto& groups = wheel().colorGroupList;
    for (size_t group = 0; group < groups.size(); ++group) {
        // If several groups have the colour, the first one wins.
        const auto found = std::ranges::find(groups[group], color);
        if (found == groups[group].end()) continue;
        selectedCell = {static_cast<float>(group) - RadialPallets::INNER_LAYERS,
                        static_cast<float>(found - groups[group].begin())};
        SetSelectColor(color);
        actionColorChanged(color);  // the scripts hear of it twice
        return true;
    }
    selectedCell = {};
    return false;
}

Vector2 PalletMotion::ToLocal(Vector2 screenPos) const
{
    Vector2 point;
    RectMath::ScreenToLocal(rectTransform(), screenPos, gameObject().InParents<Canvas>(true)->eventCamera(), point);
    return point;
}

void PalletMotion::OnPointerClick(PointerEvent& event)
{
    // The click that ends a drag picks nothing, or each spin would also choose a colour.
    if (!hasWheel() || event.dragging) return;
    if (isCustom)
        SetColorPickerPosition(event.position);
    else
        Select(ToLocal(event.position));
}

void PalletMotion::Select(Vector2 point)
{
    const RadialPallets& mesh = wheel();
    // The cells begin beyond the inner rings. With a radius of 50 and 2 rings of 20 with gaps of 5
    // that is at 100; with cells of 30 and spaces of 5, a tap at 180 gives 80 / 35, cell 2.
    const float firstCell = mesh.radius + (mesh.ring.back().y + mesh.gap.y) * static_cast<float>(mesh.ring.size());
    const float cell = std::floor((point.Length() - firstCell) / (mesh.size.y + mesh.space.y));
    if (!(point.Length() > firstCell && cell >= 0)) return;

    const RadialPallets::Ring& sectors = mesh.rings.back();
    const auto columns = static_cast<float>(mesh.columns());
    // The negated x makes the angle of the tap start at the left and grow clockwise. Subtracting
    // the turn finds the sector as it lay before the wheel was spun.
    const float angle = sectors.upper + sectors.arc - std::atan2(point.y, -point.x) - radians();
    // Wrapping brings numbers from both ends back into the wheel: of 12 columns, -1 becomes 11.
    const float column = Mathx::Repeat(std::ceil(angle / sectors.arc + displace.x), columns);
    const int group = Mathx::ToInt(column) + RadialPallets::INNER_LAYERS;
    if (group >= std::ssize(mesh.colorGroupList)) return;
    const std::vector<Color>& cells = mesh.colorGroupList[static_cast<size_t>(group)];
    // A column may have fewer cells than the tap reaches for. That counts as clear, and clear
    // cells can't be picked.
    const Color color = cell < static_cast<float>(cells.size()) ? cells[static_cast<size_t>(cell)] : Color::Clear;
    const Vector2 tapped{column, cell + RadialPallets::INNER_LAYERS};
    if (color == Color::Clear || (tapped == selectedCell && color == selectedColor_)) return;
    if (!(point.y > selectableArea.x && point.y < selectableArea.y)) return;

    selectedCell = tapped;
    SetSelectColor(color);
    // Column 3 of 12 becomes 0.25. Rows count from 1, so cell 1 of 8 layers becomes 2 / 8.
    selection = {column / columns, (cell + 1) / static_cast<float>(mesh.layerCount() - RadialPallets::INNER_LAYERS),
                 static_cast<float>(Time::time), radians()};
    tapPoint = {2 * point.x / static_cast<float>(ScreenInfo::width) - 1,
                2 * point.y / static_cast<float>(ScreenInfo::height) - 1};
    mat->SetVector("_Select"_id, selection);
    mat->SetVector("_Source"_id, AsVector4(tapPoint.WithZ()));
    ShowHue(Hsv(selectedColor_).hue);
}

// ---- Picking from the square: the saturation grows to the left, the value upwards

bool PalletMotion::CheckInCustomSquareByLocalPos(Vector2 point) const
{
    // The reach is a circle: 0.7 sides end just short of the corners, which are about 0.707 away,
    // but go 0.2 sides beyond the middle of each edge. `PickColor` brings such points back to the
    // edge.
    return Vector2::Distance(point, square.center()) < square.width * SQUARE_REACH;
}

void PalletMotion::SetColorPickerPosition(Vector2 screenPos)
{
    if (checkInCustomSquare(screenPos)) PickColor(ToLocal(screenPos));
}

void PalletMotion::MoveColorPickerPosition(Vector2 delta)
{
    const Vector2 point = colorPicker->transform().localPosition().XY() + delta;
    // A step that would leave the reach is dropped whole, and the marker stays put.
    if (CheckInCustomSquareByLocalPos(point)) PickColor(point);
}

void PalletMotion::PickColor(Vector2 point)
{
    // Clamping to the square keeps saturation and value between 0 and 1. In a square from 60 to
    // 160 across and -50 to 50 in height, the point 135, 0 gives a saturation of 0.25 and a value
    // of 0.5.
    const Vector2 inside = square.ClosestPoint(point);
    SetSelectColor(Color::FromHsv(hue(), (square.xMax() - inside.x) / square.width, (inside.y - square.y) / square.height));
    // It comes after the colour is set, because the marker is painted with the selected colour.
    PlaceMarker(inside);
}

void PalletMotion::ChangeCustomColor(const Color& color)
{
    SetSelectColor(color, false);
    MatchColor();
}

void PalletMotion::MatchColor()
{
    const Hsv color(selectedColor_);
    // Only the target is set here; `LateUpdate` applies it to the wheel.
    turn = color.hue * -360 + 90;
    ShowHue(color.hue);
    colorPicker->gameObject().SetActive(true);
    // The reverse of `PickColor`: in a square that ends at 160 and is 100 wide, a saturation of
    // 0.25 puts the marker at 135.
    PlaceMarker({square.xMax() - color.saturation * square.width, square.y + color.value * square.height});
    waitsToMatch = false;
}

void PalletMotion::PlaceMarker(Vector2 point)
{
    colorPicker->transform().SetLocalPosition(point.WithZ());
    colorPicker->SetColor(selectedColor_.Gamma());
}

void PalletMotion::Describe(TypeBuilder<PalletMotion>& t)
{
    using P = PalletMotion;
    t.Name("PalletMotion").Base<UiComponent>();
    t.Saved<Access::None>("gustureDragSensitivity", &P::gustureDragSensitivity);
    t.Saved<Access::None>("mouseDragSensitivity", &P::mouseDragSensitivity);
    t.Saved<Access::None>("customDragSensitivityMultiplier", &P::customDragSensitivityMultiplier);
    t.Saved<Access::None>("speedFactor", &P::speedFactor);
    t.Saved<Access::None>("frictionAcceleratedSpeed", &P::frictionAcceleratedSpeed);
    t.Saved<Access::None>("frictionReleaseSpeed", &P::frictionReleaseSpeed);
    t.Saved<Access::None>("expandSpeed", &P::expandSpeed);
    t.Saved<Access::None>("shrinkSpeed", &P::shrinkSpeed);
    t.Saved<Access::None>("fadein", &P::fadein);
    t.Saved<Access::None>("fadeSpeed", &P::fadeSpeed);
    t.Saved<Access::None>("selectableArea", &P::selectableArea);
    t.Saved<Access::None>("displace", &P::displace);
    t.Saved<Access::None>("colorPicker", &P::colorPicker);

    // The callbacks are open for writing but aren't among the saved fields.
    t.Field<Access::Write>("actionColorChanged", &P::actionColorChanged);
    t.Field<Access::Write>("actionClose", &P::actionClose);
    t.Method("OpenRadialPallet", &P::OpenRadialPallet);
    t.Method("CloseRadialPallet", &P::CloseRadialPallet);
    t.Method("OpenCustomColor", &P::OpenCustomColor);
    t.Method("OpenCustomColorWithNoAnim", &P::OpenCustomColorWithNoAnim);
    t.Method("CloseCustomColor", &P::CloseCustomColor);
    t.Method("GoToCustomColor", &P::GoToCustomColor);
    t.Method("GoToRadialPallet", &P::GoToRadialPallet);
    t.Method("ChangeCustomColor", &P::ChangeCustomColor);
    t.Method("MoveColorPickerPosition", &P::MoveColorPickerPosition);
    t.Method("SetColorPickerPosition", &P::SetColorPickerPosition);
}

// ---- The buttons

void PalletContrl::Start()
{
    // Looked up here, which is why `Describe` doesn't list it among the saved fields.
    controller = gameObject().InChildren<PalletMotion>();
}

void PalletContrl::OpenPallet()
{
    open = true;
    close = false;
    radialPallet->SetActive(true);
    ShowButtons(true);
    colorBtn->SetActive(false);
}

void PalletContrl::Custom()
{
    custom = true;
    ShowTitle(true);
}

void PalletContrl::ClosePallet()
{
    // `radialPallet` and `colorBtn` stay as `OpenPallet` left them.
    open = false;
    ShowButtons(false);
    ShowTitle(false);
}

void PalletContrl::ShowButtons(bool show)
{
    confirmBtn->SetActive(show);
    closeBtn->SetActive(show);
    customBtn->gameObject().SetActive(show);
}

void PalletContrl::ShowTitle(bool show)
{
    title->gameObject().SetActive(show);
    arrow->gameObject().SetActive(show);
}

void PalletContrl::Describe(TypeBuilder<PalletContrl>& t)
{
    t.Name("PalletContrl").Base<Component>();
    t.Saved<Access::None>("radialPallet", &PalletContrl::radialPallet);
    t.Saved<Access::None>("colorBtn", &PalletContrl::colorBtn);
    t.Saved<Access::None>("confirmBtn", &PalletContrl::confirmBtn);
    t.Saved<Access::None>("closeBtn", &PalletContrl::closeBtn);
    t.Saved<Access::None>("customBtn", &PalletContrl::customBtn);
    t.Saved<Access::None>("title", &PalletContrl::title);
    t.Saved<Access::None>("arrow", &PalletContrl::arrow);
    t.Method<Access::None>("OpenPallet", &PalletContrl::OpenPallet);
    t.Method<Access::None>("Custom", &PalletContrl::Custom);
    t.Method<Access::None>("ClosePallet", &PalletContrl::ClosePallet);
}

static const Registered<PalletMotion, PalletContrl> registered;

}
