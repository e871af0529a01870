#pragma once

#include <unordered_map>
#include <unordered_set>

namespace Draxen
{

/// Remembers which texels of a flowmap were painted, and which of them differ from the picture before.
class FlowmapRecorder
{
public:
    std::unordered_set<int> differentNewAndOld;  // by `Encode`

    explicit FlowmapRecorder(int texturesize) : texturesize(texturesize) {}

    int Encode(int x, int y) const { return y + x * texturesize; }

    void SetNewFlowMapPixelValue(int x, int y, float value) { newFlowMap[Encode(x, y)] = value; }
    int GetNewFlowMapPixelCount() const { return static_cast<int>(newFlowMap.size()); }
    float GetNewPixelValue(int x, int y) const
    {
        const auto found = newFlowMap.find(Encode(x, y));
        return found != newFlowMap.end() ? found->second : 0;
    }

    void CalculateDifferentNewAndOld()
    {
        for (const auto& [key, value] : newFlowMap) {
            if (differentNewAndOld.erase(key) == 0) differentNewAndOld.insert(key);
        }
    }

    /// The new picture becomes the old one.
    void FreshFlowMapRecorder()
    {
        differentNewAndOld.clear();
        for (const auto& [key, value] : newFlowMap) differentNewAndOld.insert(key);
        newFlowMap.clear();
    }

private:
    const int texturesize;
    std::unordered_map<int, float> newFlowMap;
};

}
