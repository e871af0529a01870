/*
 * Shows and hides the launcher's parts by child name and lets the model's state decide on the
 * middle text.
 */
#include "update/init_ui_view.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "update/updater_model.h"

namespace Draxen::InitScene
{

void InitUIView::ChangeState()
{
    using enum UpdaterModel::UPDATE_STATE;
    const auto state = updaterModel->updateState;
    const bool isDownload = state == DOWNLOAD_PATCH || state == WAIT_DOWNLOAD;
    // `None` and the two download states hide the text; any other state shows it.
    ShowMiddleText(state != None && !isDownload);
}

void InitUIView::Show(std::string_view part, bool show)
{
    if (const Ref<Transform> node = transform().Find(part)) node->gameObject().SetActive(show);
}

void InitUIView::Describe(TypeBuilder<InitUIView>& t)
{
    t.Name("Draxen.InitScene.InitUIView").Base<DZBehaviour>();
}

static const Registered<InitUIView> registered;

}
