#pragma once
#include "app/ui/scan/scan_state.h"

#include <QColor>
#include <QPointer>
#include <QQmlParserStatus>
#include <QQuickTextDocument>

// Fills the document of a text item with the lines of a scan, each a paragraph, and colours what became words.
class SourceTextLayout : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QQuickTextDocument *document MEMBER m_document NOTIFY inputChanged)
    Q_PROPERTY(ScanState scan MEMBER m_scan NOTIFY inputChanged)
    Q_PROPERTY(QColor ink MEMBER m_ink NOTIFY inputChanged)
public:
    SourceTextLayout();
    void classBegin() override {}
    void componentComplete() override;

Q_SIGNALS:
    void inputChanged();

private:
    void fill();

    QPointer<QQuickTextDocument> m_document;
    ScanState m_scan;
    QColor m_ink;
    bool m_complete = false;
};
