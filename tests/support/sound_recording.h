#pragma once
#include <QProcess>
#include <QTemporaryDir>

// Sound of this test's own, and a recording of all that is heard. To be made before anything sounds, and to outlive it.
class SoundRecording
{
public:
    static void skipWithoutSound(); // at the end of initTestCase()

    SoundRecording();
    ~SoundRecording();

    // Stands in for a voice: a tone that the recording recognizes, of 4000, 5000, 6000, 7000 or 8000 hertz.
    static QByteArray tone(int hertz, int milliseconds);

    // What has been heard, one after the other, as in {"speech", "4000"}. Two at once are one: "4000+speech". What
    // still sounds isn't there yet.
    QStringList heard();

    bool isQuiet();     // all that has been heard is there
    QString sounding(); // what has been heard for the last 120 ms
    int length();       // of all sounds together, in milliseconds

private:
    void listen();

    QTemporaryDir m_folder;
    QProcess m_server;
    QProcess m_recorder;
    QByteArray m_samples; // that make no whole frame yet
    QStringList m_frames; // what sounds in each, 20 ms long
};
