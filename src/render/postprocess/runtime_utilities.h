#pragma once

#include "core/names.h"
#include "host/render/target_id.h"

#include <optional>

namespace Draxen::PostProcessing
{

class PostProcessProfile;
class PostProcessVolume;
class PropertySheet;

namespace RuntimeUtilities
{

std::span<const Type* const> GetAllEffectTypes();
int EffectIndexOf(const Type& settingsType);  // in that list, or -1

// Both ignore null. The profile of a volume is its own, or else the shared one.
void DestroyVolume(Ref<PostProcessVolume> volume, bool destroyProfile, bool destroyGameObject);
void DestroyProfile(Ref<PostProcessProfile> profile, bool destroyEffects);

// ---- Shared assets, made at the first use

Ref<Texture2D> whiteTexture(), blackTexture(), transparentTexture();
Ref<Mesh> fullscreenTriangle();
Ref<Material> copyStdMaterial(), copyMaterial(), blitMaterial();
PropertySheet& copySheet();

// ---- The device

bool supportsDepthNormals();
bool isAndroidOpenGL();
bool IsResolvedDepthAvailable(const Camera& camera);

// ---- Drawing. The shaders read the source as "_InputTexture". Clearing is to transparent black, depth included.

using Viewport = std::optional<Rect>;

void SetRenderTargetWithLoadStoreAction(CommandBuffer& cmd, const TargetId& target, LoadAction load, StoreAction store);
void SetRenderTargetWithLoadStoreAction(CommandBuffer& cmd, const TargetId& color, LoadAction load, StoreAction store,
                                        const TargetId& depth, LoadAction depthLoad, StoreAction depthStore);

// These draw over the target that is bound.
void DrawFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, bool clear = false, const Viewport& viewport = {});
void DrawFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, PropertySheet& sheet, int pass, bool clear = false,
                            const Viewport& viewport = {});  // clears the whole target

// These bind a destination first. Only the viewport is cleared.
void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, bool clear = false,
                            const Viewport& viewport = {});
void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, PropertySheet& sheet,
                            int pass, LoadAction load, const Viewport& viewport = {});
void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, PropertySheet& sheet,
                            int pass, bool clear = false, const Viewport& viewport = {});
void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, const TargetId& depth,
                            PropertySheet& sheet, int pass, bool clear = false, const Viewport& viewport = {});
void BlitFullscreenTriangle(CommandBuffer& cmd, const TargetId& source, std::span<const TargetId> destinations,
                            const TargetId& depth, PropertySheet& sheet, int pass, bool clear = false,
                            const Viewport& viewport = {});

void BuiltinBlit(CommandBuffer& cmd, const TargetId& source, const TargetId& destination, Material* material = nullptr,
                 int pass = 0);
void CopyTexture(CommandBuffer& cmd, const TargetId& source, const TargetId& destination);

// ---- Projections that are shifted by `offset` pixels

Matrix4 GetJitteredPerspectiveProjectionMatrix(const Camera& camera, Vector2 offset);
Matrix4 GetJitteredOrthographicProjectionMatrix(const Camera& camera, Vector2 offset);
Matrix4 GenerateJitteredProjectionMatrixFromOriginal(const Matrix4& original, Vector2Int pixels, Vector2 offset);

constexpr int DivideAndRoundUp(int value, int divisor)
{
    return (value + divisor - 1) / divisor;
}
constexpr float Square(float value)
{
    return value * value;
}

}

}
