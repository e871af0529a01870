#pragma once

#include "host/object/json.h"
#include "host/object/member.h"

namespace host
{

/// Described fields as JSON: content, local files and messages of servers. Keys are member names. A missing key keeps the
/// default, an unknown one is skipped with one warning, and writing follows the order of description.
class JsonFields
{
public:
    /// What a reference to an object looks like is up to the file it stands in.
    class References
    {
    public:
        virtual ~References() = default;
        virtual Ref<Object> Read(const Json& reference, const Type* wanted) = 0;
        virtual Json Write(Object* object) = 0;
        /// A list of plain values may stand elsewhere as their bytes.
        virtual std::optional<std::string_view> Bytes(const Json&) { return {}; }
    };

    // `fields` must be an object; a value of another kind than its member throws `JsonError`.
    static void Read(const Json& fields, const Type& type, void* object, References* references = nullptr);
    static Json Write(const Type& type, void* object, References* references = nullptr);

    template <class T>
    static T Read(const Json& fields)
    {
        T object;
        Read(fields, TypeOf<T>(), &object);
        return object;
    }
    template <class T>
    static Json Write(T& object)
    {
        return Write(TypeOf<T>(), &object);
    }

    static Value ToValue(const Json& json);  // whole numbers, texts and lists as they stand; an object gives none
    static Json ToJson(const Value& value);
};

}
