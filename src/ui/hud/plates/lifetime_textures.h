#pragma once

#include "core/names.h"
#include "host/object/ref.h"

#include <unordered_map>

namespace Draxen::TopLogos
{

/// The pictures of the number effects that plates play, each loaded while some plate shows it.
class LifetimeTextures
{
public:
    struct Number {
        int type, num;
    };

    Ref<Texture> GetLifetimeTex(Number number);        // a missing one is null, and isn't looked for again
    Ref<Material> GetLifetimeMaterial(Number number);  // a new one, which the caller destroys; null without the texture
    void AddLifetimeTexRef(Number number) { ++lifetimeTexRefCountDic[GetLifetimeTextKey(number)]; }
    void RemoveLifetimeTexRef(Number number);
    void ClearAllAssets();

private:
    static int64_t GetLifetimeTextKey(Number number) { return number.num + int64_t(number.type) * 100; }

    std::unordered_map<int64_t, Ref<Texture>> lifetimeTexDic;
    std::unordered_map<int64_t, int> lifetimeTexRefCountDic;
    Ref<Material> lifetimeMaterialAsset;
};

}
