#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/render/materials/property_values.h"
#include "host/scene/component.h"

#include <array>
#include <vector>

namespace Draxen
{

/// Binds one value of an exposer to a property of one of its materials.
struct PropertyInfo {
    std::string propertyName() const { return property ? std::string(PropertyName(property)) : std::string(); }
    void SetPropertyName(std::string_view name) { property = name.empty() ? 0 : PropertyKey(name).id; }

    int matID = 0;  // the material's slot
    PropertyId property = 0;
    // the value that was written last, in the field of its kind
    float floatvalue = 0;
    Color colorValue;
    Vector4 vectorValue;
    bool boolValue = false;

    static void Describe(TypeBuilder<PropertyInfo>& t);
};

/// The bindings of one kind of value. The first binding follows the first value, and so on.
template <class T, size_t maxPropertyCount>
struct BasePropertyHandler {
    using Values = std::array<T, maxPropertyCount>;

    void AddProperty()
    {
        if (propertiesList.size() < maxPropertyCount) propertiesList.emplace_back();
    }
    void RemoveProperty(int index)
    {
        if (index >= 0 && index < std::ssize(propertiesList)) propertiesList.erase(propertiesList.begin() + index);
    }
    void UpdateProperties(const Values& values, std::span<const Ref<Material>> materials);

    std::vector<PropertyInfo> propertiesList;

    static void Describe(TypeBuilder<BasePropertyHandler>& t);
};

/// Lets clips drive properties of the shared materials of the renderer beside it. Clips and content know its values as
/// "floatProperty0", "colorProperty0" and so on.
class MaterialPropertyExposer : public Component
{
public:
    static constexpr size_t MaxFloatPropertyCount = 8, MaxColorPropertyCount = 8;
    static constexpr size_t MaxVectorPropertyCount = 12, MaxBooleanPropertyCount = 6;
    using FloatPropertyHandler = BasePropertyHandler<float, MaxFloatPropertyCount>;
    using ColorPropertyHandler = BasePropertyHandler<Color, MaxColorPropertyCount>;
    using VectorPropertyHandler = BasePropertyHandler<Vector4, MaxVectorPropertyCount>;
    using BooleanPropertyHandler = BasePropertyHandler<bool, MaxBooleanPropertyCount>;

    void InitRenderer();

    FloatPropertyHandler::Values floatProperty{};
    ColorPropertyHandler::Values colorProperty{};
    VectorPropertyHandler::Values vectorProperty{};
    BooleanPropertyHandler::Values booleanProperty{};
    FloatPropertyHandler floatPropertyHandler;
    ColorPropertyHandler colorPropertyHandler;
    VectorPropertyHandler vectorPropertyHandler;
    BooleanPropertyHandler booleanPropertyHandler;

    static void Describe(TypeBuilder<MaterialPropertyExposer>& t);

protected:
    void OnEnable() override { InitRenderer(); }
    void LateUpdate() override;  // after the clips

private:
    Ref<Renderer> renderer;
};

}
