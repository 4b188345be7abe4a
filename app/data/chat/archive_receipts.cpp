#include "app/data/chat/archive_receipts.h"

#include "platform/async/ended.h"
#include "platform/storage/preference_store.h"

SeenReceipt SeenReceipt::fromJson(const Json &json)
{
    SeenReceipt receipt;
    JsonReader reader(json, "SeenReceipt");
    reader.required("generation", receipt.generation);
    reader.required("revision", receipt.revision);
    reader.required("digest", receipt.digest);
    return receipt;
}

void SeenReceipt::writeTo(Json &json) const
{
    JsonWriter writer(json);
    writer.add("generation", generation);
    writer.add("revision", revision);
    writer.add("digest", digest);
}

PendingReceipt PendingReceipt::fromJson(const Json &json)
{
    PendingReceipt receipt;
    JsonReader reader(json, "PendingReceipt");
    reader.required("id", receipt.id);
    reader.required("generation", receipt.generation);
    reader.required("digest", receipt.digest);
    reader.optional("expected", receipt.expected);
    return receipt;
}

void PendingReceipt::writeTo(Json &json) const
{
    JsonWriter writer(json);
    writer.add("id", id);
    writer.add("generation", generation);
    writer.add("digest", digest);
    writer.add("expected", expected);
}

DeletionReceipt DeletionReceipt::fromJson(const Json &json)
{
    DeletionReceipt receipt;
    JsonReader reader(json, "DeletionReceipt");
    reader.required("id", receipt.id);
    reader.required("generation", receipt.generation);
    reader.required("revision", receipt.revision);
    return receipt;
}

void DeletionReceipt::writeTo(Json &json) const
{
    JsonWriter writer(json);
    writer.add("id", id);
    writer.add("generation", generation);
    writer.add("revision", revision);
}

static Task<> saved(Task<> written)
{
    co_await ended(written);
    if (written.failure())
        throw std::runtime_error("Could not save archive transfer receipt");
}

ArchiveReceipts::ArchiveReceipts(std::shared_ptr<PreferenceStore> store, const QString &userId)
    : m_store(std::move(store)), m_prefix(u"ai_archive_transport_v2:%1:"_s.arg(userId))
{}

QString ArchiveReceipts::keyOf(const char *kind, const QString &about) const
{
    const QByteArray name = about.toUtf8().toBase64(QByteArray::Base64UrlEncoding);
    return m_prefix + QLatin1String(kind) + u':' + QLatin1String(name);
}

std::optional<QByteArray> ArchiveReceipts::textAt(const QString &key) const
{
    const auto text = m_store->read<QString>(key);
    return text ? std::optional(text->toUtf8()) : std::nullopt;
}

Task<> ArchiveReceipts::write(const QString &key, const QByteArray &text) const
{
    return saved(m_store->write(key, QString::fromUtf8(text)));
}

Task<> ArchiveReceipts::remove(const QStringList &keys) const { return m_store->removeAll(keys); }

Task<> ArchiveReceipts::forgetAll() const
{
    QStringList keys = m_store->keys();
    keys.removeIf([this](const QString &key) { return !key.startsWith(m_prefix); });
    return remove(keys);
}
