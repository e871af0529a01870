#pragma once

#include "host/object/json_fields.h"
#include "resources/pack/source_text.h"

#include <map>
#include <set>
#include <span>

namespace Draxen::Pack
{

/// The sources by the names of the bundles that they become.
using Sources = std::map<std::string, std::string>;

/// Reads the assets of one source as the game will, and refuses what the game couldn't use.
class AssetChecker : JsonFields::References
{
public:
    AssetChecker(const SourceText& source, const std::vector<std::string>& blobs, const Sources& sources);

    void Check(const Json& asset);

    std::set<std::string> references;  // bundles with assets that these need
    int64_t lastNumber = 0;            // the highest one of its objects

private:
    void CheckObjects(const Json& asset);
    void CheckComponent(const Json& component);
    void CheckFields(const Json& json, const Type& type, void* object, std::span<const std::string_view> otherKeys = {});
    std::string WhyUnreadable(const Json& fields, const Type& type, void* object);

    Ref<Object> Read(JsonView reference, const Type* wanted) override;
    Json Write(Object*) override { return {}; }
    std::string_view Blob(int64_t index) override;

    const SourceText& source;
    const std::vector<std::string>& blobs;
    const Sources& sources;
    std::set<int64_t> numbers;
};

}
