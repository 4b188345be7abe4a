#pragma once
#include <QString>

// Public websites that the program looks things up on, or leads to.
namespace WebAddresses {
inline const QString searchEngine = u"www.google.com"_s;

// Pictures of Wikimedia Commons: the site, and what serves its files and its thumbnails.
inline const QString commons = u"commons.wikimedia.org"_s;
inline const QString commonsUploads = u"upload.wikimedia.org"_s;
inline const QString commonsThumbnails = u"upload.wikimedia.org"_s;
inline constexpr int commonsThumbnailWidth = 512;
} // namespace WebAddresses
