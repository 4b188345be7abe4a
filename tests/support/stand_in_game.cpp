#include "tests/support/stand_in_game.h"

#include "tests/support/x_screen.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QRasterWindow>

namespace {
class GameWindow : public QRasterWindow
{
public:
    GameWindow()
    {
        setTitle(u"Game"_s);
        setGeometry(StandInGame::place);
        startTimer(300);
    }

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_F11)
            setWindowStates(windowStates() ^ Qt::WindowFullScreen);
        else
            goOn();
    }
    void mousePressEvent(QMouseEvent *) override { goOn(); }
    void timerEvent(QTimerEvent *) override
    {
        m_blink = !m_blink;
        update();
    }
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.fillRect(QRect({}, size()), m_shown.picture.pixelColor(0, 0));
        painter.drawImage(0, 0, m_shown.picture);
        if (m_blink)
            painter.fillRect(m_shown.picture.width() + 10, 70, 3, 26, Qt::gray);
    }

private:
    void goOn()
    {
        m_shown = StandInGame::shown(++m_number);
        update();
    }
    int m_number = 0;
    Dialogue m_shown = StandInGame::shown(0);
    bool m_blink = false;
};
} // namespace

StandInGame::StandInGame()
{
    m_process.start(QCoreApplication::applicationFilePath(), {u"--game"_s});
    window();
}

QString StandInGame::window()
{
    return XScreen::run(u"xdotool"_s, {u"search"_s, u"--sync"_s, u"--onlyvisible"_s, u"--name"_s, u"^Game$"_s})
        .trimmed();
}

StandInGame::~StandInGame()
{
    m_process.kill();
    m_process.waitForFinished();
}

bool StandInGame::isAsked(int argc, char **argv) { return argc > 1 && qstrcmp(argv[1], "--game") == 0; }

int StandInGame::play(int argc, char **argv)
{
    const QGuiApplication application(argc, argv);
    GameWindow game;
    game.show();
    return QGuiApplication::exec();
}
