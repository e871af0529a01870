#pragma once

#include "host/assets/asset_bundle.h"
#include "host/scene/async_operation.h"

namespace host
{

/// A bundle that is being loaded. The file is read and parsed on a worker.
class BundleRequest : public AsyncOperation
{
public:
    Ref<AssetBundle> result();  // waits for it

    static void Describe(TypeBuilder<BundleRequest>& t);

private:
    friend class AssetBundle;

    struct Reading;
    void Read(std::string_view bundleName, AssetBundle::File (*read)(const std::string& path), std::string path);
    bool IsReady() override;
    void Finish() override;

    std::string name;
    std::shared_ptr<Reading> reading;
    Ref<AssetBundle> bundle;
};

/// Assets that are being loaded from an open bundle: one by its name, or all of a class.
class AssetRequest : public AsyncOperation
{
public:
    Ref<Object> result();  // these two wait for it
    const std::vector<Ref<Object>>& allAssets();

    static void Describe(TypeBuilder<AssetRequest>& t);

private:
    friend class AssetBundle;

    Ref<AssetBundle> bundle;          // until the assets are made
    std::optional<std::string> name;  // none for all
    const Type* type = nullptr;
    std::vector<Ref<Object>> assets;
};

}
