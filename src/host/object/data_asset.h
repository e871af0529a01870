#pragma once

#include "host/object/object.h"

#include <memory>
#include <span>

namespace host
{

/// An asset that is a plain record of settings, filled from content by its description.
class DataAsset : public Named
{
public:
    static void Describe(TypeBuilder<DataAsset>& t);

protected:
    /// After the fields have been filled; for one made by `New` before its caller can set any.
    virtual void OnEnable() {}
    void OnCreated() override { OnEnable(); }
};

/// Bytes inside a file that stays in memory as long as they are used.
struct Blob {
    std::shared_ptr<const void> file;
    std::string_view bytes;

    std::span<const std::byte> AsBytes() const { return std::as_bytes(std::span(bytes)); }
};

/// An asset whose bulk is a blob: a picture, a mesh, a text. It may leave it unread until somebody asks.
class BlobAsset
{
public:
    virtual ~BlobAsset() = default;
    virtual void SetBlob(Blob blob) = 0;  // before the other fields are filled
};

/// An asset with content beyond its saved members, which a copy takes along.
class CopiedAsset
{
public:
    virtual ~CopiedAsset() = default;
    virtual void CopyContent(const Object& source) = 0;  // of the same class
};

/// A text or any bytes.
class TextAsset : public Named, public BlobAsset, public CopiedAsset
{
public:
    std::string_view bytes() const { return blob.bytes; }
    std::string text() const { return std::string(blob.bytes); }
    void SetBlob(Blob bytes) override { blob = std::move(bytes); }
    void SetText(std::string text);
    void CopyContent(const Object& source) override { blob = static_cast<const TextAsset&>(source).blob; }

    static void Describe(TypeBuilder<TextAsset>& t);

private:
    Blob blob;
};

}
