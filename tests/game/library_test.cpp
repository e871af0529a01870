#include "core/text.h"
#include "host/object/no_case.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

using host::NoCase;
namespace fs = std::filesystem;

namespace
{

/// What the client's code names though the library needn't have it.
const std::set<std::string> exceptions = {
    "shader/assets/shader_map.asset",     // the packing makes it
    "effect/ufx.nm",                      // what a game's effects lay over characters
    "shader/materials/uipuzzlemask.mat",  // goes with the masks of a game's puzzles
    "shader/textures/blindness.png",
};

fs::path Checkout()
{
    return std::getenv("CHECKOUT");
}

/// Files and folders below the library's assets, and what a folder's "bundle.json" gives a name of its own.
std::set<std::string> AssetsOfLibrary()
{
    const fs::path root = Checkout() / "game/library/assets";
    std::set<std::string> names;
    for (const auto& entry : fs::recursive_directory_iterator(root)) {
        const std::string path = NoCase::Lower(entry.path().lexically_relative(root).string());
        names.insert(path);
        names.insert(host::Replace(path, ".nm/", "/"));
        if (entry.path().filename() != "bundle.json") continue;
        std::ifstream file(entry.path());
        for (std::string text; std::getline(file, text, '"');) names.insert(NoCase::Lower(text));
    }
    return names;
}

/// The address of an asset, as the packed game has it. Of one with a placeholder the game's own data choose what it leads to.
std::optional<std::string> AddressIn(const std::string& literal)
{
    static const std::set<std::string> endings = {".prefab", ".asset", ".mat",     ".png",    ".tga", ".jpg",
                                                  ".exr",    ".anim",  ".compute", ".shader", ".nm",  ".ttf"};
    const std::string address = NoCase::Lower(literal);
    if (address.find('/') == address.npos || address.starts_with('/') || address.find('{') != address.npos) return std::nullopt;
    if (endings.contains(fs::path(address).extension())) return address;
    const bool isEffect = fs::path(address).filename().string().starts_with("ef_");  // the code adds where these lie
    return isEffect ? std::optional("effect/prefabs/" + address.substr(address.starts_with("effect/") ? 15 : 0) + ".prefab")
                    : std::nullopt;
}

/// By the file that names it. Behind a line "Nothing here reads these" a file has only names for others.
std::map<std::string, std::string> AddressesInCode()
{
    std::map<std::string, std::string> addresses;
    for (const auto& entry : fs::recursive_directory_iterator(Checkout() / "src")) {
        if (!entry.is_regular_file() || entry.path().filename() == "unread.h") continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line) && line.find("Nothing here reads these") == line.npos;) {
            if (line.starts_with("#include")) continue;
            std::istringstream parts(line);
            for (std::string code, literal; std::getline(parts, code, '"') && code.find("//") == code.npos;) {
                if (!std::getline(parts, literal, '"')) break;
                if (const auto address = AddressIn(literal)) addresses[*address] = entry.path();
            }
        }
    }
    return addresses;
}

}

TEST(Library, HasWhatTheClientAsksForByName)
{
    const std::set<std::string> assets = AssetsOfLibrary();
    const std::map<std::string, std::string> addresses = AddressesInCode();
    EXPECT_GT(addresses.size(), 100u);
    for (const auto& [address, source] : addresses)
        EXPECT_TRUE(assets.contains(address) || exceptions.contains(address)) << address << "\n    in " << source;
}
