#include "app/ui/settings/about_view_models.h"

#include "app/data/local/error_log.h"

#include <QClipboard>
#include <QGuiApplication>

QStringList ErrorLogViewModel::build() { return ref.read(errorLogProvider)->entries(); }

void ErrorLogViewModel::copyAll() const { QGuiApplication::clipboard()->setText(state().join(u'\n')); }

constinit const NotifierProvider<ErrorLogViewModel> errorLogViewModelProvider{Life::Watched};
