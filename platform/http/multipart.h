#pragma once
#include "platform/http/http_client.h"

struct MultipartBody
{
    QByteArray contentType;
    QByteArray content;
};
MultipartBody multipartBody(const QList<HttpFormPart> &form);
