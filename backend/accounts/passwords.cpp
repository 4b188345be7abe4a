#include "backend/accounts/passwords.h"

#include <QByteArray>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <stdexcept>

static QByteArray derived(const std::string &password, const QByteArray &salt)
{
    static constexpr uint64_t cost = 1 << 14, blockSize = 8, lanes = 1, memory = 64 << 20;
    QByteArray key(32, '\0');
    if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char *>(salt.data()),
                       size_t(salt.size()), cost, blockSize, lanes, memory,
                       reinterpret_cast<unsigned char *>(key.data()), size_t(key.size())) != 1)
        throw std::runtime_error("cannot hash a password");
    return key;
}

std::string hashedPassword(const std::string &password)
{
    QByteArray salt(16, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char *>(salt.data()), int(salt.size())) != 1)
        throw std::runtime_error("no random bytes");
    return (salt.toHex() + '$' + derived(password, salt).toHex()).toStdString();
}

bool passwordFits(const std::string &password, const std::string &hash)
{
    const QList<QByteArray> parts = QByteArray::fromStdString(hash).split('$');
    if (parts.size() != 2)
        return false;
    const QByteArray wanted = QByteArray::fromHex(parts[1]);
    const QByteArray given = derived(password, QByteArray::fromHex(parts[0]));
    return wanted.size() == given.size() && CRYPTO_memcmp(wanted.data(), given.data(), size_t(given.size())) == 0;
}
