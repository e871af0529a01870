/*
 * Draws a feedback form in immediate mode: every pass sizes the styles to the screen, handles the
 * toggles, then draws what the visibility flags allow. A click on the floating button starts the
 * screenshot routine, which opens the panel; the panel edits the fields and the picture list in
 * place and starts the upload. Those routines set the same flags and nowTime, which are read here
 * to show a message and take it away. QAProtocolPrefabHolder creates the form's object once and
 * keeps it across scene loads.
 */
#include "tools/qa/legacy_ui.h"

#include "host/assets/copies_template.h"
#include "host/assets/instantiate.h"
#include "host/device/device_input.h"
#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/textures/texture.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"

namespace Draxen
{

namespace
{

constexpr size_t MostPictures = 3;

/// For screens below a height, in pixels.
constexpr struct Sizes {
    // The limit is exclusive: a screen 1080 pixels high falls in the second row. The rows must
    // rise, and the last one takes whatever is left, so that the search in FitToScreen finds a
    // row.
    int below;
    float label, unit;
    int fieldFont, noteFont, buttonFont, skinFont;
} sizesByScreen[] = {{1080, 40, 33, 28, 19, 21, 28}, {1440, 60, 50, 36, 28, 32, 32}, {INT32_MAX, 90, 65, 52, 38, 48, 52}};

Rect Pixels(int x, int y, int width, int height)
{
    return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(width), static_cast<float>(height)};
}

/// The panel lies on a grid of 36 by 24 cells.
int Columns(int count)
{
    // The division comes first and drops the remainder: at a width of 1920 a cell is 53 pixels, so
    // 22 columns take 1166.
    return count * (ScreenInfo::width / 36);
}

int Rows(int count)
{
    return count * (ScreenInfo::height / 24);
}

// Empty text passes, so a blank field shows no hint; Upload does its own test for that. The
// unsigned char parameter matters because isalnum is undefined for most negative values.
bool IsMailPrefix(std::string_view text)
{
    const auto isAllowed = [](unsigned char c) { return std::isalnum(c) || c == '@' || c == '.' || c == '_'; };
    return text.size() <= 80 && std::ranges::all_of(text, isAllowed);
}

void KeepOnScreen(float& start, float size, int screenSize)
{
    start = std::max(start, 0.0f);
    // On a landscape screen of 1920 by 1080, a button 72 pixels wide at 1900 goes back to 1848.
    if (start + size > static_cast<float>(screenSize)) start = static_cast<float>(screenSize - ScreenInfo::height / 15);
}

}

LegacyUI::LegacyUI()
{
    const int side = std::min(ScreenInfo::width, ScreenInfo::height) / 15;
    windowRect = Pixels(ScreenInfo::width * 32 / 36, Rows(1), side, side);
}

void LegacyUI::Update()
{
    // Only a rise gives a positive jolt: from -0.2 to 2.1 it is 2.3, enough for the limit of 2 in
    // ToggleByKeysOrShake.
    jolt = DeviceInput::acceleration.y - lastAcceleration;
    lastAcceleration = DeviceInput::acceleration.y;
}

void LegacyUI::OnDestroy()
{
    ClearPictures();
}

void LegacyUI::OnGui()
{
    ScreenInfo::toPortrait = false;
    // Must precede the drawing, which uses the units and font sizes set there.
    FitToScreen();
    ToggleByKeysOrShake();
    if (isFeedbackBtnShow) {
        // The returned rectangle carries the drag, so it is stored first and then clamped to the
        // screen.
        windowRect = DebugGui::Window(0, windowRect, Call(this, &LegacyUI::WindowFunction), {}, &dragWindowStyle);
        KeepOnScreen(windowRect.x, windowRect.width, ScreenInfo::width);
        KeepOnScreen(windowRect.y, windowRect.height, ScreenInfo::height);
    }
    if (isFeedbackPanelShow) {
        const Rect place = Pixels(Columns(6), Rows(3), Columns(22), Rows(19));
        DebugGui::Window(1, place, Call(this, &LegacyUI::ShowFeedbackPanel), {}, &feedbackPanelStyle);
    }
    if (isMessagePanelShow) {
        Rect toast = Area(-2, -1, 5, 1.5f);
        toast.x += static_cast<float>(ScreenInfo::width / 2);
        toast.y += static_cast<float>(ScreenInfo::height / 2);
        DebugGui::Label(toast, "", &succWindowStyle);
    }
    // Both messages share one clock: they go three seconds after the last change of nowTime.
    if (Time::realtimeSinceStartup() > nowTime + 3) isMessagePanelShow = isErrorMessageShow = false;
}

void LegacyUI::FitToScreen()
{
    const Sizes& sizes = *std::ranges::find_if(sizesByScreen, [](const Sizes& s) { return ScreenInfo::height < s.below; });
    elemHeight = sizes.label;
    unitPixel = sizes.unit;
    // Wide screens get longer fields: 2400 by 1080 exceeds two to one and gives 17 units, 1920 by
    // 1080 gives 15.
    fieldLength = unitPixel * (ScreenInfo::width > 2 * ScreenInfo::height ? 17 : 15);
    mailFieldStyle.fontSize = issueAreaStyle.fontSize = sizes.fieldFont;
    noteLabelStyle.fontSize = errorLabelStyle.fontSize = deviceFieldStyle.fontSize = sizes.noteFont;
    bugButtonStyle.fontSize = suggestionButtonStyle.fontSize = sizes.buttonFont;

    GuiSkin& skin = DebugGui::skin();
    skin.label.fontSize = skin.textField.fontSize = skin.textArea.fontSize = sizes.skinFont;
    skin.label.textColor = {34 / 255.0f, 34 / 255.0f, 34 / 255.0f, 1};
    skin.label.alignment = TextAnchor::LowerLeft;
}

void LegacyUI::ToggleByKeysOrShake()
{
    const GuiEvent& event = DebugGui::event();
    if (event.type == GuiEvent::KeyDown && event.keyCode == KeyCode::Z && event.control && event.shift) {
        isFeedbackBtnShow = !isFeedbackBtnShow;
        Log::Write(LogType::Message, "ctrl+Shift+z");
    }
    // jolt keeps its value until the next Update, so it is looked at on draw events alone and not
    // again on the frame's other events.
    if (event.type != GuiEvent::Draw || jolt <= 2) return;
    // The first jolt only starts the clock. With jolts at 10.0, 10.3 and 10.6 seconds the third
    // one toggles the button, and the reset makes the next jolt a first one again.
    if (!firstShakeTime) firstShakeTime = Time::realtimeSinceStartup();
    if (Time::realtimeSinceStartup() - *firstShakeTime <= 0.5f) return;
    isFeedbackBtnShow = !isFeedbackBtnShow;
    DeviceInput::Vibrate();
    firstShakeTime.reset();
}

void LegacyUI::WindowFunction(int)
{
    const GuiEvent::Type type = DebugGui::event().type;
    if (type == GuiEvent::PointerDown) mouseDownPosition = windowRect;
    // A release counts as a click only if the button hasn't moved since the press, so a drag takes
    // no screenshot. The exchange clears the stored position for the next press.
    if (type == GuiEvent::PointerUp && std::exchange(mouseDownPosition, {}) == windowRect) StartRoutine(GetScreenShot());
    DebugGui::DragWindow();
}

Rect LegacyUI::Area(float x, float y, float width, float height) const
{
    return {x * unitPixel, y * unitPixel, width * unitPixel, height * unitPixel};
}

Rect LegacyUI::Line(float x, float y, float width) const
{
    // elemHeight is already in pixels, so it isn't scaled like the others.
    return {x * unitPixel, y * unitPixel, width * unitPixel, elemHeight};
}

void LegacyUI::ShowFeedbackPanel(int)
{
    // Positions here are relative to the panel, which is 22 columns wide, so the button sits in
    // its upper right corner.
    if (DebugGui::Button(Pixels(Columns(22) - Rows(2), 0, Rows(2), Rows(2)), "", &closeButtonStyle)) isFeedbackPanelShow = false;
    DrawCaptions();
    DrawFields();
    DrawPictures();
    if (DebugGui::Button(Area(5.6f, 14, 4, 1.8f), "@BUG", &bugButtonStyle)) StartRoutine(Upload("bug"));
    if (DebugGui::Button(Area(11, 14, 4, 1.8f), "@建议", &suggestionButtonStyle)) StartRoutine(Upload("suggestion"));
}

void LegacyUI::DrawCaptions()
{
    static constexpr struct {
        float y;
        std::string_view caption, hint;
    } rows[] = {{1.8f, "反馈用户", "(邮箱前缀)"},
                {4.4f, "问题描述", ""},
                {7.8f, "问题机型", "(自动获取并上报)"},
                {10, "截图上传", "(点击缩略图删除)"}};
    for (const auto& [y, caption, hint] : rows) {
        DebugGui::Label(Line(1, y, 4), caption);
        if (!hint.empty()) DebugGui::Label(Line(1, y + 1.2f, 4), hint, &noteLabelStyle);
    }
    DebugGui::Label(Line(4, 16, 5), "注：提交后信息录入问题收集系统，反馈入口ICON可通过“摇一摇”开关", &noteLabelStyle);
    if (isErrorMessageShow) DebugGui::Label(Line(15.5f, 13, 5), errorMessage, &errorLabelStyle);
}

void LegacyUI::DrawFields()
{
    // fieldLength is in pixels and Area multiplies by the unit, hence the division.
    const auto field = [this](float y, float height) { return Area(5.6f, y, fieldLength / unitPixel, height); };
    mail = DebugGui::TextField(field(1.8f, 1.8f), mail, &mailFieldStyle);
    if (!IsMailPrefix(mail))
        DebugGui::Label(Area(5.6f, 3.6f, 4, 0.8f * elemHeight / unitPixel), "请输入规范的邮箱前缀", &errorLabelStyle);
    issueContent = DebugGui::TextArea(field(4.4f, 3), issueContent, &issueAreaStyle);
    // Refilled whenever it is empty, so the tester can edit the text, but clearing it brings the
    // detected one back.
    if (deviceInfo.empty()) deviceInfo = GetDeviceInfo();
    deviceInfo = DebugGui::TextField(field(8, 1.5f), deviceInfo, &deviceFieldStyle);
}

void LegacyUI::DrawPictures()
{
    const auto place = [this](size_t index) { return Area(5.6f + 3.4f * static_cast<float>(index), 10, 3, 3); };
    // Runs backwards, so erasing one entry doesn't shift those still to be drawn.
    for (size_t i = pictures.size(); i-- > 0;) {
        if (!DebugGui::PictureButton(place(i), pictures[i].thumbnail.Get(), &imageButtonStyle)) continue;
        DestroyLater(pictures[i].thumbnail.Get());
        pictures.erase(pictures.begin() + static_cast<ptrdiff_t>(i));
    }
    // The add button takes the next free place, at x 5.6, 9 or 12.4 units, and goes away once
    // there are three pictures.
    if (pictures.size() < MostPictures && DebugGui::Button(place(pictures.size()), "", &addButtonStyle)) PickImage(512);
}

void LegacyUI::Describe(TypeBuilder<LegacyUI>& t)
{
    t.Name("LegacyUI").Base<Component>();
    t.Saved<Access::None>("projectID", &LegacyUI::projectID);
    t.Saved<Access::None>("dragWindowStyle", &LegacyUI::dragWindowStyle);
    t.Saved<Access::None>("succWindowStyle", &LegacyUI::succWindowStyle);
    t.Saved<Access::None>("dragButtonStyle", &LegacyUI::dragButtonStyle);
    t.Saved<Access::None>("feedbackPanelStyle", &LegacyUI::feedbackPanelStyle);
    t.Saved<Access::None>("mailFieldStyle", &LegacyUI::mailFieldStyle);
    t.Saved<Access::None>("issueAreaStyle", &LegacyUI::issueAreaStyle);
    t.Saved<Access::None>("deviceFieldStyle", &LegacyUI::deviceFieldStyle);
    t.Saved<Access::None>("addButtonStyle", &LegacyUI::addButtonStyle);
    t.Saved<Access::None>("imageButtonStyle", &LegacyUI::imageButtonStyle);
    t.Saved<Access::None>("closeButtonStyle", &LegacyUI::closeButtonStyle);
    t.Saved<Access::None>("bugButtonStyle", &LegacyUI::bugButtonStyle);
    t.Saved<Access::None>("suggestionButtonStyle", &LegacyUI::suggestionButtonStyle);
    t.Saved<Access::None>("noteLabelStyle", &LegacyUI::noteLabelStyle);
    t.Saved<Access::None>("errorLabelStyle", &LegacyUI::errorLabelStyle);
}

void QAProtocolPrefabHolder::Awake()
{
    if (!feedbackPrefab || instance) return;
    // A form kept from an earlier scene is found by its name, which keeps a second holder from
    // making another. The new object must therefore get that same name below.
    instance = GameObject::Find(LegacyUI::ObjectName);
    if (instance) return;
    Log::Write(LogType::Message, "QAProtocolPrefabHolder init");
    instance = Instantiate(feedbackPrefab.Get());
    instance->name = LegacyUI::ObjectName;
    instance->GetComponent<LegacyUI>()->SetEnabled(false);
    Scenes::KeepAcrossLoads(instance.Get());
}

void QAProtocolPrefabHolder::Describe(TypeBuilder<QAProtocolPrefabHolder>& t)
{
    t.Name("QAProtocolPrefabHolder").Base<Component>().Attribute(CopiesTemplate{"feedbackPrefab"});
    t.Saved<Access::None>("feedbackPrefab", &QAProtocolPrefabHolder::feedbackPrefab);
}

static const Registered<LegacyUI, QAProtocolPrefabHolder> registered;

}
