#pragma once

#include "core/lru_cache.h"
#include "core/reference_count.h"

#include <memory>

namespace Draxen::JobStream
{

/// The templates of streamed objects.
class StreamUtils
{
public:
    using Template = std::shared_ptr<DZ::Utils::ReferenceCount<Ref<GameObject>>>;

    static inline Game::LRUCache<int, Template> lruCache{50};  // by asset id, those without a copy in the scene
};

}
