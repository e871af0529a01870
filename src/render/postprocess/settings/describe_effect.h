#pragma once

#include "host/object/describe.h"
#include "render/postprocess/settings/post_process_effect_renderer.h"
#include "render/postprocess/settings/post_process_effect_settings.h"

// For the .cpp files of effects.

namespace Draxen::PostProcessing
{

/// Begins the description of a settings class, and ties it to its renderer.
template <class Renderer, class T>
void DescribeEffect(TypeBuilder<T>& t, const char* name, const char* menuItem,
                    PostProcessEvent event = PostProcessEvent::AfterImgEffect, bool allowInSceneView = true)
{
    const auto makeRenderer = [](PostProcessEffectSettings& settings) -> std::unique_ptr<PostProcessEffectRenderer> {
        return std::make_unique<Renderer>(static_cast<T&>(settings));
    };
    t.Name(name).template Base<PostProcessEffectSettings>();
    t.Attribute(PostProcessAttribute{makeRenderer, event, menuItem, allowInSceneView});
}

/// A parameter class is given its name here, and is then `Registered`.
template <class Parameter>
constexpr const char* parameterName = nullptr;

template <class T>
void Describe(TypeBuilder<ParameterOverride<T>>& t)
{
    static_assert(parameterName<ParameterOverride<T>> != nullptr);
    t.Name(parameterName<ParameterOverride<T>>).template Base<ParameterBase>();
    t.Saved("value", &ParameterOverride<T>::value);
}

}
