#pragma once
#include "app/domain/chat/commons_image_file.h"
#include "platform/http/http_client.h"
#include "platform/state/provider.h"

// Pictures of Wikimedia Commons. A lookup that fails in whatever way, or takes longer than this, gives nothing.
inline constexpr std::chrono::seconds commonsPatience{10};

// Makes a client for each lookup; it knows no cookies and follows no redirects.
using CommonsClientFactory = std::function<std::shared_ptr<HttpClient>()>;
extern const Provider<CommonsClientFactory> commonsImageHttpClientProvider;

// At most three. An unusable query finds nothing, without a request.
Task<std::optional<QList<CommonsImageFile>>>
searchCommonsImageFiles(std::shared_ptr<HttpClient> client, QString query,
                        std::chrono::milliseconds patience = commonsPatience);

struct CommonsThumbnail
{
    Q_GADGET
    Q_PROPERTY(QString attribution MEMBER attribution CONSTANT)
    Q_PROPERTY(QByteArray bytes MEMBER bytes CONSTANT)
    Q_PROPERTY(QUrl page MEMBER page CONSTANT)
public:
    QString attribution; // who made it, and its licence
    QByteArray bytes;
    QUrl page;
};
Task<std::optional<CommonsThumbnail>> loadCommonsThumbnail(std::shared_ptr<HttpClient> client, CommonsImageFile file,
                                                           std::chrono::milliseconds patience = commonsPatience);
