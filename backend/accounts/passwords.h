#pragma once
#include <string>

// Passwords are kept as salted scrypt hashes, never as they were typed.
std::string hashedPassword(const std::string &password);
bool passwordFits(const std::string &password, const std::string &hash);
