#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Draxen
{

/// Lists the content that a run loads, to find out what must come with the application. Callers ask for `valid` first.
class DZBaseCollect
{
public:
    static inline bool valid = false;

    static void Start();
    static void End();  // writes "DZBase.csv" into the application's folder

    // Each is listed once, by the first spelling.
    static void AddBundle(std::string_view name) { Add(bundleList, name); }
    static void AddFmodBank(std::string_view name) { Add(fmodBankList, name); }
    static void AddStreamLevel(std::string_view name) { Add(streamLevelList, name); }

private:
    using List = std::vector<std::string>;

    static void Add(List& list, std::string_view name);

    static inline List bundleList, fmodBankList, streamLevelList;
};

}
