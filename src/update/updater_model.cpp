/*
 * Turns a stage into the text that message() returns. The switch has no default, so a value
 * outside the enum would leave the previous text in place.
 */
#include "update/updater_model.h"

#include "update/language.h"

namespace Draxen::InitScene
{

using Const::Language;

void UpdaterModel::ChangeStage(UpdaterStage stage)
{
    switch (stage) {
        case UpdaterStage::UpdaterInitializing: _message = Language::STAGE_INITIALIZING; break;
        case UpdaterStage::ResUpdating: _message = Language::STAGE_RES_UPDATING; break;
        case UpdaterStage::Finished: _message = Language::STAGE_FINISHED; break;
        case UpdaterStage::WarmupShaders: _message = Language::STAGE_WARMUP_SHADERS; break;
        case UpdaterStage::EnterGame: _message = Language::STAGE_ENTER_GAME; break;
    }
}

}
