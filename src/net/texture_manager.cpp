/*
 * Describes TextureManager by name and base alone; GetDeps names HttpManager as the one manager it
 * depends on.
 */
#include "net/texture_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> TextureManager::GetDeps()
{
    return {&typeOf<HttpManager>};
}

void TextureManager::Describe(TypeBuilder<TextureManager>& t)
{
    t.Name("Draxen.Manager.TextureManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TextureManager> registered;

}
