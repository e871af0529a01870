/*
 * Counts the users of one shared house: the first creates it, the last destroys it, and in between
 * only its own path is accepted.
 */
#include "render/environment/reflection/mirror_render_manager.h"

#include "host/scene/game_object.h"
#include "render/environment/template_instance.h"

namespace Draxen::Mirror
{

static TemplateInstance lowHouse;
static int mirrorLoadNum = 0;

Ref<GameObject> MirrorRenderManager::LoadPath(std::string_view path)
{
    if (mirrorLoadNum > 0 && path != lowHouse.path()) return nullptr;
    if (mirrorLoadNum == 0) lowHouse.Create(path, nullptr);
    // A failed creation isn't counted, so the next call tries again.
    if (lowHouse.object()) ++mirrorLoadNum;
    return lowHouse.object();
}

void MirrorRenderManager::UnloadPath(std::string_view path)
{
    if (mirrorLoadNum > 0 && path == lowHouse.path() && --mirrorLoadNum == 0) lowHouse.Destroy();
}

}
