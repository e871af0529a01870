#include "tools/qa/qa_protocol_manager.h"

#include "host/object/describe.h"

namespace Draxen
{

void QAProtocolManager::Describe(TypeBuilder<QAProtocolManager>& t)
{
    t.Name("Draxen.QAProtocolManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<QAProtocolManager> registered;

}
