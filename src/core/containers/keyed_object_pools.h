#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <deque>
#include <map>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

namespace Draxen::Game
{

/// Keeps objects under text keys, the first returned first. Without a key the full name of their class is it.
class GenericRecyleObjectPool
{
public:
    template <class T>
    Held<T> Get(std::string_view key = KeyOf<T>())
    {
        return Take(key, &MakeOne<T>).template As<T>();
    }
    /// The first object that was ever made under the key, in use or not.
    template <class T>
    Held<T> GetUnique(std::string_view key = KeyOf<T>())
    {
        return First(key, &MakeOne<T>).template As<T>();
    }
    template <class T>
    void Return(const Held<T>& obj)
    {
        Return(KeyOf<T>(), obj);
    }
    void Return(std::string_view key, const Held<Shared>& obj);  // ignores what is waiting there already

private:
    using Maker = Held<Shared> (*)();

    template <class T>
    static std::string_view KeyOf()
    {
        static_assert(std::is_same_v<Described<T>, T>, "the name comes from the class's own description");
        return TypeOf<T>().name;
    }
    template <class T>
    static Held<Shared> MakeOne()
    {
        return Make<T>();
    }
    Held<Shared> Take(std::string_view key, Maker make);
    Held<Shared> First(std::string_view key, Maker make);

    std::map<std::string, std::deque<Held<Shared>>, std::less<>> avaliableObjs;
    std::map<std::string, Held<Shared>, std::less<>> existObjs;  // the first of each key
};

/// Keeps objects by their exact class, the last returned first.
class TypeRecycleObjectPools
{
public:
    template <class T>
    Held<T> Get()
    {
        std::vector<Held<Shared>>& pool = pools[typeid(T)];
        if (pool.empty()) return Make<T>();
        const Held<T> item = pool.back().template As<T>();
        pool.pop_back();
        return item;
    }
    void Recyle(const Held<Shared>& item);

private:
    std::unordered_map<std::type_index, std::vector<Held<Shared>>> pools;
};

}
