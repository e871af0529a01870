#pragma once

#include "host/object/json_table.h"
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
        virtual Ref<Object> Read(JsonView reference, const Type* wanted) = 0;
        virtual Json Write(Object* object) = 0;
        /// The bytes of a list of plain values that is written as {"blob": number}.
        virtual std::string_view Blob(int64_t) { throw JsonError("there are no blobs"); }
        /// Told of a key that is no saved member, before it is skipped. May throw to refuse it.
        virtual void OnUnknownKey(const Type&, std::string_view key) {}
    };

    // `fields` must be an object; a value of another kind than its member throws `JsonError`.
    static void Read(JsonView fields, const Type& type, void* object, References* references = nullptr,
                     std::span<const std::string_view> otherKeys = {});  // which are no fields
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

    static Value ToValue(JsonView json);  // whole numbers and lists as they stand, texts borrowed; an object gives none
    static Json ToJson(const Value& value);
};

}
