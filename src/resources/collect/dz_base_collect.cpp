/*
 * Gathers names in three static lists between `Start` and `End` and writes them as one table with
 * a titled section for each list. `Add` keeps the order of first appearance.
 */
#include "resources/collect/dz_base_collect.h"

#include "core/string_util.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"

namespace Draxen
{

void DZBaseCollect::Start()
{
    valid = true;
    for (List* list : {&bundleList, &fmodBankList, &streamLevelList}) list->clear();
}

void DZBaseCollect::Add(List& list, std::string_view name)
{
    if (!StringUtil::ListContainsIgnoreCase(list, name)) list.emplace_back(name);
}

void DZBaseCollect::End()
{
    valid = false;
    std::string table;
    const auto write = [&table](std::string_view title, List& list) {
        table.append(title).append("\n");
        // Reading the list also empties it. A list with just "ui" gives its title, the line "ui,"
        // and a blank line.
        for (const std::string& name : std::exchange(list, {})) table += name + ",\n";
        table += "\n";
    };
    write("## bundle", bundleList);
    write("## fmod bank", fmodBankList);
    write("## stream level", streamLevelList);
    ReplaceFile(HostPaths::dataPath() + "/DZBase.csv", table);
}

}
