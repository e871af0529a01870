#include "platform/kit/kr_info.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void KrInfo::Describe(TypeBuilder<KrInfo>& t)
{
    t.Name("Draxen.Manager.KrInfo").Base<Shared>();
    t.Constructor<>();
    t.Field("status", &KrInfo::status);
    t.Field("key", &KrInfo::key);
    t.Field("duration", &KrInfo::duration);
    t.Field("fileName", &KrInfo::fileName);
    t.Field("message", &KrInfo::message);
    t.Field("errorMsg", &KrInfo::errorMsg);
}

static const Registered<KrInfo> registered;

}
