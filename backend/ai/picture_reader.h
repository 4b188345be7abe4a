#pragma once
#include <string>

// The Japanese text in a picture, given as Base64, as the development machine's own recognition reads it.
std::string textInPicture(const std::string &picture);
