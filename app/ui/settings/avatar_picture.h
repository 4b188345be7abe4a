#pragma once
#include "platform/state/provider.h"

#include <QImage>
#include <QRectF>

#include <functional>

// Has the user choose the best part of a picture; it gives nothing when they changed their mind, and fails when it
// cannot be done.
using AvatarCropper = std::function<Task<std::optional<QByteArray>>(QString path)>;
extern const Provider<AvatarCropper> avatarCropperProvider;

// Cuts out a square, as JPEG. `frame` is given in parts of the picture's width and height: 0 to 1.
QByteArray squarePicture(const QImage &picture, const QRectF &frame);
