/*
 * Copies plain values of the component into the materials of its renderer in every LateUpdate.
 * Each of the four arrays has a handler whose list tells, entry by entry, which material slot and
 * which property the value of the same index goes to. The array elements are described as separate
 * members, so each can be set by its own name. ValueTraits holds what differs between the value
 * types.
 */
#include "effects/components/materials/material_property_exposer.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen
{

using Exposer = MaterialPropertyExposer;

namespace
{

// Left undefined, so a handler for a type without a specialization does not compile once it is
// used.
template <class T>
struct ValueTraits;

template <>
struct ValueTraits<float> {
    static constexpr const char* handlerName = "FloatPropertyHandler";
    static constexpr float missing = 0;
    // The assignment inside the call also records the value in the entry, so the entry shows what
    // was last written; the other types do the same.
    static void Write(Material& to, PropertyInfo& info, float value) { to.SetFloat(info.property, info.floatvalue = value); }
};

template <>
struct ValueTraits<Color> {
    static constexpr const char* handlerName = "ColorPropertyHandler";
    static constexpr Color missing = Color::White;
    static void Write(Material& to, PropertyInfo& info, Color value) { to.SetColor(info.property, info.colorValue = value); }
};

template <>
struct ValueTraits<Vector4> {
    static constexpr const char* handlerName = "VectorPropertyHandler";
    static constexpr Vector4 missing;
    static void Write(Material& to, PropertyInfo& info, Vector4 value) { to.SetVector(info.property, info.vectorValue = value); }
};

template <>
struct ValueTraits<bool> {
    static constexpr const char* handlerName = "BooleanPropertyHandler";
    static constexpr bool missing = false;
    // Written as an integer, 0 or 1.
    static void Write(Material& to, PropertyInfo& info, bool value) { to.SetInt(info.property, info.boolValue = value); }
};

/// Each value of the array as a member of its own, named by the prefix and its index.
template <auto array, size_t index = 0>
void DescribeValues(TypeBuilder<Exposer>& t, const std::string& prefix)
{
    using Values = std::remove_reference_t<decltype(std::declval<Exposer&>().*array)>;
    // Static, so that the pointer from c_str() stays valid after the call. Every array and index
    // has its own instantiation and thus its own string, built from the prefix of the first call.
    static const std::string name = prefix + std::to_string(index);
    // The lambdas capture nothing: the array and the index are template arguments and so part of
    // their types.
    t.SavedProperty(
        name.c_str(), [](const Exposer& exposer) { return (exposer.*array)[index]; },
        [](Exposer& exposer, typename Values::value_type value) { (exposer.*array)[index] = value; });
    // Goes on to the next index and stops at the last: an array of three yields the suffixes 0, 1
    // and 2.
    if constexpr (index + 1 < std::tuple_size_v<Values>) DescribeValues<array, index + 1>(t, prefix);
}

}

// Pairs entries with values by position, so reordering the list changes which value drives which
// property.
template <class T, size_t count>
void BasePropertyHandler<T, count>::UpdateProperties(const Values& values, std::span<const Ref<Material>> materials)
{
    for (size_t i = 0; i < propertiesList.size(); ++i) {
        PropertyInfo& info = propertiesList[i];
        // A negative slot turns into a huge number and fails the size check below, just like one
        // past the end.
        const auto slot = static_cast<size_t>(info.matID);
        // Entries beyond the array's length are still written, with the type's fallback: with a
        // count of 4, the fifth float entry sets its property to 0. Entries without a material or
        // a property are skipped.
        if (slot < materials.size() && materials[slot] && info.property)
            ValueTraits<T>::Write(*materials[slot], info, i < count ? values[i] : ValueTraits<T>::missing);
    }
}

template <class T, size_t count>
void BasePropertyHandler<T, count>::Describe(TypeBuilder<BasePropertyHandler>& t)
{
    t.Name(ValueTraits<T>::handlerName);
    t.Saved("propertiesList", &BasePropertyHandler::propertiesList);
}

// Until this has found a renderer, LateUpdate does nothing.
void MaterialPropertyExposer::InitRenderer()
{
    renderer = gameObject().GetComponent<Renderer>();
    if (!renderer) Log::Write(LogType::Error, "renderer is null");
}

void MaterialPropertyExposer::LateUpdate()
{
    if (!renderer) return;
    const auto& sharedMaterials = renderer->sharedMaterials();  // it may have got copies of its own
    // The values go into the materials themselves, not into a property block, so other renderers
    // with the same material show them too.
    floatPropertyHandler.UpdateProperties(floatProperty, sharedMaterials);
    colorPropertyHandler.UpdateProperties(colorProperty, sharedMaterials);
    vectorPropertyHandler.UpdateProperties(vectorProperty, sharedMaterials);
    booleanPropertyHandler.UpdateProperties(booleanProperty, sharedMaterials);
}

void PropertyInfo::Describe(TypeBuilder<PropertyInfo>& t)
{
    t.Name("MaterialPropertyExposer.PropertyInfo");
    t.Saved("matID", &PropertyInfo::matID);
    t.Saved("floatvalue", &PropertyInfo::floatvalue);
    t.Saved("colorValue", &PropertyInfo::colorValue);
    t.Saved("vectorValue", &PropertyInfo::vectorValue);
    t.Saved("boolValue", &PropertyInfo::boolValue);
    t.SavedProperty("propertyName", &PropertyInfo::propertyName, &PropertyInfo::SetPropertyName);
}

void MaterialPropertyExposer::Describe(TypeBuilder<MaterialPropertyExposer>& t)
{
    using T = MaterialPropertyExposer;
    t.Name("MaterialPropertyExposer").Base<Component>();
    t.Saved("floatPropertyHandler", &T::floatPropertyHandler);
    t.Saved("colorPropertyHandler", &T::colorPropertyHandler);
    t.Saved("vectorPropertyHandler", &T::vectorPropertyHandler);
    t.Saved("booleanPropertyHandler", &T::booleanPropertyHandler);
    // The prefix is part of the described name, floatProperty0 and so on, so data saved under
    // these names depends on it.
    DescribeValues<&T::floatProperty>(t, "floatProperty");
    DescribeValues<&T::colorProperty>(t, "colorProperty");
    DescribeValues<&T::vectorProperty>(t, "vectorProperty");
    DescribeValues<&T::booleanProperty>(t, "booleanProperty");
}

static const Registered<PropertyInfo, Exposer::FloatPropertyHandler, Exposer::ColorPropertyHandler,
                        Exposer::VectorPropertyHandler, Exposer::BooleanPropertyHandler, Exposer>
    registered;

}
