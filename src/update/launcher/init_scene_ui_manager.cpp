#include "update/launcher/init_scene_ui_manager.h"

#include "host/assets/builtin_content.h"
#include "host/scene/game_object.h"

namespace Draxen::InitScene
{

Ref<GameObject> InitSceneUIManager::LoadResWithBundle(std::string_view resPath)
{
    // TODO(update/launcher): look in the downloaded launcher bundle first
    return BuiltinContent::Load<GameObject>(resPath);
}

}
