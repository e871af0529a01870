#pragma once

#include "core/names.h"
#include "host/kits/java.h"

#include <variant>

namespace KrHubSdk
{

/// Boxes values for Java methods that take them as objects. A conversion returns a null handle for a value that it can't convert.
class JavaValues
{
public:
    using Argument = std::variant<std::nullptr_t, int32_t, int64_t, float, double, std::string, bool, JavaObject,
                                  std::vector<int32_t>, std::vector<int64_t>, std::vector<float>, std::vector<double>,
                                  std::vector<std::string>, std::vector<bool>, std::vector<JavaObject>, std::vector<uint8_t>>;

    static JavaObject ConvertArgsToJavaObject(const std::vector<Argument>& args);  // an Object[]
    static JavaObject getAndroidObj(const Argument& arg);                          // of a single value
    static JavaObject getAndroidArrObj(const Argument& arg);                       // of an array

    template <class T>
    static JavaObject getAndroidArrObjWithType(const std::vector<T>& arr, std::string_view javaTypeStr)
    {
        const JavaObject array = NewArray(javaTypeStr, arr.size());
        for (size_t i = 0; i < arr.size(); ++i) SetItem(array, i, JavaObject(javaTypeStr, T(arr[i])));
        return array;
    }

private:
    static JavaObject NewArray(std::string_view className, size_t length);
    static void SetItem(const JavaObject& array, size_t index, const JavaObject& item);
};

}
