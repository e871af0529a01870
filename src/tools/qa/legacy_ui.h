#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "host/scene/routine.h"
#include "host/ui/debug_gui.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen
{

/// The testers' feedback form: a floating button takes a screenshot and opens it, and it posts a bug or a suggestion.
class LegacyUI : public Component
{
public:
    static constexpr std::string_view ObjectName = "QAFeedBack";

    std::string projectID;
    std::string mail, issueContent, deviceInfo;  // the fields of the form

    LegacyUI();
    std::string CalcMail() const;  // the whole address
    static std::string GetDeviceInfo();

    static void Describe(TypeBuilder<LegacyUI>& t);

protected:
    void Update() override;
    void OnGui() override;
    void OnDestroy() override;

private:
    /// A screenshot, or a file of the gallery.
    struct Picture {
        Ref<Texture2D> thumbnail;
        std::string png, path;
    };

    void FitToScreen();
    void ToggleByKeysOrShake();
    void WindowFunction(int id);
    void ShowFeedbackPanel(int id);
    void DrawCaptions();
    void DrawFields();
    void DrawPictures();
    Rect Area(float x, float y, float width, float height) const;  // from layout units
    Rect Line(float x, float y, float width) const;                // as high as a label

    Routine GetScreenShot();
    void PickImage(int maxSize);
    void OnImagePicked(int maxSize, const std::string& path);
    void ClearPictures();
    Routine Upload(std::string feedType);
    Held<HttpFetch> MakeReport(std::string_view feedType) const;  // null when a picture can't be read
    void ShowError(std::string_view message);

    GuiStyle dragWindowStyle, succWindowStyle, dragButtonStyle, feedbackPanelStyle, mailFieldStyle, issueAreaStyle,
        deviceFieldStyle, addButtonStyle, imageButtonStyle, closeButtonStyle, bugButtonStyle, suggestionButtonStyle,
        noteLabelStyle, errorLabelStyle;
    float unitPixel = 50, fieldLength = 750, elemHeight = 60;

    Rect windowRect, mouseDownPosition;  // of the floating button
    bool isFeedbackBtnShow = true, isFeedbackPanelShow = false, isMessagePanelShow = false, isErrorMessageShow = false;
    std::string errorMessage;
    double nowTime = 0;  // real time at which the last report began or failed
    std::vector<Picture> pictures;

    float lastAcceleration = 0, jolt = 0;  // upwards, and its change in this frame
    std::optional<double> firstShakeTime;
};

/// Stands in the first scene and sees to it that there is one feedback form, switched off.
class QAProtocolPrefabHolder : public Component
{
public:
    Ref<GameObject> feedbackPrefab, instance;

    static void Describe(TypeBuilder<QAProtocolPrefabHolder>& t);

protected:
    void Awake() override;
};

}
