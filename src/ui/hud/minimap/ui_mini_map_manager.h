#pragma once

#include "app/base_manager.h"
#include "host/object/name_map.h"
#include "ui/hud/minimap/ui_mini_map_const.h"
#include "ui/hud/shader_vector_array.h"

#include <array>
#include <deque>
#include <unordered_map>

namespace LuaCSMemory
{
class LuaJitArrAccess;
}

namespace Draxen::UIMiniMap
{

/// Keeps the places, rotations and sprites of the minimap's icons in shader arrays, so that none of them rebuilds a mesh.
class UIMiniMapManager : public DZ::Core::BaseManager
{
public:
    /// Hands out the numbers from 1 below a limit, returned ones first; 0 when none is left.
    class Slots
    {
    public:
        Slots(int limit, const char* fullMessage) : limit(limit), fullMessage(fullMessage) {}
        int Take();
        void Return(int& slot);  // leaves it 0

    private:
        const int limit;
        const char* const fullMessage;
        std::deque<int> returned;
        int next = 1;
    };

    UIMiniMapManager();
    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    static Ref<UIMiniMapManager> IfEnabled();  // null while the images are to behave as plain ones
    void SetEnable(bool value) { enable = value; }
    static void SetMiniMapArgAccess(LuaCSMemory::LuaJitArrAccess* access);
    static const LuaCSMemory::LuaJitArrAccess& access();  // throws without one

    // ---- Icons, by their slots
    Slots itemSlots{UIMiniMapConst::ITEM_MAX_SIZE, "小地图item数量达到最大数量{0}"};
    Slots rotationSlots{UIMiniMapConst::ITEM_ROT_MAX_SIZE, "小地图rot数量达到最大数量{0}"};

    void SetPosition(int item, Vector2 centre);  // from the middle of the canvas
    void SetRotation(int rotationSlot, float radians);
    void SetSprite(int item, const Sprite& sprite, bool showing);
    void SetItemShowing(int item, bool showing);
    Ref<Material> GetImageMaterial(const Sprite& sprite);  // one for each texture

    // ---- The map
    void SetMapOffset(float x, float y);  // icons take it at their next change
    void SetMapUvRect(const Rect& rect);
    static void SetMapFadeOutRatio(float ratio);
    Ref<Material> GetRawImageMaterial();  // shared while somebody counts as its user
    void AddRawImageMaterialRefCount() { ++rawImageMaterialRefCount; }
    void SubRawImageMaterialRefCount();

    void OnTextureUnloaded(const Ref<Texture>& texture);
    void ClearAllAssets();

    static void Describe(TypeBuilder<UIMiniMapManager>& t);

private:
    static float PackRot(float radians);
    int AddSprite(const Sprite& sprite);
    int FreeQuad() const;
    void SetUvIndex(int item, int quad);

    bool enable = false;
    Vector2 mapOffset;

    Hud::ShaderVectorArray uvArray;       // a vector for each rectangle: the least u and v, then the greatest
    Hud::ShaderVectorArray sizeArray;     // a float for each rectangle
    Hud::ShaderVectorArray posArray;      // two floats for each icon
    Hud::ShaderVectorArray rotArray;      // a float for each rotation
    Hud::ShaderVectorArray uvIndexArray;  // a float for each pair of icons
    std::array<int, UIMiniMapConst::ITEM_MAX_SIZE> cacheUvIndexArray{};   // the rectangle that each icon shows
    std::array<int, UIMiniMapConst::ITEM_MAX_SIZE> spriteUvIndexArray{};  // that of its sprite, also while it is hidden

    struct KnownSprite {
        int quad, texture;  // its rectangle, and the id of the texture
    };
    NameMap<KnownSprite> sprite2UvIndex;
    bool quadMaxCountErrorFlag = false;

    Ref<Material> imageMaterial, rawImageMaterialAsset, rawImageMaterial;
    std::unordered_map<int, Ref<Material>> matDic;  // by the id of their texture
    int rawImageMaterialRefCount = 0;
};

}
