/*
 * Binds the entry points of the native library by name. Each constant pairs the library with an
 * export and gives its signature as a template argument; the compiler can't check that signature
 * against the library, so both must change together. Lightmap and Shadowmap fill the same System
 * table, which lets one piece of code serve both kinds by choosing a table. As the tables are
 * constexpr, building them runs no code at start-up.
 */
#pragma once

#include "core/names.h"
#include "host/kits/native_libraries.h"
#include "host/maths/shapes.h"

namespace Draxen::VolumetricLightmap
{

/// The entry points of the native library that holds, streams and samples the baked volumes.
struct VolumetricLightmapNative {
    using Handle = intptr_t;
    using ErrorCallback = void (*)(const char* msg);
    using BoundsCallback = void (*)(Bounds bounds);
    using BoundsTrimPredicate = int (*)(Bounds bounds, int level);

    static constexpr char VlmDLL[] = "VolumetricLightmap";

    /// What both kinds of volume offer.
    struct System {
        NativeFunction<Handle(ErrorCallback)> Create;
        // Takes the address of the handle, while the other calls take its value.
        NativeFunction<void(Handle*)> Release;
        NativeFunction<bool(Handle, const char* path)> LoadData;
        NativeFunction<void(Handle)> UnloadData;
        // With a load range of 16 and an unload range of 20, data 18 away falls between the two,
        // so small moves back and forth need not load and drop it in turn.
        NativeFunction<bool(Handle, Vector3 position, float load_range, float unload_range)> UpdateStream;
        NativeFunction<int(Handle)> GetMemory;
        NativeFunction<bool(Handle, Bounds*)> GetBounds;
        NativeFunction<int(Handle, BoundsCallback)> GetStreamBounds;
        NativeFunction<bool(Handle, const char* path)> WriteDataToFile;  // for tools
        NativeFunction<bool(Handle)> LoadAllBricks;                      // for tools
    };

    // Filled by position: the order must be that of the members of System. Each entry is just two
    // strings, so a swapped pair would compile and call the wrong function.
    static constexpr System Lightmap{
        {VlmDLL, "CreateVolumetricLightmap"},          {VlmDLL, "ReleaseVolumetricLightmap"},
        {VlmDLL, "LoadVolumetricLightmapData"},        {VlmDLL, "UnloadVolumetricLightmapData"},
        {VlmDLL, "UpdateVolumetricLightmapStream"},    {VlmDLL, "GetVolumetricLightmapMemory"},
        {VlmDLL, "GetVolumetricLightmapBounds"},       {VlmDLL, "GetVolumetricLightmapStreamBounds"},
        {VlmDLL, "WriteVolumetricLightmapDataToFile"}, {VlmDLL, "LoadVolumetricLightmapAllBricks"},
    };
    static constexpr System Shadowmap{
        {VlmDLL, "CreateVolumetricShadowmap"},          {VlmDLL, "ReleaseVolumetricShadowmap"},
        {VlmDLL, "LoadVolumetricShadowmapData"},        {VlmDLL, "UnloadVolumetricShadowmapData"},
        {VlmDLL, "UpdateVolumetricShadowmapStream"},    {VlmDLL, "GetVolumetricShadowmapMemory"},
        {VlmDLL, "GetVolumetricShadowmapBounds"},       {VlmDLL, "GetVolumetricShadowmapStreamBounds"},
        {VlmDLL, "WriteVolumetricShadowmapDataToFile"}, {VlmDLL, "LoadVolumetricShadowmapAllBricks"},
    };

    // The buffer sh needs room for 27 floats, the size asserted for VolumetricLightmapSH.
    static constexpr NativeFunction<bool(Handle, Vector3, float* sh)> SampleVolumetricLightmap{VlmDLL,
                                                                                               "SampleVolumetricLightmap"};
    static constexpr NativeFunction<bool(Handle, Vector3)> SampleVolumetricShadowmap{VlmDLL, "SampleVolumetricShadowmap"};

    // For tools.
    static constexpr NativeFunction<int(Handle, BoundsTrimPredicate)> TrimVolumetricLightmapStream{
        VlmDLL, "TrimVolumetricLightmapStream"};
    static constexpr NativeFunction<bool(Handle, Vector3*)> GetVolumetricShadowmapLightDir{VlmDLL,
                                                                                           "GetVolumetricShadowmapLightDir"};
};

}
