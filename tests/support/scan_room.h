#pragma once
#include "app/config/app_version.h"
#include "app/data/auth/auth_controller.h"
#include "app/data/local/stores.h"
#include "app/domain/scan/scan_preview.h"
#include "app/native/ocr_recognizer.h"
#include "app/ui/scan/scan_view_model.h"
#include "platform/async/ended.h"
#include "platform/async/wait_for.h"
#include "tests/support/dev_server.h"

// Scans over the development server's dictionary, for a learner who has no words yet.
class ScanRoom
{
public:
    ScanRoom()
    {
        qputenv("TAMIRO_LOCAL_URL", m_server.url().toUtf8());
        m_server.signUp("reader@example.com", 5);
        waitFor(container.notifier(authControllerProvider).signIn(u"reader@example.com"_s, u"tamiro123"_s));
    }

    // For a picture, the text is what recognition finds in it.
    ScanState scan(const QString &text, ScanSource source = ScanSource::text)
    {
        m_page = text.split(u'\n');
        const auto watching = container.listen(scanViewModelProvider, [](const auto &, const auto &) {});
        ScanViewModel &scan = container.notifier(scanViewModelProvider);
        waitFor(source == ScanSource::picture ? scan.startExtraction(QList<QByteArray>{"picture"})
                                              : ended(scan.startExtractionFromText(text).task()));
        return container.read(scanViewModelProvider);
    }

private:
    DevServer m_server;
    QStringList m_page;

public:
    ProviderContainer container{std::vector{
        overrideWith(appVersionProvider, [](Ref) { return u"1.0.0"_s; }),
        overrideWith(preferenceStoreProvider, [](Ref) { return std::make_shared<PreferenceStore>(); }),
        overrideWith(secureStoreProvider,
                     [](Ref) -> std::shared_ptr<SecureStore> { return std::make_shared<MemorySecureStore>(); }),
        overrideWith(ocrRecognizerProvider, [this](Ref) -> OcrRecognizer {
            return [this](const QByteArray &) { return Task<QStringList>::ready(m_page); };
        })}};
};
