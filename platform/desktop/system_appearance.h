#pragma once
#include <QObject>

// How the user wants every program to look, as the operating system's settings say.
class SystemAppearance : public QObject
{
    Q_OBJECT
public:
    struct Settings
    {
        bool dark = false;
        bool reducedMotion = false;
        qreal textScale = 1;
        bool operator==(const Settings &) const = default;
    };

    static SystemAppearance *create(QObject *parent);
    const Settings &settings() const { return m_settings; }

Q_SIGNALS:
    void changed();

protected:
    using QObject::QObject;
    void set(const Settings &settings);

private:
    Settings m_settings;
};
