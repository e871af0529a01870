/*
 * Ties the fields of the updater's configuration records to the names under which they are read.
 * ParseRecord reads a file's JSON into such a described type through JsonFields. Each string is a
 * key of the file format, so changing one cuts its field off from files that use the present
 * spelling.
 */
#include "update/config/config_records.h"

#include "host/object/describe.h"

namespace Draxen::Update
{

// A field added to the struct must be listed here too, or it keeps its default whatever the file
// says.
void UpdaterConfig::Describe(TypeBuilder<UpdaterConfig>& t)
{
    t.Name("Draxen.Update.UpdaterConfig");
    t.Saved("enableUpdater", &UpdaterConfig::enableUpdater);
    t.Saved("useWebRequest", &UpdaterConfig::useWebRequest);
    t.Saved("patchListUrl", &UpdaterConfig::patchListUrl);
    t.Saved("pkgDownloadURL", &UpdaterConfig::pkgDownloadURL);
    t.Saved("patchURL", &UpdaterConfig::patchURL);
    t.Saved("dzURL", &UpdaterConfig::dzURL);
    t.Saved("serverListURL", &UpdaterConfig::serverListURL);
    t.Saved("updateConfigFileName", &UpdaterConfig::updateConfigFileName);
    t.Saved("enableFastPlay", &UpdaterConfig::enableFastPlay);
    t.Saved("enableActivationTip", &UpdaterConfig::enableActivationTip);
    // The default 0 keeps the tip off even when enableActivationTip is true, as
    // IsEnableActivationTip wants a time above 0.
    t.Saved("activationEndTime", &UpdaterConfig::activationEndTime);
    // Kept as text: GetZentroLowSpeed passes it on if it parses as a 32-bit integer and otherwise
    // uses the default.
    t.Saved("zentroSpeed", &UpdaterConfig::zentroSpeed);
    // Zero counts as a chosen size for this and the next field.
    t.Saved("smallPatchSize", &UpdaterConfig::smallPatchSize);
    t.Saved("smallPatchCarrierSize", &UpdaterConfig::smallPatchCarrierSize);
    t.Saved("disableMergeMode", &UpdaterConfig::disableMergeMode);
    t.Saved("webRequesMergeMode", &UpdaterConfig::webRequesMergeMode);
    t.Saved("webRequestMergeLimit", &UpdaterConfig::webRequestMergeLimit);
    // On by default, like enableWinUpdateAppInstanceCheck and enableSoftReboot, so a file must say
    // false to turn it off.
    t.Saved("enableResPreDownload", &UpdaterConfig::enableResPreDownload);
    t.Saved("showAnnouncePatchSize", &UpdaterConfig::showAnnouncePatchSize);
    t.Saved("enableWinUpdateAppInstanceCheck", &UpdaterConfig::enableWinUpdateAppInstanceCheck);
    t.Saved("disableFastHubsdkLogin", &UpdaterConfig::disableFastHubsdkLogin);
    t.Saved("fastHubsdkLoginChannel", &UpdaterConfig::fastHubsdkLoginChannel);
    t.Saved("disableAccountQuery", &UpdaterConfig::disableAccountQuery);
    t.Saved("disableUpdateMutex", &UpdaterConfig::disableUpdateMutex);
    t.Saved("combineUpateConfirm", &UpdaterConfig::combineUpateConfirm);
    t.Saved("disableCustomManifest", &UpdaterConfig::disableCustomManifest);
    // Setting this can't undo a write-back that is already on in the process, because
    // InitDzPatchWriteBack keeps an earlier yes.
    t.Saved("disableDzPatchWriteBack", &UpdaterConfig::disableDzPatchWriteBack);
    t.Saved("enableSoftReboot", &UpdaterConfig::enableSoftReboot);
    // The default is a float widened to double, about 0.200000003, so it doesn't compare equal to
    // 0.2.
    t.Saved("forceLoadTimeout", &UpdaterConfig::forceLoadTimeout);
    t.Saved("forceLoadCheckCount", &UpdaterConfig::forceLoadCheckCount);
    t.Saved("disableZentroBackgroundDownload", &UpdaterConfig::disableZentroBackgroundDownload);
    t.Saved("disablePatchResIndexV3", &UpdaterConfig::disablePatchResIndexV3);
    t.Saved("disableDataPatchFilter", &UpdaterConfig::disableDataPatchFilter);
    t.Saved("sqliteOpenMode", &UpdaterConfig::sqliteOpenMode);
    t.Saved("enableLoadingWarmup", &UpdaterConfig::enableLoadingWarmup);
    t.Saved("fullDataValidRatio", &UpdaterConfig::fullDataValidRatio);
    t.Saved("disableClothSettingOverride", &UpdaterConfig::disableClothSettingOverride);
    // A set of bits rather than a switch; the default 0 selects no platform.
    t.Saved("disableShaderBatchSetup", &UpdaterConfig::disableShaderBatchSetup);
}

void PackageDownloadUrlItem::Describe(TypeBuilder<PackageDownloadUrlItem>& t)
{
    t.Name("Draxen.Update.PackageDownloadUrlItem");
    t.Saved("platform", &PackageDownloadUrlItem::platform);
    t.Saved("channel", &PackageDownloadUrlItem::channel);
    t.Saved("url", &PackageDownloadUrlItem::url);
    t.Saved("shopUrl", &PackageDownloadUrlItem::shopUrl);
    t.Saved("size", &PackageDownloadUrlItem::size);
    t.Saved("md5", &PackageDownloadUrlItem::md5);
}

void PackageDownloadUrlModel::Describe(TypeBuilder<PackageDownloadUrlModel>& t)
{
    t.Name("Draxen.Update.PackageDownloadUrlModel");
    // The elements are records themselves, so PackageDownloadUrlItem needs its own description for
    // the list to be read.
    t.Saved("items", &PackageDownloadUrlModel::items);
}

static const Registered<UpdaterConfig, PackageDownloadUrlItem, PackageDownloadUrlModel> registered;

}
