#pragma once

#include "core/singleton.h"
#include "resources/requests/message_box_request.h"
#include "update/launcher/launcher_window.h"

namespace Draxen::InitScene
{

/// Asks whether to download an update of some size. The right button confirms.
class UpdateConfirm : public Utility::TSingleton<UpdateConfirm>
{
public:
    static constexpr char UPDATE_CONFIRM_PATH[] = "InitScene/Prefabs/UpdateConfirm";
    static constexpr char UPDATE_GIFT_CONFIRM_PATH[] = "InitScene/Prefabs/UpdateGiftConfirm";

    /// `confirmContent` words the amount, where the size in bytes won't do. The caller starts the request.
    Held<Load::MessageBoxRequest> Show(int64_t size, int reward, std::string_view confirmContent);
    bool CheckShow() const { return window.IsOpen(); }
    const std::string& question() const { return question_; }  // the latest

    void OnConfirmClick();
    void OnCancelClick();
    void EscapeClick() { OnConfirmClick(); }

private:
    void LoadGo(int reward);
    void UpdateUI(int64_t size, int reward, std::string_view confirmContent);

    Held<Load::MessageBoxRequest> currentRequest;
    LauncherWindow window;
    std::string question_;
};

}
