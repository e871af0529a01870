#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/scene/routine.h"

#include <optional>

namespace Draxen::Game
{
class EffectData;
}

namespace Draxen::Utility
{
class EffectFade;
}

namespace Draxen
{

/// Fades the main player's full-screen effects in and out, two at most. The basic layer takes one without a priority and
/// keeps it; in the additive layer an equal or higher priority replaces what shows.
class ScreenEffectManager : public DZ::Core::BaseManager
{
public:
    static constexpr const char* TAG = "ScreenEffectView";

    std::vector<const Type*> GetDeps() override;

    bool PlayEffect(std::string_view key, Entites::EffectItemInfo* effect);  // false when it is refused or fails
    void StopEffect(std::string_view key);                                   // after its fade
    void KillEffect(std::string_view key);                                   // at once
    void KillAllEffect();

    static void Describe(TypeBuilder<ScreenEffectManager>& t);

private:
    struct ScreenEffectData {
        bool isPlaying() const;  // false also when the generator has ended the effect by itself

        std::string key;
        Ref<Game::EffectData> effect;
        Ref<Utility::EffectFade> fadeCtrl;
        int priority = 0;
        float fadeOutTime = 0;
        bool isFadingOut = false;
    };
    using Layer = std::optional<ScreenEffectData>;

    Layer Start(const std::string& key, Entites::EffectItemInfo& effect);
    Routine StopAfter(Ref<Game::EffectData> effect, float seconds);

    Layer basicLayer, additiveLayer;
};

}
