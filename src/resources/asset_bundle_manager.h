#pragma once

#include "app/base_manager.h"

namespace Draxen::Load::AssetBundles
{

/// Opens asset bundles and closes them when nobody uses them.
class AssetBundleManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<AssetBundleManager>& t);
};

}
