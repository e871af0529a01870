/*
 * Lends cleared sums from a pool by depth; pointers keep them in place as it grows.
 */
#include "host/animation/pose_sum.h"

#include <memory>

namespace host
{

ScratchPose::ScratchPose(size_t slots)
{
    static auto& pool = *new std::vector<std::unique_ptr<PoseSum>>;
    if (depth == pool.size()) pool.push_back(std::make_unique<PoseSum>());
    sum = pool[depth++].get();
    sum->Clear(slots);
}

}
