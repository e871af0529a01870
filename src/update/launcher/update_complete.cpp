/*
 * Shows a window with a single confirm button and hands out a request, which the click marks as
 * answered and resumes before the window closes.
 */
#include "update/launcher/update_complete.h"

#include "update/language.h"

namespace Draxen::InitScene
{

Held<Load::MessageBoxRequest> UpdateComplete::Show()
{
    currentRequest = Make<Load::MessageBoxRequest>();
    if (!window.IsOpen()) LoadGo();
    return currentRequest;
}

void UpdateComplete::LoadGo()
{
    if (!window.OpenBuiltin(UPDATE_COMPLETE_PATH)) return;
    window.OnClick("Window/ConfirmBtn", Call(this, &UpdateComplete::OnConfirmClick));
    window.SetText("Window/ConfirmBtn/Text", Language::BINARY_UPDATE_COMPLETE_CONFIRM_TEXT);
    window.SetText("Window/Text", Language::BINARY_UPDATE_COMPLETE_CONTENT_TEXT);
}

void UpdateComplete::OnConfirmClick()
{
    // Taken out of the field first, so a second click finds no request and can't answer twice.
    if (const auto request = std::exchange(currentRequest, nullptr)) {
        request->isRightButtonClicked = true;
        request->Resume();
    }
    window.Close();
}

}
