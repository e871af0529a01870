/*
 * Builds the quality settings from script data, either nested tables or one flat array.
 * `FromTable` and `FromArray` wrap their input in a source, and the same templates then walk the
 * described fields and ask that source for each value. A table looks the field up by name, an
 * array ignores the name and hands out its next slot. The order of the walk is thus the layout of
 * the array: the records as described, with a settings record's own fields before those of
 * `SetDetailQuality`.
 */
#include "render/quality/custom_detail_quality.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_table.h"

namespace Draxen::Quality
{

namespace
{

/// Nested tables whose keys are the fields' names.
struct NamedTable {
    Held<LuaTable> table;

    // A missing key gives 0, which `ReadField` then writes over the field's default.
    int Int(const char* key) const { return table->RawGetInt(key, 0); }
    float Float(const char* key) const { return table->RawGetFloat(key, 0); }
    bool Bool(const char* key) const { return table->RawGetBool(key, false); }
    std::string Tag(const char* key) const { return table->GetStringField(key); }
    Vector3 Three(const char* key) const { return Inside(key).table->LuaArrayToVector3({}); }
    Vector4 Four(const char* key) const { return Inside(key).table->LuaArrayToVector4({}); }

    bool Has(const char* key) const { return table->GetTable(key) != nullptr; }
    NamedTable Inside(const char* key) const
    {
        const Held<LuaTable> inner = table->GetTable(key);
        if (!inner) throw LuaException(Format("the quality settings lack the table '{0}'", key));
        return {inner};
    }
};

/// One array that holds all values in the order of the fields.
struct FlatArray {
    const LuaCSMemory::LuaJitArrAccess& slots;
    // Lua arrays start at 1.
    int next = 1;

    int Int(const char*) { return slots.GetInt(next++); }
    float Float(const char*) { return slots.GetFloat(next++); }
    bool Bool(const char*) { return slots.GetBool(next++); }
    // Passes the old position on and moves past the three components: at 5 it asks for the vector
    // at 5 and leaves `next` at 8.
    Vector3 Three(const char*) { return slots.GetVector3(std::exchange(next, next + 3)); }
    Vector4 Four(const char*) { return slots.GetVector4(std::exchange(next, next + 4)); }
    std::string Tag(const char* key)
    {
        // An array carries no text, so the slot of such a field must hold 0. `Int` has already
        // moved on, hence `next - 1` in the message.
        if (Int(key) != 0) throw LuaException(Format("slot {0} of the quality array ({1}) must be 0", next - 1, key));
        return {};
    }

    bool Has(const char*) const { return true; }
    // A reference, so that the inner record moves the same cursor. With a copy, the outer record
    // would go on at the slots that the inner one has used.
    FlatArray& Inside(const char*) { return *this; }
};

template <class Source>
void ReadField(const Member& member, void* record, Source& source);

/// The fields that a type declares itself.
template <class Source>
void ReadOwnFields(const Type& type, void* record, Source&& source)
{
    // Members that belong to another type are skipped, so the base's fields wait until
    // `ReadSettings` asks for them.
    for (const Member* member : type.members())
        if (member->owner == &type) ReadField(*member, record, source);
}

template <class Source>
void ReadSettings(const Type& type, void* record, Source&& source)
{
    // Own fields first, then the base: swapping the two would misread a flat array, though not a
    // table.
    ReadOwnFields(type, record, source);
    ReadOwnFields(TypeOf<SetDetailQuality>(), record, source);
}

template <class Source>
void ReadInnerRecord(const Member& member, void* owner, Source& source)
{
    const Type& type = member.field->record->Built();
    if (SetDetailQuality* settings = member.In<SetDetailQuality>(owner)) {
        ReadSettings(type, settings, source.Inside(member.name));
    } else if (Weather::QualityModel* weather = member.In<Weather::QualityModel>(owner)) {
        // In a table the values of a weather model lie one level deeper, under `_settings`. For an
        // array both calls of `Inside` return the same cursor.
        ReadOwnFields(TypeOf<Weather::QualityModel::Settings>(), &weather->settings,
                      source.Inside(member.name).Inside("_settings"));
        // Not read from the scripts: a model whose settings were read is switched on.
        weather->enabled = true;
    } else if (source.Has(member.name)) {  // the engine's settings may be left out, and then keep their defaults
        ReadOwnFields(type, member.In(owner), source.Inside(member.name));
    }
}

template <class Source>
void ReadField(const Member& member, void* record, Source& source)
{
    const auto set = [&](const auto& value) { member.Set(record, Value::Of(value)); };
    switch (member.field->holds.kind) {
        case Kind::Integer: return set(source.Int(member.name));
        case Kind::Number: return set(source.Float(member.name));
        case Kind::Bool: return set(source.Bool(member.name));
        case Kind::View:
        case Kind::Text: return set(source.Tag(member.name));
        case Kind::Vector3: return set(source.Three(member.name));
        case Kind::Vector4: return set(source.Four(member.name));
        default: return ReadInnerRecord(member, record, source);
    }
}

// The source is this function's own copy, but both walks below get it by reference, so the second
// goes on in the array where the first stopped.
template <class Source>
Held<CustomDetailQuality> ReadAll(Source source)
{
    const Held<CustomDetailQuality> quality = Make<CustomDetailQuality>();
    ReadOwnFields(TypeOf<CustomDetailQuality>(), quality.Get(), source);
    // These switches aren't nested: in a table their keys stand beside the names of the records.
    ReadOwnFields(TypeOf<SetClassicPostProcess>(), &quality->classicPostProcess, source);
    return quality;
}

}

Held<CustomDetailQuality> CustomDetailQuality::FromTable(LuaTable& table)
{
    return ReadAll(NamedTable{&table});
}

Held<CustomDetailQuality> CustomDetailQuality::FromArray(const LuaCSMemory::LuaJitArrAccess& array)
{
    return ReadAll(FlatArray{array});
}

void CustomDetailQuality::ReadCharCount(LuaTable& table)
{
    // Read into a separate record, so that an exception leaves `charCount` as it was.
    SetCharacterCount read;
    ReadSettings(TypeOf<SetCharacterCount>(), &read, NamedTable{&table});
    charCount = read;
}

// The records in the order of the flat array. The switches of `classicPostProcess` follow them.
void CustomDetailQuality::Describe(TypeBuilder<CustomDetailQuality>& t)
{
    t.Name("Draxen.Quality.CustomDetailQuality").Base<Shared>();
    // First in the list, so its values begin at slot 1 of an array; in a table the string is the
    // key.
    t.Field<Access::None>("resolutionScreen", &CustomDetailQuality::resolutionScreen);
    t.Field<Access::None>("resolutionShadow", &CustomDetailQuality::resolutionShadow);
    t.Field<Access::None>("charCount", &CustomDetailQuality::charCount);
    t.Field<Access::None>("charMeshTex", &CustomDetailQuality::charMeshTex);
    t.Field<Access::None>("charMat", &CustomDetailQuality::charMat);
    t.Field<Access::None>("charAnim", &CustomDetailQuality::charAnim);
    t.Field<Access::None>("sceneCount", &CustomDetailQuality::sceneCount);
    t.Field<Access::None>("sceneTex", &CustomDetailQuality::sceneTex);
    t.Field<Access::None>("sceneMat", &CustomDetailQuality::sceneMat);
    t.Field<Access::None>("effect", &CustomDetailQuality::effect);
    t.Field<Access::None>("postProcess", &CustomDetailQuality::postProcess);
    t.Field<Access::None>("other", &CustomDetailQuality::other);
    t.Field<Access::None>("cache", &CustomDetailQuality::cache);
}

static const Registered<CustomDetailQuality> registered;

}
