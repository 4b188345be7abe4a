#pragma once
#include <QPointer>
#include <QQuickItem>
#include <QTimer>

#include <chrono>

// Tells who uses a screen reader what has just changed: its message, when there is one and whenever it is another one.
// One that goes and comes back is news again. What is hidden or covered meanwhile waits. What the reader has read by
// itself, because the keyboard came to the item around this one, isn't said twice. Nor is what several windows show at
// once: of all news with the same subject, only the first tells a text.
class News : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString message READ message WRITE setMessage NOTIFY messageChanged)
    Q_PROPERTY(QString subject MEMBER m_subject)
public:
    News();
    ~News() override;

    QString message() const { return m_message; }
    void setMessage(const QString &message);

    QString takeUntold(); // nothing while it has to wait

Q_SIGNALS:
    void messageChanged();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    bool isCovered();
    bool isToldByAnother() const;
    void announce();

    QString m_message;
    QString m_told;
    QString m_subject;
    using Clock = std::chrono::steady_clock;
    Clock::time_point m_since, m_before; // from when on it shows its message, and showed the one before
    QMetaObject::Connection m_keyboard;
};

// Speaks for all of a window's news. Readers break off for each new announcement, and for what gets the keyboard: so it
// waits until a change is complete, and says what it has brought in one go.
class Announcer : public QObject
{
    Q_OBJECT
public:
    static Announcer &of(QQuickWindow &window);
    void consider(News &news);
    QString message() const { return m_message; }

private:
    explicit Announcer(QQuickWindow &window);
    void speak();

    QList<QPointer<News>> m_changed;
    QTimer m_pause;
    QString m_message;
};
