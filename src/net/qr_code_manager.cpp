/*
 * Describes QRCodeManager under its full name, with BaseManager as base and no members.
 */
#include "net/qr_code_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void QRCodeManager::Describe(TypeBuilder<QRCodeManager>& t)
{
    t.Name("Draxen.Manager.QRCodeManager").Base<DZ::Core::BaseManager>();
}

static const Registered<QRCodeManager> registered;

}
