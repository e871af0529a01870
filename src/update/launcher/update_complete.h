#pragma once

#include "core/singleton.h"
#include "resources/requests/message_box_request.h"
#include "update/launcher/launcher_window.h"

namespace Draxen::InitScene
{

/// Tells the player that the application was patched and has to start again. Its one button counts as the right one.
class UpdateComplete : public Utility::TSingleton<UpdateComplete>
{
public:
    static constexpr char UPDATE_COMPLETE_PATH[] = "InitScene/Prefabs/UpdateComplete";

    Held<Load::MessageBoxRequest> Show();  // the caller starts the request
    void OnConfirmClick();

private:
    void LoadGo();

    Held<Load::MessageBoxRequest> currentRequest;
    LauncherWindow window;
};

}
