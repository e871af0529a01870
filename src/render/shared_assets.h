#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen
{

/// Loads outside any session, where each load needs its unload. Without a resources manager nothing is loaded.
struct SharedAssets {
    static Ref<Object> Load(std::string_view path, const Type& type, std::string_view asset = {});
    template <class T>
    static Ref<T> Load(std::string_view path)
    {
        return Load(path, TypeOf<T>()).template As<T>();
    }
    /// Loads into the field while that is null.
    template <class T>
    static Ref<T> LoadOnce(Ref<T>& field, std::string_view path)
    {
        if (!field) field = Load<T>(path);
        return field;
    }
    static void Unload(Ref<Object> asset);
};

}
