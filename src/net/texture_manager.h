#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Loads and counts pictures from the web and the album.
class TextureManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    void DestroyNoUseTexture(bool warnOnEmpty) {}  // TODO(net): destroy the runtime textures that nobody uses

    static void Describe(TypeBuilder<TextureManager>& t);
};

}
