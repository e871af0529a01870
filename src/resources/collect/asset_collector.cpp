/*
 * Turns uses of assets into numbered records of a session and puts them in the base class's queue,
 * from which its threads serialize them. `Start` gets the base running first, then begins a
 * session, whose own record is queued ahead of its uses. A use passes through a set on its way, so
 * repeats within a session go no further.
 */
#include "resources/collect/asset_collector.h"

#include "app/game_manager.h"
#include "core/text.h"
#include "host/codecs/crypto.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"

#include <random>

namespace DZ::AssetCollect
{

void AssetCollector::Start(std::string_view project, std::string_view branch, std::string_view platform,
                           std::unique_ptr<Serialize::ISerializer> newSerializer, int threadCount)
{
    ColletorBase::Start(project, branch, platform, std::move(newSerializer), threadCount);
    CreateSession();
}

void AssetCollector::CreateSession()
{
    // The raw id is sixteen random bytes, of which each keeps the low bits of one draw.
    std::string id(16, '\0');
    std::random_device random;
    for (char& byte : id) byte = static_cast<char>(random());
    Session = Crypto::ToHex(id);
    // Numbering and the set of known uses restart together, so a use from the last session is
    // recorded again in this one.
    counter = 0;
    collected.clear();
    Add(SessionCollectInfo{Project, Branch, Platform, Session, MissingAssetCollect, ""});
}

void AssetCollector::Collect(std::string_view name, std::string_view path, std::string_view type, std::string_view tag)
{
    Collect(name, path, type, ToText(Draxen::Manager::GameManager::currentSceneId), tag);
}

void AssetCollector::Collect(std::string_view name, std::string_view path, std::string_view type, std::string_view scene,
                             std::string_view tag)
{
    if (Session.empty()) return;
    if (name.empty()) name = path;
    // Line breaks keep the parts apart: "a" and "bc" don't make the same key as "ab" and "c". A
    // repeat leaves here before it takes a number, so the numbers have no gaps.
    if (!collected.insert(NoCase::Lower(Format("{0}\n{1}\n{2}\n{3}\n{4}", name, path, type, scene, tag))).second) return;
    const double time = static_cast<double>(Clock::Now() - Clock::UnixEpoch) / Clock::TicksPerSecond;
    Add(AssetCollectInfo{Session, counter++, static_cast<int>(std::nearbyint(time)), std::string(name), std::string(path),
                         std::string(type), std::string(scene), std::string(tag)});
}

void AssetCollector::Stop()
{
    ColletorBase::Stop();
    collected.clear();
}

}
