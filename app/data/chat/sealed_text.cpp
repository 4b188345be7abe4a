#include "app/data/chat/sealed_text.h"

#include "api/json_error.h"
#include "platform/storage/aes_gcm.h"

#include <QRandomGenerator>
#include <QStringDecoder>

#include <array>

namespace {

// Version, nonce, what was encrypted, tag.
constexpr char version = 1;
constexpr int nonceLength = 12;
constexpr int tagLength = 16;
constexpr int keyLength = 32;

void checkKey(const QByteArray &key)
{
    if (key.size() != keyLength)
        throw std::invalid_argument("the key needs 32 bytes");
}

} // namespace

QString sealBytes(const QByteArray &plain, const QByteArray &key)
{
    checkKey(key);
    std::array<quint32, nonceLength / 4> random;
    QRandomGenerator::system()->fillRange(random.data(), random.size());
    const QByteArray nonce(reinterpret_cast<const char *>(random.data()), nonceLength);
    const Encrypted encrypted = encryptAesGcm(plain, key, nonce);
    return QString::fromLatin1((version + nonce + encrypted.bytes + encrypted.tag).toBase64());
}

QString sealText(const QString &text, const QByteArray &key) { return sealBytes(text.toUtf8(), key); }

QByteArray openBytes(const QString &sealed, const QByteArray &key)
{
    const auto decoded = QByteArray::fromBase64Encoding(sealed.toUtf8(), QByteArray::AbortOnBase64DecodingErrors);
    const QByteArray &bytes = *decoded;
    if (!decoded || bytes.size() < 1 + nonceLength + tagLength || bytes.front() != version)
        throw ChatCryptoFormatError();
    checkKey(key);
    const auto plain = decryptAesGcm({bytes.sliced(1 + nonceLength).chopped(tagLength), bytes.last(tagLength)}, key,
                                     bytes.sliced(1, nonceLength));
    if (!plain)
        throw ChatCryptoAuthError();
    return *plain;
}

QString openText(const QString &sealed, const QByteArray &key)
{
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = decoder(openBytes(sealed, key));
    if (decoder.hasError())
        throw JsonFormatError("not UTF-8");
    return text;
}
