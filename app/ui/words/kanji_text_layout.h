#pragma once
#include <QObject>
#include <QPointer>
#include <QQmlEngine>
#include <QQmlParserStatus>
#include <QQuickTextDocument>

// Fills the document of a text item with a Japanese text in which `blankMarker` stands for a gap, and tells where in
// the document its kanji and gaps are. A gap is `blankSpacing` wider than 漢.
class KanjiTextLayout : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QQuickTextDocument *document MEMBER m_document NOTIFY inputChanged)
    Q_PROPERTY(QString text MEMBER m_text NOTIFY inputChanged)
    Q_PROPERTY(QString blankMarker MEMBER m_blankMarker NOTIFY inputChanged)
    Q_PROPERTY(qreal blankSpacing MEMBER m_blankSpacing NOTIFY inputChanged)
    Q_PROPERTY(qreal lineDistance MEMBER m_lineDistance NOTIFY inputChanged) // additional air between two lines
    Q_PROPERTY(QVariantList kanji READ kanji NOTIFY changed)                 // {position, character}
    Q_PROPERTY(QVariantList blanks READ blanks NOTIFY changed)               // positions
public:
    KanjiTextLayout();

    QVariantList kanji() const { return m_kanji; }
    QVariantList blanks() const { return m_blanks; }

    void classBegin() override {}
    void componentComplete() override;

Q_SIGNALS:
    void inputChanged();
    void changed();

private:
    void fill();

    QPointer<QQuickTextDocument> m_document;
    QString m_text;
    QString m_blankMarker;
    qreal m_blankSpacing = 0;
    qreal m_lineDistance = 0;
    QVariantList m_kanji;
    QVariantList m_blanks;
    bool m_complete = false;
};
