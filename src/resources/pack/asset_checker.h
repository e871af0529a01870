#pragma once

#include "host/object/json_fields.h"
#include "resources/pack/asset_catalog.h"
#include "resources/pack/source_text.h"

#include <map>
#include <set>
#include <span>

namespace Draxen::Pack
{

/// Reads the assets of one source as the game will, and refuses what the game couldn't use.
class AssetChecker : JsonFields::References
{
public:
    AssetChecker(const SourceText& source, const std::vector<std::string>& blobs, const AssetCatalog& catalog)
        : source(source), blobs(blobs), catalog(catalog)
    {}

    void Check(std::span<const Json> assets);

    std::set<std::string> references;  // bundles with assets that these need
    int64_t lastNumber = 0;            // the highest one of its objects

    static std::string HasNo(const Type& type, std::string_view key);  // says so, and which members it has

private:
    /// What an id stands for.
    struct Target {
        const Type* type;
        const Json* object = nullptr;  // a scene object also stands for its components
    };

    void CheckAsset(const Json& asset);
    void CheckObjects(const Json& asset);
    void CheckObject(const Json& object, std::vector<const Json*>& components);
    void CheckBrought(const Json& brought, std::vector<const Json*>& bringers) const;
    void CheckComponent(const Json& component);
    void CheckFields(const Json& json, const Type& type, void* object, std::span<const std::string_view> otherKeys = {});
    std::string WhyUnreadable(const Json& fields, const Type& type, void* object);
    void AddId(const Json& owner, Target target);
    bool HasComponent(const Json& object, const Type& wanted) const;
    void NeedBundleOf(std::string_view reference);

    Ref<Object> Read(JsonView reference, const Type* wanted) override;
    Json Write(Object*) override { return {}; }
    std::string_view Blob(int64_t index) override;
    void OnUnknownKey(const Type& type, std::string_view key) override;

    const SourceText& source;
    const std::vector<std::string>& blobs;
    const AssetCatalog& catalog;
    const Json* asset = nullptr;    // the one being checked
    std::map<int64_t, Target> ids;  // of all assets, and of the objects of the one being checked
    std::string unknownKey;         // why the last fields were unreadable, if that was the reason
};

}
