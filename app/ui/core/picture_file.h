#pragma once
#include "platform/state/provider.h"

// Lets the user choose a picture from their files, in a dialog with this title. It gives its path, or nothing when they
// changed their mind.
using PictureFilePicker = std::function<Task<std::optional<QString>>(QString title)>;
extern const Provider<PictureFilePicker> pictureFilePickerProvider;
