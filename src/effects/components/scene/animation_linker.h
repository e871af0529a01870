#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// Plays all clips of the player beside it, one after the other.
class AnimationLinker : public Component
{
public:
    void Init();
    void Play();
    void Stop();

    bool autoPlay = false;

    static void Describe(TypeBuilder<AnimationLinker>& t);

protected:
    void OnEnable() override
    {
        if (!ani) autoPlay ? Play() : Init();  // once for each owner of a pooled copy
    }

private:
    Ref<ClipPlayer> ani;
    std::vector<std::string> clipNameList;
};

}
