#include "cutscene/cutscene_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void CutsceneManager::Describe(TypeBuilder<CutsceneManager>& t)
{
    t.Name("Draxen.Manager.CutsceneManager").Base<DZ::Core::BaseManager>();
}

static const Registered<CutsceneManager> registered;

}
