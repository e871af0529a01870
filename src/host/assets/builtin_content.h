#pragma once

#include "host/object/object.h"

namespace host
{

/// Content that comes with the application and is there before any package: assets made in code, and those of one bundle,
/// "builtin" among the application's files. Paths have no extension. Content refers to them as "builtin#path".
class BuiltinContent
{
public:
    static constexpr char BundleName[] = "builtin";

    static Ref<Object> Load(std::string_view path, const Type& type);  // none when there is no such thing
    template <class T>
    static Ref<T> Load(std::string_view path)
    {
        return Load(path, TypeOf<T>()).template As<T>();
    }

    using Maker = Ref<Object> (*)();
    static void Add(std::string_view path, Maker maker);  // it runs at the first use
    static Ref<Object> MadeInCode(std::string_view path);
};

}
