#pragma once

#include "host/ui/controls/scroll_base.h"

namespace host
{

/// The engine's own scroll view. A search for it doesn't find those that the client builds on the same base.
class ScrollView : public ScrollBase
{
public:
    static void Describe(TypeBuilder<ScrollView>& t);
};

}
