#include "platform/http/multipart.h"

#include <QUuid>

static QByteArray quoted(QByteArray text)
{
    return '"' + text.replace('"', "%22").replace('\r', "%0D").replace('\n', "%0A") + '"';
}

MultipartBody multipartBody(const QList<HttpFormPart> &form)
{
    const QByteArray boundary = "tamiro-" + QUuid::createUuid().toByteArray(QUuid::Id128);
    QByteArray content;
    for (const HttpFormPart &part : form) {
        content += "--" + boundary + "\r\nContent-Disposition: form-data; name=" + quoted(part.name);
        if (!part.fileName.isEmpty())
            content += "; filename=" + quoted(part.fileName);
        if (!part.contentType.isEmpty())
            content += "\r\nContent-Type: " + part.contentType;
        content += "\r\n\r\n" + part.content + "\r\n";
    }
    content += "--" + boundary + "--\r\n";
    return {"multipart/form-data; boundary=" + boundary, content};
}
