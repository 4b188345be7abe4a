#include "app/data/chat/sealed_text.h"

#include "api/json_error.h"

#include <QStringDecoder>

#include <memory>

#include <openssl/evp.h>
#include <openssl/rand.h>

namespace {

// Version, nonce, what was encrypted, tag.
constexpr char version = 1;
constexpr int nonceLength = 12;
constexpr int tagLength = 16;
constexpr int keyLength = 32;

uchar *bytesOf(QByteArray &bytes) { return reinterpret_cast<uchar *>(bytes.data()); }
const uchar *bytesOf(const QByteArray &bytes) { return reinterpret_cast<const uchar *>(bytes.constData()); }

void require(int succeeded)
{
    if (succeeded != 1)
        throw std::runtime_error("encryption is not available");
}

class Cipher
{
public:
    Cipher(const QByteArray &key, const QByteArray &nonce, bool encrypts)
    {
        if (key.size() != keyLength)
            throw std::invalid_argument("the key needs 32 bytes");
        require(EVP_CipherInit_ex(m_context.get(), EVP_aes_256_gcm(), nullptr, bytesOf(key), bytesOf(nonce), encrypts));
    }
    QByteArray pass(const QByteArray &input)
    {
        QByteArray output(input.size(), '\0');
        int length = 0;
        require(EVP_CipherUpdate(m_context.get(), bytesOf(output), &length, bytesOf(input), int(input.size())));
        return output;
    }
    bool isFinished()
    {
        uchar nothing[tagLength];
        int length = 0;
        return EVP_CipherFinal_ex(m_context.get(), nothing, &length) == 1;
    }
    QByteArray tag()
    {
        QByteArray tag(tagLength, '\0');
        require(EVP_CIPHER_CTX_ctrl(m_context.get(), EVP_CTRL_GCM_GET_TAG, tagLength, tag.data()));
        return tag;
    }
    void expect(QByteArray tag)
    {
        require(EVP_CIPHER_CTX_ctrl(m_context.get(), EVP_CTRL_GCM_SET_TAG, tagLength, tag.data()));
    }

private:
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> m_context{EVP_CIPHER_CTX_new(),
                                                                                &EVP_CIPHER_CTX_free};
};

} // namespace

QString sealBytes(const QByteArray &plain, const QByteArray &key)
{
    QByteArray nonce(nonceLength, '\0');
    require(RAND_bytes(bytesOf(nonce), nonceLength));
    Cipher cipher(key, nonce, true);
    const QByteArray encrypted = cipher.pass(plain);
    require(cipher.isFinished());
    return QString::fromLatin1((version + nonce + encrypted + cipher.tag()).toBase64());
}

QString sealText(const QString &text, const QByteArray &key) { return sealBytes(text.toUtf8(), key); }

QByteArray openBytes(const QString &sealed, const QByteArray &key)
{
    const auto decoded = QByteArray::fromBase64Encoding(sealed.toUtf8(), QByteArray::AbortOnBase64DecodingErrors);
    const QByteArray &bytes = *decoded;
    if (!decoded || bytes.size() < 1 + nonceLength + tagLength || bytes.front() != version)
        throw ChatCryptoFormatError();
    Cipher cipher(key, bytes.sliced(1, nonceLength), false);
    const QByteArray plain = cipher.pass(bytes.sliced(1 + nonceLength).chopped(tagLength));
    cipher.expect(bytes.last(tagLength));
    if (!cipher.isFinished())
        throw ChatCryptoAuthError(); // nobody sees `plain`
    return plain;
}

QString openText(const QString &sealed, const QByteArray &key)
{
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = decoder(openBytes(sealed, key));
    if (decoder.hasError())
        throw JsonFormatError("not UTF-8");
    return text;
}
