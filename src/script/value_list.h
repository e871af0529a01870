#pragma once

#include "core/names.h"
#include "host/object/value.h"

namespace Draxen
{

/// What scripts get for a vector: they read `list.Count` and `list[0]`, and may give it back where a vector is expected.
class ValueList : public Shared
{
public:
    explicit ValueList(std::vector<Value> items);

    int Count() const { return static_cast<int>(values.size()); }
    Value At(int index) const;  // none for an object that has ended

    static void Describe(TypeBuilder<ValueList>& t);

private:
    std::vector<Value> values;
    std::vector<Ref<Referable>> objects;  // the values that are objects, at the same places; empty without any
};

}
