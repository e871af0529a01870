/*
 * Describes the message box request by name, as an `AsyncRequest` that can be made without
 * arguments.
 */
#include "resources/requests/message_box_request.h"

#include "host/object/describe.h"

namespace Draxen::Load
{

void MessageBoxRequest::Describe(TypeBuilder<MessageBoxRequest>& t)
{
    t.Name("Draxen.Load.MessageBoxRequest").Base<AsyncRequest>();
    t.Constructor<>();
}

static const Registered<MessageBoxRequest> registered;

}
