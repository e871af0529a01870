/*
 * Registers the box record under its script name during static initialisation, with getters that
 * read its bounds on each access, so centre, extents, size and corners agree with whatever the
 * bounds hold at that moment.
 */
#include "host/maths/bounds_record.h"

#include "host/object/describe.h"

namespace host
{

void BoundsRecord::Describe(TypeBuilder<BoundsRecord>& t)
{
    t.Name("Host.BoundsRecord").Base<Shared>();
    t.Property("center", [](const BoundsRecord& r) { return r.bounds.center; }, nullptr);
    t.Property("extents", [](const BoundsRecord& r) { return r.bounds.extents; }, nullptr);
    t.Property("size", [](const BoundsRecord& r) { return r.bounds.size(); }, nullptr);
    t.Property("min", [](const BoundsRecord& r) { return r.bounds.min(); }, nullptr);
    t.Property("max", [](const BoundsRecord& r) { return r.bounds.max(); }, nullptr);
}

static const Registered<BoundsRecord> registered;

}
