#pragma once

#include "host/object/data_asset.h"
#include "host/object/no_case.h"

#include <vector>

namespace host
{

/// Which bundles need which others, as they were built.
class BundleManifest : public DataAsset
{
public:
    struct Bundle {
        std::string name;
        std::vector<std::string> dependencies;  // the direct ones

        static void Describe(TypeBuilder<Bundle>& t);
    };
    std::vector<Bundle> bundles;

    /// All the way down, the nearest first. The bundle itself isn't among them.
    std::vector<std::string> GetAllDependencies(std::string_view bundleName) const;

    static void Describe(TypeBuilder<BundleManifest>& t);

protected:
    void OnEnable() override;

private:
    NoCaseMap<size_t> byName;
};

}
