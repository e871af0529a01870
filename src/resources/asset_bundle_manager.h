#pragma once

#include "app/base_manager.h"

namespace Draxen::Load::AssetBundles
{

/// Opens asset bundles and closes them when nobody uses them.
class AssetBundleManager : public DZ::Core::BaseMonoManager
{
public:
    static inline int MaxBundleLoadingRequest = 20, MaxAssetLoadingRequest = 20;  // loads in flight

    static void Describe(TypeBuilder<AssetBundleManager>& t);
};

}
