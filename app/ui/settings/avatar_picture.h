#pragma once
#include "platform/state/provider.h"

#include <QRectF>

#include <functional>

// The way from the user's files to the bytes of a square picture. Each step gives nothing when the user changed their
// mind, and fails when it cannot be done.

using AvatarImagePicker = std::function<Task<std::optional<QString>>()>; // the path of a picture
extern const Provider<AvatarImagePicker> avatarImagePickerProvider;

using AvatarCropper = std::function<Task<std::optional<QByteArray>>(QString path)>;
extern const Provider<AvatarCropper> avatarCropperProvider;

// Cuts out a square, as JPEG. `frame` is given in parts of the upright picture's width and height: 0 to 1.
QByteArray squarePicture(const QString &path, const QRectF &frame);
