/*
 * Walks the scenes on the next frame, adds up objects and components by class, and writes the
 * totals as text to a file. The caller learns through its callback whether the file was written.
 */
#include "host/device/memory_snapshot.h"

#include "host/device/log.h"
#include "host/device/system_info.h"
#include "host/device/whole_file.h"
#include "host/kits/peer_clock.h"
#include "host/scene/scenes.h"

#include <system_error>

namespace host
{

static std::string CountObjects()
{
    std::unordered_map<const Type*, size_t> counts;
    std::vector<Ref<Component>> components;
    Scenes::Visit(true, [&](GameObject& object) {
        ++counts[TypeOf(&object)];
        components.clear();
        object.AddComponentsTo(components);
        for (const Ref<Component>& component : components) ++counts[component.TypeOf()];
    });

    std::vector<std::pair<size_t, const Type*>> bySize;
    // Instances times the size of one: 10 of 40 bytes each rank as 400.
    for (const auto& [type, count] : counts) bySize.emplace_back(count * type->size, type);
    std::sort(bySize.begin(), bySize.end(), [](const auto& a, const auto& b) {
        // The hash map has no fixed order; ties go by name so that equal counts give equal text.
        return a.first != b.first ? a.first > b.first : a.second->name < b.second->name;
    });
    std::string text =
        "process " + std::to_string(SystemInfo::usedMemory()) + "\nobjects " + std::to_string(ObjectTable::living()) + "\n";
    for (const auto& [size, type] : bySize)
        text += std::string(type->name) + ' ' + std::to_string(counts[type]) + ' ' + std::to_string(size) + '\n';
    return text;
}

void MemorySnapshot::Capture(const std::string& path, Finished finished)
{
    PeerClock::After(0, [path, finished = std::move(finished)] {
        try {
            ReplaceFile(path, CountObjects());
        } catch (const std::system_error& error) {
            Log::Write(error);
            return finished(path, false);
        }
        // Outside the `try`, so that an error thrown by the callback isn't taken for a failed
        // write.
        finished(path, true);
    });
}

}
