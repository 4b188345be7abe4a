#pragma once
#include <QQmlEngine>

// What Tamiro is built with, and under which terms: the texts of assets/licenses, read when somebody asks for them.
class Licenses : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QVariantList components READ components CONSTANT) // of {name, license, file, isOfVoices}
public:
    static QVariantList components();
    Q_INVOKABLE static QString text(const QString &file);
};
