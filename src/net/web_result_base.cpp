/*
 * Empties a delivered result and describes its fields by name, all but taskId.
 */
#include "net/web_result_base.h"

#include "host/object/describe.h"

namespace DraXen::Http
{

void WebResultBase::Clear()
{
    // The json becomes an empty text, not none as in a new object, so has_value() can't tell
    // whether an answer came.
    isSuccess = false;
    json = "";
    result = url = errorMessage = std::nullopt;
}

void WebResultBase::Describe(TypeBuilder<WebResultBase>& t)
{
    t.Name("DraXen.Http.WebResultBase").Base<Shared>();
    t.Constructor<>();
    t.Field("url", &WebResultBase::url);
    t.Field("json", &WebResultBase::json);
    t.Field("result", &WebResultBase::result);
    t.Field("httpStatusCode", &WebResultBase::httpStatusCode);
    t.Field("errorMessage", &WebResultBase::errorMessage);
    t.Field("isSuccess", &WebResultBase::isSuccess);
}

static const Registered<WebResultBase> registered;

}
