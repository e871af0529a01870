/*
 * Keeps track of the device that drawing goes to, and looks up the values that a draw or a compute
 * dispatch gives its shader. A lookup walks a list of places in order, and the first place that
 * has the property wins. Draws then fall back to the default declared by the shader for numbers
 * and vectors; dispatches go straight to zero or nothing.
 */
#include "host/render/render_device.h"

#include "host/render/compute_buffer.h"
#include "host/render/recording_device.h"
#include "host/render/shader.h"
#include "host/render/shader_globals.h"

namespace host
{

// The static sits in a function so that it is set up at the first call, even one made during the
// startup of another file. It returns the pointer by reference for Use to replace, and that
// pointer is never null.
static RenderDevice*& InUse()
{
    static RenderDevice* device = &RecordingDevice::Get();
    return device;
}

RenderDevice& RenderDevice::current()
{
    return *InUse();
}

// Null brings back the recording device. Only the pointer is kept, so the caller's device must
// outlive its use here.
void RenderDevice::Use(RenderDevice* device)
{
    InUse() = device ? device : &RecordingDevice::Get();
}

namespace
{

/// The value of the first place that has one.
template <class Places, class T>
const T* First(const Places& places, const T* (PropertyValues::*find)(PropertyId) const, PropertyKey key)
{
    for (const PropertyValues* place : places) {
        // The test is on the pointer, not the value: a stored 0 counts as found and hides later
        // places.
        if (const T* value = place ? (place->*find)(key.id) : nullptr) return value;
    }
    return nullptr;
}

}

float DrawValues::Float(PropertyKey key) const
{
    if (const float* value = First(places, &PropertyValues::FindFloat, key)) return *value;
    const ShaderProperty* declared = shader ? shader->FindProperty(key.id) : nullptr;
    return declared ? declared->number : 0;
}

Vector4 DrawValues::Vector(PropertyKey key) const
{
    if (const Vector4* value = First(places, &PropertyValues::FindVector, key)) return *value;
    const ShaderProperty* declared = shader ? shader->FindProperty(key.id) : nullptr;
    return declared ? declared->vector : Vector4();
}

Matrix4 DrawValues::Matrix(PropertyKey key) const
{
    for (const PropertyValues* place : places) {
        // A matrix is found as a range that may be empty, not as a pointer, so First can't serve
        // here.
        if (place && !place->FindMatrix(key.id).empty()) return place->GetMatrix(key);
    }
    return {};
}

Ref<Texture> DrawValues::TextureOf(PropertyKey key) const
{
    const Ref<Texture>* value = First(places, &PropertyValues::FindTexture, key);
    // An entry that holds an empty texture ends the search too, and the result is none.
    return value && *value ? *value : nullptr;
}

float ResolvedDispatch::Float(PropertyKey key) const
{
    const float* value = First(values, &PropertyValues::FindFloat, key);
    return value ? *value : 0;
}

Vector4 ResolvedDispatch::Vector(PropertyKey key) const
{
    const Vector4* value = First(values, &PropertyValues::FindVector, key);
    return value ? *value : Vector4();
}

Ref<Texture> ResolvedDispatch::TextureOf(PropertyKey key) const
{
    const Ref<Texture>* value = First(values, &PropertyValues::FindTexture, key);
    return value && *value ? *value : nullptr;
}

Ref<ComputeBuffer> ResolvedDispatch::BufferOf(PropertyKey key) const
{
    const Ref<ComputeBuffer>* value = First(values, &PropertyValues::FindBuffer, key);
    return value && *value ? *value : nullptr;
}

std::span<const float> ResolvedDispatch::ArrayOf(PropertyKey key) const
{
    for (const PropertyValues* place : values) {
        // An empty array counts as not set and the search goes on. The result is a view into the
        // block, so it must not outlive it.
        if (const auto floats = place->FindArray(key.id); !floats.empty()) return floats;
    }
    return {};
}

bool DrawValues::Keyword(std::string_view name) const
{
    // The sources add up: none of them can switch off a keyword that another has on.
    return (material && material->Has(name)) || (renderer && renderer->Has(name)) || ShaderGlobals::IsKeywordEnabled(name);
}

}
