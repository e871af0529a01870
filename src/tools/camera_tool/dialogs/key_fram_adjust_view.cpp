/*
 * Edits one position key of a shot through six tangent sliders and a text field. Show fills the
 * controls from the key and stores its time in the shot's editedTime, which later edits use to
 * find the key again, even after it has been moved. A change to a slider or the text goes straight
 * into the position curve, and the path is redrawn.
 */
#include "tools/camera_tool/dialogs/key_fram_adjust_view.h"

#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/ui/controls/input_field.h"
#include "tools/camera_tool/const.h"
#include "tools/camera_tool/utils.h"
#include "tools/child_lookup.h"
#include "ui/widgets/ui_button.h"

#include <limits>

namespace Draxen::PCCameraTool
{

namespace
{

// Entry i belongs to sliders[i]: the child's path, the axis and the side of the tangent that this
// slider edits. Awake, Start and Show all rely on this order, so the table needs as many entries
// as there are sliders.
constexpr struct {
    std::string_view path;
    CurveBase::Axis axis;
    CurveBase::Tangent side;
} tangents[] = {{"XIn", CurveBase::X, &CurvePoint::inTangent}, {"XOut", CurveBase::X, &CurvePoint::outTangent},
                {"YIn", CurveBase::Y, &CurvePoint::inTangent}, {"YOut", CurveBase::Y, &CurvePoint::outTangent},
                {"ZIn", CurveBase::Z, &CurvePoint::inTangent}, {"ZOut", CurveBase::Z, &CurvePoint::outTangent}};

// Text that is no number gives 0, and so does one too large for a float, such as 1e39. NaN fails
// the comparison and becomes 0 as well, so neither infinity nor NaN gets into a curve.
float FiniteOrZero(std::string_view text)
{
    const double number = ParseDouble(text).value_or(0);
    return std::abs(number) <= std::numeric_limits<float>::max() ? static_cast<float>(number) : 0;
}

}

void KeyFramAdjustView::Awake()
{
    inputField = RequiredChild<InputField>(transform(), "PosInput/InputField");
    for (size_t i = 0; i < sliders.size(); ++i)
        sliders[i] = SliderInst(RequiredChild(transform(), tangents[i].path), Const::TANGENT_MIN, Const::TANGENT_MAX);
}

void KeyFramAdjustView::Start()
{
    for (size_t i = 0; i < sliders.size(); ++i)
        sliders[i].AddValueChangeListener(Call(this, &KeyFramAdjustView::SetTangent, tangents[i].axis, tangents[i].side));
    const Ref<UIButton> confirm = RequiredChild<UIButton>(transform(), "Confirm");
    confirm->actionClick = Call(this, &KeyFramAdjustView::Hide);
    SetBtn(*confirm, "OK");
    inputField->onEndEdit.Add(this, &KeyFramAdjustView::onEndEdit);
}

void KeyFramAdjustView::Update()
{
    if (DeviceInput::keyDown(KeyCode::Escape)) Hide();
}

void KeyFramAdjustView::Show(Held<CutScene> scene, float time)
{
    const auto keys = scene->positionCurve.GetXYZWKeyframes(time);
    // With no key at this time the dialog stays as it is, and so does the shot it held before.
    if (!keys) return;
    gameObject().SetActive(true);
    cutScene = std::move(scene);
    // SetTangent writes to this shot at editedTime, so both are in place before the sliders
    // receive their values.
    cutScene->editedTime = time;
    for (size_t i = 0; i < sliders.size(); ++i) sliders[i].SetValue((*keys)[tangents[i].axis].*tangents[i].side);
    curPos = cutScene->positionCurve.GetPosition(time, cutScene->samplingType);
    inputField->SetText(Format("{0:F2}, {1:F2}, {2:F2}", curPos.x, curPos.y, curPos.z));
}

void KeyFramAdjustView::Hide()
{
    gameObject().SetActive(false);
}

void KeyFramAdjustView::SetTangent(CurveBase::Axis axis, CurveBase::Tangent side, float value)
{
    if (!cutScene) return;
    cutScene->positionCurve.SetTangent(axis, side, cutScene->editedTime, value);
    Utils::RefreshPath(cutScene.Get(), cutScene->samplingType);
}

void KeyFramAdjustView::onEndEdit(std::string_view text)
{
    curPos = GetPos(text);
    // SetPos on a time without a key would add one, and so bring a deleted key back.
    if (!cutScene || !cutScene->positionCurve.IsKeyFram(cutScene->editedTime)) return;  // it may be deleted by now
    cutScene->SetPos(cutScene->editedTime, curPos);
    Utils::RefreshPath(cutScene.Get(), cutScene->samplingType);
}

Vector3 KeyFramAdjustView::GetPos(std::string_view text) const
{
    // Fewer than three parts keep the last position. Parts after the third are ignored, so
    // "1,2,3,4" gives 1, 2, 3, while "1,x,3" gives 1, 0, 3.
    const std::vector<std::string> parts = Split(text, ',');
    if (parts.size() < 3) return curPos;
    return {FiniteOrZero(parts[0]), FiniteOrZero(parts[1]), FiniteOrZero(parts[2])};
}

void KeyFramAdjustView::Describe(TypeBuilder<KeyFramAdjustView>& t)
{
    t.Name("Draxen.PCCameraTool.KeyFramAdjustView").Base<Component>();
}

static const Registered<KeyFramAdjustView> registered;

}
