#pragma once

#include "host/object/describe.h"
#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

/// Is told the fields of a settings record, each with its stored name and its kind of blend. It either describes the
/// record, or blends two records into a third. Only the .cpp files of the models need it.
template <class S>
class FieldList
{
public:
    explicit FieldList(TypeBuilder<S>& builder) : builder(&builder) {}
    FieldList(S& result, const S& from, const S& to, float t) : result(&result), from(&from), to(&to), t(t) {}

    void Name(const char* name)
    {
        if (builder) builder->Name(name);
    }

    template <class T, class Base>
    void Lerp(const char* name, T Base::* field)  // not clamped
    {
        if (Blends(name, field)) result->*field = Mix(from->*field, to->*field, t);
    }
    template <class T>
    void ClampedLerp(const char* name, T S::* field)
    {
        if (Blends(name, field)) result->*field = Mix(from->*field, to->*field, Mathx::Clamp01(t));
    }
    void Angle(const char* name, float S::* field)  // degrees, the shorter way round
    {
        if (Blends(name, field)) result->*field = Mathx::LerpAngle(from->*field, to->*field, t);
    }
    template <class T>
    void SwitchAtHalf(const char* name, T S::* field)
    {
        if (Blends(name, field)) result->*field = (t < 0.5f ? from : to)->*field;
    }
    /// A `replacement` that isn't null stands for the target's path.
    void SwitchAtHalf(const char* name, std::string S::* field, const char* replacement)
    {
        if (result && replacement && t >= 0.5f)
            result->*field = replacement;
        else
            SwitchAtHalf(name, field);
    }
    template <class T>
    void SwitchAtEnd(const char* name, T S::* field)
    {
        if (Blends(name, field)) result->*field = (t < 0.99f ? from : to)->*field;
    }
    template <class T>
    void SwitchWith(FloatToggle S::* toggle, const char* name, T S::* field)
    {
        if (Blends(name, field)) result->*field = LerpProperty(from->*toggle, to->*toggle, from->*field, to->*field, t);
    }
    template <class T>
    void Target(const char* name, T S::* field)  // from the first step on
    {
        if (Blends(name, field)) result->*field = to->*field;
    }
    template <class T>
    void Unblended(const char* name, T S::* field)
    {
        Blends(name, field);
    }
    template <class Inner>
    void Record(const char* name, Inner S::* field)
    {
        if (!Blends(name, field)) return;
        FieldList<Inner> list(result->*field, from->*field, to->*field, t);
        Inner::Fields(list);
    }

private:
    /// Describes the field instead, if that is this list's job.
    template <class F>
    bool Blends(const char* name, F field)
    {
        if (builder) builder->Saved(name, field);
        return !builder;
    }

    template <class T>
    static T Mix(const T& a, const T& b, float t)
    {
        if constexpr (std::is_same_v<T, Quaternion>)
            return Quaternion::LerpUnclamped(a, b, t);
        else
            return a + (b - a) * t;
    }

    TypeBuilder<S>* builder = nullptr;
    S* result = nullptr;
    const S *from = nullptr, *to = nullptr;
    float t = 0;
};

template <class S>
void WeatherModel<S>::LerpSettings(const S& from, const S& to, float t)
{
    FieldList<S> list(settings, from, to, t);
    S::Fields(list);
}

template <class S>
    requires requires { &S::Fields; }
void Describe(TypeBuilder<S>& t)
{
    FieldList<S> list(t);
    S::Fields(list);
}

template <std::derived_from<ModelBase> Model>
void Describe(TypeBuilder<Model>& t)
{
    t.Name(Model::TypeName);
    t.Saved("_enabled", &ModelBase::enabled);
    t.Saved("_override", &ModelBase::isOverride);
    t.Saved("name", &ModelBase::name);
    if constexpr (requires { &Model::refKey; }) t.Saved("refKey", &Model::refKey);
    if constexpr (requires { &Model::settings; }) t.Saved("_settings", &Model::settings);
}

}
