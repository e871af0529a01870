#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::Utility
{

/// Gives `T` one instance for the whole run, made at the first use.
template <class T>
class Singleton : public Shared
{
public:
    static T& Instance()
    {
        if (!_instance) _instance = Make<T>();
        return *_instance;
    }

private:
    inline static Held<T> _instance;
};

/// The same with hooks. After a reset the next use makes another instance.
template <class T>
class TSingleton : public Shared
{
public:
    static T& Instance()
    {
        if (!instance) {
            instance = Make<T>();
            static_cast<TSingleton&>(*instance).OnCreateInstance();  // may ask for the instance
        }
        return *instance;
    }
    static bool HasInstance() { return static_cast<bool>(instance); }
    static void TryResetInstance()
    {
        if (!instance) return;
        static_cast<TSingleton&>(*instance).OnResetInstance();
        instance = nullptr;
    }

protected:
    virtual void OnCreateInstance() {}
    virtual void OnResetInstance() {}

private:
    inline static Held<T> instance;
};

}
