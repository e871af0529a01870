/*
 * Packs C++ arguments into a Java Object array. ConvertArgsToJavaObject tries each argument as an
 * array first and then as a single value, and stores it under the same index. The type held in the
 * variant selects the Java class, and the arrays go through java.lang.reflect.Array.
 */
#include "platform/kit/java_values.h"

namespace KrHubSdk
{

namespace
{

constexpr char ArrayClass[] = "java.lang.reflect.Array";

// Matches exact types only. Anything else falls through to Object, which ConvertArgsToJavaObject
// relies on when it asks for boxOf<JavaObject>.
template <class T>
constexpr const char* boxOf = std::is_same_v<T, int32_t>       ? "java.lang.Integer"
                              : std::is_same_v<T, int64_t>     ? "java.lang.Long"
                              : std::is_same_v<T, float>       ? "java.lang.Float"
                              : std::is_same_v<T, double>      ? "java.lang.Double"
                              : std::is_same_v<T, std::string> ? "java.lang.String"
                              : std::is_same_v<T, bool>        ? "java.lang.Boolean"
                              : std::is_same_v<T, uint8_t>     ? "java.lang.Byte"
                                                               : "java.lang.Object";

template <class T>
constexpr bool isArray = false;
template <class T>
constexpr bool isArray<std::vector<T>> = true;

}

JavaObject JavaValues::ConvertArgsToJavaObject(const std::vector<Argument>& args)
{
    const JavaObject array = NewArray(boxOf<JavaObject>, args.size());
    for (size_t i = 0; i < args.size(); ++i) {
        JavaObject item = getAndroidArrObj(args[i]);
        if (!item) item = getAndroidObj(args[i]);
        // A null argument comes back empty from both attempts, and then the whole result is empty
        // instead of an array with a gap. An empty argument list, by contrast, gives an array of
        // length 0.
        if (!item) return {};
        SetItem(array, i, item);
    }
    return array;
}

JavaObject JavaValues::getAndroidObj(const Argument& arg)
{
    return std::visit(
        []<class T>(const T& value) {
            if constexpr (std::is_null_pointer_v<T>)
                return JavaObject();
            else
                return JavaObject(boxOf<T>, value);
        },
        arg);
}

JavaObject JavaValues::getAndroidArrObj(const Argument& arg)
{
    return std::visit(
        []<class T>(const T& value) {
            // Decided at compile time, because value_type exists only for the vector types.
            if constexpr (isArray<T>)
                return getAndroidArrObjWithType(value, boxOf<typename T::value_type>);
            else
                return JavaObject();
        },
        arg);
}

JavaObject JavaValues::NewArray(std::string_view className, size_t length)
{
    return JavaClass(ArrayClass).CallStatic<JavaObject>("newInstance", JavaClass(className), static_cast<int>(length));
}

void JavaValues::SetItem(const JavaObject& array, size_t index, const JavaObject& item)
{
    JavaClass(ArrayClass).CallStatic("set", array, static_cast<int>(index), item);
}

}
