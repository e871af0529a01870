/*
 * Builds the body of a multipart form in one growing string. Each part opens with the boundary and
 * its headers, and PutInto adds the closing boundary to a copy, so the form can be extended or
 * used again afterwards.
 */
#include "host/net/multipart_form.h"

#include "host/scene/time.h"

namespace host
{

namespace
{

std::string NewBoundary()
{
    char text[40];
    // At most 16 letters, 16 hex digits and the final zero, 33 bytes in all.
    std::snprintf(text, sizeof text, "----FormBoundary%llx", static_cast<unsigned long long>(Clock::Now()));
    return text;
}

/// A quote or a line break would end the name.
std::string Quoted(std::string_view name)
{
    std::string text = "\"";
    for (const char c : name) {
        if (c == '"')
            text += "%22";
        else if (c == '\r')
            text += "%0D";
        else if (c == '\n')
            text += "%0A";
        else
            text += c;
    }
    return text + '"';
}

}

MultipartForm::MultipartForm() : boundary(NewBoundary()) {}

void MultipartForm::Begin(std::string_view name)
{
    // The header line stays open, so that AddFile can append the file name to it. The leading line
    // break belongs to the boundary and not to the content before it.
    body += "\r\n--" + boundary + "\r\nContent-Disposition: form-data; name=" + Quoted(name);
}

void MultipartForm::Add(std::string_view name, std::string_view text)
{
    Begin(name);
    body.append("\r\n\r\n").append(text);
}

void MultipartForm::AddFile(std::string_view name, std::string_view fileName, std::string_view contentType,
                            std::string_view bytes)
{
    Begin(name);
    body += "; filename=" + Quoted(fileName) + "\r\nContent-Type: ";
    body.append(contentType).append("\r\n\r\n").append(bytes);
}

void MultipartForm::PutInto(HttpRequest& request) const
{
    request.method = "POST";
    request.SetHeader("Content-Type", "multipart/form-data; boundary=" + boundary);
    request.body = body + "\r\n--" + boundary + "--\r\n";
}

}
