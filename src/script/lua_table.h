#pragma once

#include "script/lua_state.h"

namespace Draxen
{

/// A table of the scripts, held by the client.
class LuaTable : public Shared
{
public:
    LuaTable(lua_State* L, int position) : reference(L, position) {}

    Value operator[](int index) const;             // without metamethods
    Value operator[](std::string_view key) const;  // with them
    int Length() const;
    std::vector<Value> ToArray() const;                        // 1 to the length
    std::vector<std::pair<Value, Value>> ToDictTable() const;  // every key with its value, in the table's order

    template <class K, class T>
    T Get(const K& key, const T& missing) const
    {
        const Value value = (*this)[key];
        return value.kind == Kind::None ? missing : value.template As<T>();
    }
    std::string Get(std::string_view key, const char* missing) const { return Get(key, std::string(missing)); }
    Held<LuaTable> GetTable(std::string_view key) const { return Get(key, Held<LuaTable>()); }
    std::string GetStringField(std::string_view name) const;  // empty when it is nil

    // Without metamethods. They throw `LuaException` for a value of another type.
    int RawGetInt(std::string_view key, int missing) const;
    float RawGetFloat(std::string_view key, float missing) const;
    bool RawGetBool(std::string_view key, bool missing) const;
    template <class T>
    T RawGet(std::string_view key, const T& missing) const
    {
        const Value value = RawGetValue(key);
        return value.kind == Kind::None ? missing : value.template As<T>();
    }
    void RawSet(std::string_view key, const Value& value);
    void RawSet(int index, const Value& value);

    Vector3 LuaArrayToVector3(Vector3 missing) const;
    Vector4 LuaArrayToVector4(Vector4 missing) const;

    /// Calls the function of that name with these arguments (not the table). None when there is no such function.
    template <class... A>
    Value Invoke(std::string_view name, const A&... args) const
    {
        const Value list[sizeof...(A) + 1] = {Value::Of(args)...};
        return InvokeWith(name, {list, sizeof...(A)});
    }
    Value InvokeWith(std::string_view name, std::span<const Value> args) const;

    lua_State* Push() const { return reference.Push(); }

    static void Describe(TypeBuilder<LuaTable>& t);

private:
    void PushField(std::string_view key) const;  // with metamethods
    Value RawGetValue(std::string_view key) const;

    LuaReference reference;
};

}
