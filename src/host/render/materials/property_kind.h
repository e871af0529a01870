#pragma once

#include "host/object/describe.h"
#include "host/render/materials/property_values.h"

namespace host
{

/// Scripts name a shader property by its text or its id.
template <>
struct ValueKind<PropertyKey> {
    static constexpr Holds holds{Kind::None};
    static PropertyKey From(const Value& value)
    {
        if (value.kind == Kind::Text || value.kind == Kind::View) return value.AsText();
        return value.As<PropertyId>();
    }
};

/// The setters and getters that scripts know of everything that has shader values.
template <class T>
void DescribeValues(TypeBuilder<T>& t)
{
    t.Method("SetFloat", &T::SetFloat);
    t.Method("SetInt", &T::SetInt);
    t.Method("SetVector", &T::SetVector);
    t.Method("SetColor", &T::SetColor);
    t.Method("SetTexture", &T::SetTexture);
    t.Method("GetFloat", &T::GetFloat);
    t.Method("GetInt", &T::GetInt);
    t.Method("GetVector", &T::GetVector);
    t.Method("GetColor", &T::GetColor);
    t.Method("GetTexture", &T::GetTexture);
}

}
