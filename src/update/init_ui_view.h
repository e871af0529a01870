#pragma once

#include "app/base_manager.h"

namespace Draxen::InitScene
{

class UpdaterModel;

/// The launcher: what the player sees while the game updates itself. Each part may be missing.
class InitUIView : public DZ::Core::DZBehaviour
{
public:
    static inline int currentLoadingImageId = 10025;

    Held<UpdaterModel> updaterModel;

    void ShowKerrowLogo(bool show) { Show("KerrowLogoBkg", show); }
    void ShowHubsdkArea(bool show) { Show("ScanCodeArea", show); }
    void ShowDownLoadPanel(bool show) { Show("DownloadPanel", show); }
    void ShowMiddleText(bool show) { Show("NoticeTextMiddle", show); }
    void ShowAnnoucePanel(bool show) {}  // TODO(update/launcher): show the announcements during a long download
    void ShowGift(int reward) {}         // TODO(update/launcher): show the reward for the patch
    void ChangeState();                  // follows the model's update state

    static void Describe(TypeBuilder<InitUIView>& t);

private:
    void Show(std::string_view part, bool show);
};

}
