#include "platform/storage/openssl/openssl_aes_gcm.h"

#include <memory>
#include <stdexcept>

#include <openssl/evp.h>

namespace {

constexpr int tagLength = 16;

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

void tamiroEncryptAesGcm(Encrypted &encrypted, const QByteArray &plain, const QByteArray &key, const QByteArray &nonce)
{
    Cipher cipher(key, nonce, true);
    encrypted.bytes = cipher.pass(plain);
    require(cipher.isFinished());
    encrypted.tag = cipher.tag();
}

bool tamiroDecryptAesGcm(QByteArray &plain, const Encrypted &encrypted, const QByteArray &key, const QByteArray &nonce)
{
    Cipher cipher(key, nonce, false);
    plain = cipher.pass(encrypted.bytes);
    cipher.expect(encrypted.tag);
    return cipher.isFinished();
}
