#pragma once

#include "core/names.h"
#include "host/object/type.h"

#include <string>
#include <string_view>

namespace Draxen::Utility
{

/// Turns described records into text and back. Names and order are those of their saved members.
class ParseUtil
{
public:
    template <class T>
    static std::string ToJson(T& obj, bool isPrettyPrint = false)
    {
        return ToJson(&obj, TypeOf<T>(), isPrettyPrint);
    }
    template <class T>
    static std::string ToXML(T& obj)
    {
        return ToXML(&obj, TypeOf<T>());
    }
    /// Throws `std::invalid_argument` for a text that is no XML of this type.
    template <class T>
    static T LoadFromXML(std::string_view data)
    {
        T obj;
        LoadFromXML(data, TypeOf<T>(), &obj);
        return obj;
    }

    static std::string ToJson(void* obj, const Type& type, bool isPrettyPrint);
    static std::string ToXML(void* obj, const Type& type);
    static void LoadFromXML(std::string_view data, const Type& type, void* obj);
};

}
