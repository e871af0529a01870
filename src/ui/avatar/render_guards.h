#pragma once

#include "core/names.h"
#include "host/object/finally.h"
#include "host/render/materials/shader_globals.h"

// An off-screen render borrows the world's state. These put it back when their scope ends, also by an exception.

namespace Draxen
{

/// The object may be null, or end meanwhile.
template <class T, class V>
auto KeepField(const Ref<T>& object, V T::* field)
{
    return Finally([object, field, saved = object ? (*object).*field : V{}] {
        if (object) (*object).*field = saved;
    });
}

/// Disables a component, which may be null, for the scope.
inline auto DisableMeanwhile(Component* component)
{
    const Ref<Component> disabled = component && component->enabled() ? component : nullptr;
    if (disabled) disabled->SetEnabled(false);
    return Finally([disabled] {
        if (disabled) disabled->SetEnabled(true);
    });
}

inline auto KeepGlobalFloat(PropertyId id)
{
    return Finally([id, saved = ShaderGlobals::GetFloat(id)] { ShaderGlobals::SetFloat(id, saved); });
}

inline auto KeepGlobalVector(PropertyId id)
{
    return Finally([id, saved = ShaderGlobals::GetVector(id)] { ShaderGlobals::SetVector(id, saved); });
}

inline auto KeepGlobalKeyword(const char* keyword)
{
    return Finally(
        [keyword, wasOn = ShaderGlobals::IsKeywordEnabled(keyword)] { ShaderGlobals::keywords().Set(keyword, wasOn); });
}

}
