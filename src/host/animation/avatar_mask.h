#pragma once

#include "host/object/object.h"

#include <vector>

namespace host
{

/// Which objects below an animator a layer may write.
class AvatarMask : public Named
{
public:
    std::vector<std::string> paths;  // below the animator; the empty one is the animator's own object

    static void Describe(TypeBuilder<AvatarMask>& t);
};

}
