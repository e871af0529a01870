#include "host/object/data_asset.h"

#include "host/object/describe.h"

namespace host
{

void TextAsset::SetText(std::string text)
{
    const auto kept = std::make_shared<const std::string>(std::move(text));
    blob = {kept, *kept};
}

void DataAsset::Describe(TypeBuilder<DataAsset>& t)
{
    t.Name("Host.DataAsset").Base<Named>();
}

void TextAsset::Describe(TypeBuilder<TextAsset>& t)
{
    t.Name("Host.TextAsset").Base<Named>();
    t.Property("text", &TextAsset::text, nullptr);
    t.Property("bytes", &TextAsset::text, nullptr);
}

static const Registered<DataAsset, TextAsset> registered;

}
