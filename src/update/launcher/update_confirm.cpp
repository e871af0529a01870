/*
 * Puts a yes-or-no question about a download into a launcher window and hands the answer back
 * through a request that the caller waits on. Show makes a new request, opens the window if it is
 * closed and writes the question. The button handlers mark the request, resume it and close the
 * window. Confirming also sets HasConfirmResPatch in DzManager, which the language pack install
 * reads to avoid asking again.
 */
#include "update/launcher/update_confirm.h"

#include "core/putil.h"
#include "core/text.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"

namespace Draxen::InitScene
{

static LanguageText QuestionFor(bool hasReward)
{
    if (Update::DzUtil::CheckNetwork())
        return hasReward ? Language::NEW_RES_VER_CONTENT_GIFT_CARRIER : Language::NEW_RES_VER_CONTENT_CARRIER;
    return hasReward ? Language::NEW_RES_VER_CONTENT_GIFT : Language::NEW_RES_VER_CONTENT;
}

Held<Load::MessageBoxRequest> UpdateConfirm::Show(int64_t size, int reward, std::string_view confirmContent)
{
    currentRequest = Make<Load::MessageBoxRequest>();
    if (!window.IsOpen()) LoadGo(reward);
    UpdateUI(size, reward, confirmContent);
    return currentRequest;
}

void UpdateConfirm::LoadGo(int reward)
{
    // A reward of 0 opens the plain prefab and 1 or more the gift one, which alone has the number
    // and limit text set below. If the prefab can't be opened, no handlers are attached.
    if (!window.OpenBuiltin(reward < 1 ? UPDATE_CONFIRM_PATH : UPDATE_GIFT_CONFIRM_PATH)) return;
    window.SetText("Window/ConfirmBtn/Text", Language::BTN_OK);
    window.OnClick("Window/CancelBtn", Call(this, &UpdateConfirm::OnCancelClick));
    window.OnClick("Window/ConfirmBtn", Call(this, &UpdateConfirm::OnConfirmClick));
    if (reward < 1) return;
    window.SetText("Window/Icon/Num", ToText(reward));
    window.SetText("Window/LimitText", Language::LIMIT_TIPS);
}

void UpdateConfirm::UpdateUI(int64_t size, int reward, std::string_view confirmContent)
{
    const std::string amount = confirmContent.empty() ? Utility::PUtil::FormatByteSize(size) : std::string(confirmContent);
    question_ = Format(QuestionFor(reward >= 1), amount);
    window.SetText("Window/Text", question_);
}

void UpdateConfirm::OnConfirmClick()
{
    // The field is emptied before the request resumes, so a second click finds null and only
    // closes the window.
    if (const auto request = std::exchange(currentRequest, nullptr)) {
        request->isRightButtonClicked = true;
        Update::DzManager::Instance().HasConfirmResPatch = true;
        request->Resume();
    }
    window.Close();
}

void UpdateConfirm::OnCancelClick()
{
    if (const auto request = std::exchange(currentRequest, nullptr)) {
        request->isLeftButtonClicked = true;
        request->Resume();
    }
    window.Close();
}

}
