/*
 * Walks the direct dependencies breadth first to list what a bundle needs in the end. The walk
 * relies on the name index that `OnEnable` builds from the saved list.
 */
#include "host/assets/bundle_manifest.h"

#include "host/object/describe.h"

namespace host
{

void BundleManifest::OnEnable()
{
    for (size_t i = 0; i < bundles.size(); ++i) byName.emplace(bundles[i].name, i);
}

std::vector<std::string> BundleManifest::GetAllDependencies(std::string_view bundleName) const
{
    std::vector<std::string> all{std::string(bundleName)};
    NoCaseMap<bool> isKnown{{all[0], true}};
    // The list is result and queue at once and grows during the loop, hence the index. If A needs
    // B and C, and B needs D and A, the result is B, C, D.
    for (size_t i = 0; i < all.size(); ++i) {
        const auto found = byName.find(all[i]);
        // A name without an entry stays in the result but leads no further.
        if (found == byName.end()) continue;
        for (const std::string& name : bundles[found->second].dependencies) {
            if (isKnown.emplace(name, true).second) all.push_back(name);
        }
    }
    all.erase(all.begin());
    return all;
}

void BundleManifest::Bundle::Describe(TypeBuilder<Bundle>& t)
{
    t.Name("Host.BundleManifest.Bundle");
    t.Saved("name", &Bundle::name);
    t.Saved("dependencies", &Bundle::dependencies);
}

void BundleManifest::Describe(TypeBuilder<BundleManifest>& t)
{
    t.Name("Host.BundleManifest").Base<DataAsset>();
    t.Saved("bundles", &BundleManifest::bundles);
}

static const Registered<BundleManifest::Bundle, BundleManifest> registered;

}
