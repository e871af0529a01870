#pragma once

#include "app/base_manager.h"

namespace Draxen::JobStream
{

/// Streams the open world in chunks.
class StreamManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<StreamManager>& t);
};

}
