#pragma once

#include "core/names.h"
#include "host/object/json.h"
#include "host/object/no_case.h"
#include "host/object/type.h"

namespace Draxen::Pack
{

/// The assets of all bundles that are being built, as far as references to them are checked.
class AssetCatalog
{
public:
    void Add(const std::string& bundle, const std::vector<Json>& assets);

    /// The description of the asset that "bundle#asset" means; among equal names, one of the wanted class. Throws `JsonError`.
    const Json& Find(std::string_view reference, const Type& wanted) const;

    static const Type* ClassOf(const Json& asset);  // null for a scene and for an unknown class

private:
    NoCaseMap<std::vector<Json>> bundles;
};

}
