#include "render/utility/shader_variants_collection_asset.h"

namespace Draxen::Utility
{

Routine ShaderVariantsCollectionAsset::WarmUp(std::string path, Callback<void(bool, float)> callback)
{
    callback(true, 1);  // the host compiles no shaders
    co_return;
}

}
