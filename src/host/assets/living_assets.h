#pragma once

#include "host/object/json_table.h"
#include "host/object/object.h"

namespace host
{

/// Which assets of which bundle are alive, whether or not the bundle is open. This keeps their identity.
class LivingAssets
{
public:
    static void Add(std::string_view bundle, int64_t number, JsonView names, Object& asset);
    static Ref<Object> Numbered(std::string_view bundle, int64_t number);
    /// For references across bundles: what lives, or what an open bundle can make. An empty asset name means the main one.
    static Ref<Object> Find(std::string_view bundle, std::string_view asset, const Type* wanted);
    static void Forget(std::string_view bundle);
    static void ForgetAll();
    static void DestroyAll();
};

}
