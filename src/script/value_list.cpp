/*
 * Lets scripts read a vector by index, with objects looked up through a `Ref` each time.
 */
#include "script/value_list.h"

#include "host/object/describe.h"

namespace Draxen
{

ValueList::ValueList(std::vector<Value> items) : values(std::move(items))
{
    for (size_t i = 0; i < values.size(); ++i) {
        if (values[i].kind != Kind::Object) continue;
        // Takes effect at the first object only; later calls find the size right and change
        // nothing.
        objects.resize(values.size());
        objects[i] = values[i].As<Ref<Referable>>();
    }
}

Value ValueList::At(int index) const
{
    // A negative index becomes a huge one, so `at` throws for it too.
    const auto place = static_cast<size_t>(index);
    const Value& value = values.at(place);
    return value.kind == Kind::Object ? Value::Of(objects[place]) : value;
}

void ValueList::Describe(TypeBuilder<ValueList>& t)
{
    t.Name("Draxen.List").Base<Shared>();
    t.Property("Count", &ValueList::Count, nullptr);
    t.Property("Length", &ValueList::Count, nullptr);  // the name that arrays have for it
    t.Method("get_Item", &ValueList::At);
}

static const Registered<ValueList> registered;

}
