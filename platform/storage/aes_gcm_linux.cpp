#include "platform/storage/aes_gcm.h"

#ifdef Q_OS_LINUX
#include "platform/desktop/program_library.h"
#include "platform/storage/openssl/openssl_aes_gcm.h"

static ProgramLibrary openssl() { return ProgramLibrary(programLibraryPath(u"tamiro_openssl"_s)); }

Encrypted encryptAesGcm(const QByteArray &plain, const QByteArray &key, const QByteArray &nonce)
{
    Encrypted encrypted;
    decltype(tamiroEncryptAesGcm) *const encrypt = openssl().function("tamiroEncryptAesGcm");
    encrypt(encrypted, plain, key, nonce);
    return encrypted;
}

std::optional<QByteArray> decryptAesGcm(const Encrypted &encrypted, const QByteArray &key, const QByteArray &nonce)
{
    QByteArray plain;
    decltype(tamiroDecryptAesGcm) *const decrypt = openssl().function("tamiroDecryptAesGcm");
    return decrypt(plain, encrypted, key, nonce) ? std::optional(plain) : std::nullopt;
}
#endif
