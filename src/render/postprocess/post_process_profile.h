#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// The settings of some effects, at most one object for each.
class PostProcessProfile : public DataAsset
{
public:
    std::vector<Ref<PostProcessEffectSettings>> settings;
    bool isDirty = false;

    // Adding an effect that is there, and removing one that isn't, throw `std::logic_error`.
    Ref<PostProcessEffectSettings> AddSettings(const Type& type);  // new ones, with `enabled` on
    Ref<PostProcessEffectSettings> AddSettings(Ref<PostProcessEffectSettings> effect);
    void RemoveSettings(const Type& type);
    bool HasSettings(const Type& type) const;

    template <class T>
    Ref<T> AddSettings()
    {
        return AddSettings(TypeOf<T>()).template As<T>();
    }
    template <class T>
    void RemoveSettings()
    {
        RemoveSettings(TypeOf<T>());
    }
    template <class T>
    bool HasSettings() const
    {
        return HasSettings(TypeOf<T>());
    }
    template <class T>
    Ref<T> GetSettings() const  // null when there are none
    {
        for (const Ref<PostProcessEffectSettings>& effect : settings) {
            if (effect && effect->Class()->Is(typeOf<T>)) return static_cast<T*>(effect.Get());
        }
        return nullptr;
    }
    template <class T>
    bool TryGetSettings(Ref<T>& found) const
    {
        found = GetSettings<T>();
        return static_cast<bool>(found);
    }
    template <class T>
    Ref<T> GetOrAddSettings()
    {
        const Ref<T> found = GetSettings<T>();
        return found ? found : AddSettings<T>();
    }

    static void Describe(TypeBuilder<PostProcessProfile>& t);

protected:
    void OnEnable() override;

private:
    void CheckIsNew(const Type& type) const;
};

}
