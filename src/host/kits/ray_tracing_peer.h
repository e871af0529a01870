#pragma once

#include <memory>
#include <string>
#include <vector>

namespace host
{

/// The ray-tracing library "rtcoreplugin", which a device has only once this is defined. It traces nothing: it records its calls.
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
    std::vector<int> invalidTextures;  // objects that it reports at the next check; it claims all, even where fewer fit
};

}
