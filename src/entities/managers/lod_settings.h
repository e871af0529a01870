#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"

#include <map>
#include <set>
#include <vector>

namespace Draxen::Manager
{

/// Says which model assets have a reduced or a high-definition variant, and gives their collider meshes and radii.
class LODSettings : public DataAsset
{
public:
    struct ItemPrefab {
        int accessory = 0;
        std::string key;

        static void Describe(TypeBuilder<ItemPrefab>& t);
    };
    struct ColliderMesh {
        std::string key, path, mesh;

        static void Describe(TypeBuilder<ColliderMesh>& t);
    };
    struct BodyRadius {
        std::string key;
        float radius = 0;

        static void Describe(TypeBuilder<BodyRadius>& t);
    };

    bool HasLod(std::string_view assetName) const { return lodSet.contains(assetName); }
    bool HasHDLod(std::string_view assetName) const { return lodHDSet.contains(assetName); }
    bool HasItemLod(int accessory, std::string_view assetName) const;
    const ColliderMesh* GetColliderMesh(std::string_view assetName) const;  // null when unknown
    float GetBodyRadius(std::string_view assetName) const;                  // 0 when unknown

    static void Describe(TypeBuilder<LODSettings>& t);

protected:
    void OnEnable() override;

private:
    using Names = std::set<std::string, std::less<>>;

    // as stored; emptied once the tables are built
    std::vector<std::string> lodList, lodHDList;
    std::vector<ItemPrefab> itemLodList;
    std::vector<ColliderMesh> colliders;
    std::vector<BodyRadius> bodyRadiusList;

    Names lodSet, lodHDSet;
    std::map<int, Names> itemLodSet;  // by accessory
    std::map<std::string, ColliderMesh, std::less<>> colliderDict;
    std::map<std::string, float, std::less<>> bodyRadiusDict;
};

}
