/*
 * Builds, for each C++ type of a described field, a constant table of untyped functions, so that
 * code with only a `void*` and a `FieldKind` can read, write and copy the field as a `Value`. The
 * primary template serves single values and records; the specializations serve references and
 * vectors, and a vector's table points to that of its element, so nested lists resolve step by
 * step. Events get a similar table for listeners. The functions cast without a check: a table must
 * be used only with a field of the type it was made for.
 */
#pragma once

#include "host/object/member.h"

// How described fields and events of each type are reached by name.

namespace host
{

template <class T>
struct FieldsOf {
    static void Get(const void* field, Value& value)
    {
        // A `Shared` is handed out as a new object made from the field, not as the field itself. A
        // plain record matches neither branch, so `value` stays as it came; such fields are
        // reached through `record` instead.
        if constexpr (HasKind<T>)
            ValueKind<T>::To(value, *static_cast<const T*>(field));
        else if constexpr (std::is_base_of_v<Shared, T>)
            ValueKind<Held<T>>::To(value, Make<T>(*static_cast<const T*>(field)));
    }
    static void Set(void* field, const Value& value)
    {
        if constexpr (HasKind<T>)
            *static_cast<T*>(field) = value.As<T>();
        else if constexpr (std::is_base_of_v<Shared, T>)
            *static_cast<T*>(field) = *value.As<Held<T>>();
    }
    static void Copy(void* to, const void* from)
    {
        // The test lets types that cannot be assigned compile; their target is left as it was.
        if constexpr (std::is_copy_assignable_v<T>) *static_cast<T*>(to) = *static_cast<const T*>(from);
    }
    static constexpr Holds HoldsIt()
    {
        if constexpr (HasKind<T>)
            return ValueKind<T>::holds;
        else if constexpr (std::is_base_of_v<Shared, T>)
            return ValueKind<Held<T>>::holds;
        else
            return {};
    }
    // Pointers are trivially copyable too, but an address means nothing outside this run, so they
    // do not count as plain. `record` is set for whatever has no `ValueKind`, and its users call
    // `Built()` on it before they walk the members.
    static constexpr FieldKind kind{.holds = HoldsIt(),
                                    .size = sizeof(T),
                                    .isPlain = std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>,
                                    .get = &Get,
                                    .set = &Set,
                                    .copy = &Copy,
                                    .record = HasKind<T> ? nullptr : &typeOf<T>};
};
/// References of all classes share one set of functions.
struct RefField {
    static void Get(const void* field, Value& value);
    static void Set(void* field, const Value& value);
    static void Copy(void* to, const void* from) { *static_cast<Ref<Object>*>(to) = *static_cast<const Ref<Object>*>(from); }
};
// The size and the casts are those of `Ref<Object>`, so this works only as long as `Ref<T>` has
// the same layout for every T.
template <class T>
struct FieldsOf<Ref<T>> {
    static constexpr FieldKind kind{.holds = ValueKind<Ref<T>>::holds,
                                    .size = sizeof(Ref<Object>),
                                    .isPlain = true,
                                    .isReference = true,
                                    .get = &RefField::Get,
                                    .set = &RefField::Set,
                                    .copy = &RefField::Copy};
};
template <class E>
struct FieldsOf<std::vector<E>> {
    using List = std::vector<E>;
    static void Get(const void* field, Value& value)
    {
        const List& list = *static_cast<const List*>(field);
        // The pointer is overwritten without releasing anything, so `value` must come in empty.
        value.list = new std::vector<Value>(list.size()), value.kind = Kind::List;
        for (size_t i = 0; i < list.size(); ++i) {
            // `std::vector<bool>` packs its items and gives out proxies, so there is no address to
            // pass to the element's functions.
            if constexpr (std::is_same_v<E, bool>)
                (*value.list)[i] = Value::Of<bool>(list[i]);
            else
                FieldsOf<E>::kind.get(&list[i], (*value.list)[i]);
        }
    }
    static void Set(void* field, const Value& value)
    {
        List& list = *static_cast<List*>(field);
        if (value.kind != Kind::List) throw std::invalid_argument("a list is expected");
        // Clearing first makes all items start from their default, not from what stood at that
        // index. If an item then throws, the earlier ones are already set and the old content is
        // gone.
        list.clear();
        list.resize(value.list->size());
        for (size_t i = 0; i < list.size(); ++i) {
            if constexpr (std::is_same_v<E, bool>)
                list[i] = (*value.list)[i].template As<bool>();
            else
                FieldsOf<E>::kind.set(&list[i], (*value.list)[i]);
        }
    }
    static void Copy(void* to, const void* from) { *static_cast<List*>(to) = *static_cast<const List*>(from); }
    static size_t Count(const void* list) { return static_cast<const List*>(list)->size(); }
    static void Resize(void* list, size_t count) { static_cast<List*>(list)->resize(count); }
    static void* At(void* list, size_t index)
    {
        if constexpr (std::is_same_v<E, bool>)
            return nullptr;  // reached as a whole only
        else
            return &(*static_cast<List*>(list))[index];
    }
    static constexpr FieldKind kind{.holds = {Kind::List, nullptr, &FieldsOf<E>::kind.holds},
                                    .size = sizeof(List),
                                    .get = &Get,
                                    .set = &Set,
                                    .copy = &Copy,
                                    .element = &FieldsOf<E>::kind,
                                    .count = &Count,
                                    .resize = &Resize,
                                    .at = &At};
};

template <class... A>
struct EventsOf {
    // The listener is added without an owner, so `Remove` by owner does not find it; the answered
    // id is what withdraws it.
    static int Add(void* event, const Value& listener)
    {
        return static_cast<Event<A...>*>(event)->Add(ValueKind<Callback<void(A...)>>::From(listener));
    }
    static void Remove(void* event, int id) { static_cast<Event<A...>*>(event)->Remove(id); }
    static constexpr EventKind kind{&Add, &Remove, &ValueKind<Callback<void(A...)>>::holds};
};

}
