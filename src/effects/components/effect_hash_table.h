#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "host/object/name_map.h"

#include <optional>
#include <vector>

namespace Draxen::EffectLevel
{

/// The hash of each effect's template, by which the authoring tools see what has changed.
class EffectHashTable : public DataAsset
{
public:
    struct HashData {
        std::string path, hash;

        friend bool operator<(const HashData& a, const HashData& b) { return a.path < b.path; }
        static void Describe(TypeBuilder<HashData>& t);
    };

    void BuildCache();                               // throws `std::invalid_argument` for a path that is listed twice
    const HashData* GetData(std::string_view path);  // valid until the next change
    void UpdateData(std::string_view path, std::string_view hash);
    void RemoveData(std::string_view path);

    static void Describe(TypeBuilder<EffectHashTable>& t);

private:
    std::vector<HashData> hashList;
    std::optional<NameMap<size_t>> hashCache;  // places in the list
};

}
