#pragma once

#include <memory>
#include <string>
#include <vector>

namespace host
{

/// The ray-tracing library "rtcoreplugin". A device lacks it until `Define` is called. It traces nothing and records its calls.
class RayTracingPeer
{
public:
    static std::shared_ptr<RayTracingPeer> Define();  // takes the place of the one before

    struct Call {
        std::string function;  // the render event is "RenderEvent"
        std::string text;
        std::vector<double> numbers;              // the plain arguments, in order
        std::vector<std::vector<double>> arrays;  // copies of the others, in order
    };
    std::vector<Call> calls;

    bool isSupported = true;
    std::vector<int> invalidTextures;  // objects that the next check reports; it returns their number even if fewer fit
};

}
