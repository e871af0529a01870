#pragma once

#include "host/render/textures/pixel_format.h"

#include <string>

namespace host
{

enum class GraphicsApi : int { OpenGLES2, OpenGLES3, OpenGLCore, Vulkan, Metal, Direct3D11, Direct3D12 };

/// What the graphics device can do. The client chooses its ways by it.
struct DeviceCaps {
    GraphicsApi api = GraphicsApi::Vulkan;
    std::string apiVersion = "Vulkan 1.1.0";  // searched for "ES 3.2" and the like on OpenGL ES
    std::string deviceName = "Headless", vendor = "Headless";
    int memoryMB = 2048;
    int shaderLevel = 45;  // 10 times the version of the shader model
    int maxTextureSize = 16384;
    int maxRenderTargets = 8, maxRandomWriteTargets = 0;
    int maxBuffersInVertexShaders = 0, maxBuffersInComputeShaders = 0;

    bool computeShaders = false;
    bool instancing = true;
    bool textureCopy = true;
    bool multisampledTextures = true;
    int maxSamples = 4;
    bool textureBuffers = false;
    bool asyncReadback = true;
    bool motionVectors = true;
    bool textureOriginAtTop = true;
    bool reversedDepth = true;
    bool variableRateShading = false;
    bool rayTracing = false;
    bool inVulkanWhiteList = true;
    bool drawsOnOwnThread = false;

    uint32_t missingTextureFormats = 0, missingTargetFormats = 0;  // a bit for each format

    bool Supports(TextureFormat format) const { return !(missingTextureFormats >> static_cast<int>(format) & 1); }
    bool Supports(RenderTextureFormat format) const { return !(missingTargetFormats >> static_cast<int>(format) & 1); }

    static DeviceCaps Headless() { return {}; }
    static DeviceCaps Full();  // with compute shaders and all that needs them

    /// Those of the device in use. A test changes them before the client asks.
    static DeviceCaps& current();
};

void Describe(TypeBuilder<GraphicsApi>& t);

}
