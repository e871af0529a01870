/*
 * Describes the bundle manager to the type registry, giving its full name and the base manager it
 * extends.
 */
#include "resources/asset_bundle_manager.h"

#include "host/object/describe.h"

namespace Draxen::Load::AssetBundles
{

void AssetBundleManager::Describe(TypeBuilder<AssetBundleManager>& t)
{
    t.Name("Draxen.Load.AssetBundles.AssetBundleManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<AssetBundleManager> registered;

}
