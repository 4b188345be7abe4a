#pragma once
#include <QString>

// Public websites that the program looks things up on, or leads to.
namespace WebAddresses {
inline const QString searchEngine = QStringLiteral("www.google.com");

// Pictures of Wikimedia Commons: the site, and what serves its files and its thumbnails.
inline const QString commons = QStringLiteral("commons.wikimedia.org");
inline const QString commonsUploads = QStringLiteral("upload.wikimedia.org");
inline const QString commonsThumbnails = QStringLiteral("upload.wikimedia.org");
inline constexpr int commonsThumbnailWidth = 512;
} // namespace WebAddresses
