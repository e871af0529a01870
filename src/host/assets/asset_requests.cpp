/*
 * Loads bundles and assets behind requests that a caller can wait on. For a bundle, a worker runs
 * the file reading as a packaged task, and Finish opens the bundle from the result. For assets
 * nothing is done ahead: the first call of allAssets loads them and keeps the list. Reading a
 * result early finishes the request on the spot.
 */
#include "host/assets/asset_requests.h"

#include "host/jobs/workers.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

#include <atomic>
#include <future>

namespace host
{

/// One file, read by a worker, or by the main thread if that needs it before a worker has begun.
struct BundleRequest::Reading {
    std::packaged_task<AssetBundle::File()> task;
    std::future<AssetBundle::File> file = task.get_future();
    std::atomic<bool> isTaken = false;

    void Run()
    {
        // The exchange lets just one caller run the task, as a packaged task throws when it is run
        // twice.
        if (!isTaken.exchange(true)) task();
    }
};

void BundleRequest::Read(std::string_view bundleName, AssetBundle::File (*read)(const std::string& path), std::string path)
{
    name = bundleName;
    reading =
        std::make_shared<Reading>(std::packaged_task<AssetBundle::File()>([read, path = std::move(path)] { return read(path); }));
    // The worker holds its own share of the reading, so the task outlives a request that is
    // dropped early.
    Workers::Run([reading = reading] { reading->Run(); });
    Begin();
}

Ref<AssetBundle> BundleRequest::result()
{
    FinishNow();
    return bundle;
}

/// Where the frames are the clock, every request takes one frame.
bool BundleRequest::IsReady()
{
    return TimeSource::followsFrames() || reading->file.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

void BundleRequest::Finish()
{
    if (!reading) return;
    // Does the reading here if no worker has begun it. If one has, this returns at once and `get`
    // below waits for it; an error thrown while reading comes out of `get`.
    reading->Run();
    bundle = AssetBundle::Open(name, reading->file.get());
}

void BundleRequest::Describe(TypeBuilder<BundleRequest>& t)
{
    t.Name("Host.BundleRequest").Base<AsyncOperation>();
    t.Property("assetBundle", &BundleRequest::result, nullptr);
}

Ref<Object> AssetRequest::result()
{
    return allAssets().empty() ? nullptr : assets[0];
}

/// The assets are made only when they are read: if they were made earlier, what they refer to could be unloaded in between.
const std::vector<Ref<Object>>& AssetRequest::allAssets()
{
    FinishNow();
    // Emptying `bundle` first makes later calls return the same list instead of loading again.
    const Ref<AssetBundle> from = std::exchange(bundle, nullptr);
    if (!from) return assets;
    if (!name)
        assets = from->LoadAllAssets(*type);
    else if (const Ref<Object> asset = from->LoadAsset(*name, *type))
        assets.push_back(asset);
    return assets;
}

void AssetRequest::Describe(TypeBuilder<AssetRequest>& t)
{
    t.Name("Host.AssetRequest").Base<AsyncOperation>();
    t.Property("asset", &AssetRequest::result, nullptr);
    t.Property("allAssets", &AssetRequest::allAssets, nullptr);
}

Held<BundleRequest> AssetBundle::LoadFromFileAsync(std::string_view path)
{
    const Held<BundleRequest> request = Make<BundleRequest>();
    request->Read(path, &ReadLoose, LoosePath(path));
    return request;
}

Held<BundleRequest> AssetBundle::LoadFromFileDZCompressedAsync(std::string_view bundleName)
{
    const Held<BundleRequest> request = Make<BundleRequest>();
    request->Read(bundleName, &ReadPacked, PackedPath(bundleName));
    return request;
}

Held<AssetRequest> AssetBundle::LoadAssetAsync(std::string_view assetName, const Type& type)
{
    const Held<AssetRequest> request = LoadAllAssetsAsync(type);
    // May be set after the request has begun, since allAssets looks at the name only when the
    // result is read.
    request->name = assetName;
    return request;
}

Held<AssetRequest> AssetBundle::LoadAllAssetsAsync(const Type& type)
{
    const Held<AssetRequest> request = Make<AssetRequest>();
    request->bundle = this;
    request->type = &type;
    request->Begin();
    return request;
}

static const Registered<BundleRequest, AssetRequest> registered;

}
