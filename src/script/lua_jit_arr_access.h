#pragma once

#include "host/maths/values.h"
#include "script/lua_arr_access.h"

#include <limits>

namespace LuaCSMemory
{

/// One slot of a table's array part.
union LuaJitTValue {
    uint64_t u64;
    int64_t it64;
    double n;
    struct {
        int32_t i;
        uint32_t it;  // the tag, unless it is 17 bits long
    };
};

/// The head of a table, as the virtual machine lays it out.
struct LuaJitGCtab {
    void* nextgc;
    uint32_t masks;
    LuaJitTValue* array;
    void *gclist, *metatable, *node;
    uint32_t asize;  // with slot 0
    uint32_t hmask;
};

/// How the linked virtual machine writes its values.
struct LuaJitType {
    static constexpr uint32_t LJ_TFALSE = 0xFFFFFFFE, LJ_TNUMX = 0xFFFFFFF2;
    static inline uint32_t LJ_TISNUM = LJ_TNUMX;  // the tag of integers
    static inline bool LJ_DUALNUM = true;         // whether there are integers when the tag is 32 bits long
    static inline bool GC64 = false;              // the tag is the top 17 bits

    static uint32_t Tag(LuaJitTValue v) { return GC64 ? static_cast<uint32_t>(v.it64 >> 47) : v.it; }
    static bool IsIntType(LuaJitTValue v) { return Tag(v) == LJ_TISNUM && (GC64 || LJ_DUALNUM); }
    static bool IsNumber(LuaJitTValue v) { return Tag(v) <= LJ_TISNUM; }
    static double GetDouble(LuaJitTValue v) { return IsIntType(v) ? v.i : v.n; }
    static int GetInt(LuaJitTValue v) { return IsIntType(v) ? v.i : host::Mathx::ToInt(v.n); }
    static bool GetBool(LuaJitTValue v) { return Tag(v) < LJ_TFALSE; }
    static void SetBool(LuaJitTValue& v, bool value)
    {
        if (GC64)
            v.u64 = value ? 0xFFFEFFFFFFFFFFFF : 0xFFFF7FFFFFFFFFFF;
        else
            v.it = value ? 0xFFFFFFFD : 0xFFFFFFFE;
    }
};

/// The accessor for the virtual machine of the client.
class LuaJitArrAccess final : public LuaArrAccess
{
public:
    ~LuaJitArrAccess() override;

    std::string ToString() const override;
    void OnPin(void* TablePtr) override;
    void OnGC() override;
    void AutoDetectArch() override;
    bool IsValid() const override { return TableRawPtr; }
    std::string GetString(int index) const override;
    void SetString(int index, std::string_view value) override;
    uint32_t GetArrayCapacity() const override { return TableRawPtr && TableRawPtr->asize ? TableRawPtr->asize - 1 : 0; }
    int GetInt(int index) const override { return Has(index) ? LuaJitType::GetInt(TableRawPtr->array[index]) : 0; }
    void SetInt(int index, int value) override { SetDouble(index, value); }
    double GetDouble(int index) const override { return Has(index) ? LuaJitType::GetDouble(TableRawPtr->array[index]) : 0; }
    void SetDouble(int index, double value) override
    {
        constexpr double NotANumber = std::numeric_limits<double>::quiet_NaN();  // others look like tagged values
        if (Has(index)) TableRawPtr->array[index].n = std::isnan(value) ? NotANumber : value;
    }
    bool GetBool(int index) const override { return Has(index) && LuaJitType::GetBool(TableRawPtr->array[index]); }
    void SetBool(int index, bool value) override
    {
        if (Has(index)) LuaJitType::SetBool(TableRawPtr->array[index], value);
    }
    void SetObject(lua_State* L, int index) override;
    void GetObject(lua_State* L, int index) const override;

    bool IsNumber(int index) const { return Has(index) && LuaJitType::IsNumber(TableRawPtr->array[index]); }
    float GetFloat(int index) const { return static_cast<float>(GetDouble(index)); }
    Vector2 GetVector2(int index) const { return Read<Vector2, 2>(index); }
    Vector3 GetVector3(int index) const { return Read<Vector3, 3>(index); }
    Vector4 GetVector4(int index) const { return Read<Vector4, 4>(index); }
    /// Without any check, for a table that the caller has checked.
    double GetDoubleFast(int index) const { return TableRawPtr->array[index].n; }
    int GetIntFast(int index) const { return TableRawPtr->array[index].i; }

    bool IsArchCorrect() const;
    /// Looks how the virtual machine writes its values. A probe of numbers alone can't tell every form of false.
    static void SetEncoding(lua_State* L);
    static void UnpinAll();  // when the virtual machine closes
    /// Pushes a shared table by its address. For anything else it pushes nil and returns false.
    static bool PushTable(lua_State* L, const void* address);
    /// Unpins the accessors of the table at the top of the stack when it is collected, also if the script doesn't.
    static void GuardTable(lua_State* L);

    static void Describe(TypeBuilder<LuaJitArrAccess>& t);

    LuaJitGCtab* TableRawPtr = nullptr;

private:
    /// False without a table. Throws for an index outside of it.
    bool Has(int index) const
    {
        if (!TableRawPtr) return false;
        if (static_cast<uint32_t>(index) >= TableRawPtr->asize)
            LuaAdapterException::ThrowIfNeeded(false, index, GetArrayCapacity());
        return true;
    }
    template <class V, int N>
    V Read(int index) const
    {
        V v;
        if (!TableRawPtr) return v;
        if (index < 0 || index + int64_t(N) > TableRawPtr->asize)
            LuaAdapterException::ThrowIfNeeded(false, index + N - 1, GetArrayCapacity());
        for (int i = 0; i < N; ++i) v[i] = static_cast<float>(LuaJitType::GetDouble(TableRawPtr->array[index + i]));
        return v;
    }
};

}
