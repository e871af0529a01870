#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Runs the commands of quality assurance.
class QAProtocolManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<QAProtocolManager>& t);
};

}
