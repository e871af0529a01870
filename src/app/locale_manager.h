#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Knows the language of the game and its translations.
class LocaleManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<LocaleManager>& t);
};

}
