#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Collects the glyphs that texts use.
class TextMeshProManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<TextMeshProManager>& t);
};

}
