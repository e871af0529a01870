/*
 * Describes a component whose one saved field is a reference to a prefab, and registers the type
 * with the host.
 */
#include "ui/widgets/ui_prefab_in_prefab.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::PrefabInPrefab
{

void UIPrefabInPrefab::Describe(TypeBuilder<UIPrefabInPrefab>& t)
{
    t.Name("Draxen.PrefabInPrefab.UIPrefabInPrefab").Base<DZ::Core::DZBehaviour>();
    t.Saved("prefab", &UIPrefabInPrefab::prefab);
}

static const Registered<UIPrefabInPrefab> registered;

}
