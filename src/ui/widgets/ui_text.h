#pragma once

#include "core/names.h"
#include "host/ui/text.h"

namespace Draxen
{

/// The text of the interface.
class UIText : public Text  // TODO(ui/widgets): translate and roll it
{
public:
    static void Describe(TypeBuilder<UIText>& t);
};

}
