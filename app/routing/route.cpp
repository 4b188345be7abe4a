#include "app/routing/route.h"

#include <QUrl>

std::optional<RouteMatch> matchRoute(const Route &route, const QString &path)
{
    const QStringList pattern = route.path.split(u'/');
    const QStringList segments = path.split(u'/');
    if (pattern.size() != segments.size())
        return {};
    RouteMatch match{path, {}, {}, {}};
    for (int i = 0; i < pattern.size(); ++i) {
        if (pattern[i].startsWith(u':') && !segments[i].isEmpty())
            match.parameters.insert(pattern[i].mid(1), QUrl::fromPercentEncoding(segments[i].toUtf8()));
        else if (pattern[i] != segments[i])
            return {};
    }
    return match;
}

static QString segment(const QString &value) { return QString::fromLatin1(QUrl::toPercentEncoding(value)); }

QString Routes::wordDetail(const QString &wordId) { return QStringLiteral("/words/") + segment(wordId); }
QString Routes::wordbookDetail(const QString &wordbookId) { return QStringLiteral("/wordbooks/") + segment(wordbookId); }
QString Routes::wordbookImport(const QString &sharedWordbookId)
{
    return QStringLiteral("/wordbooks/browse/") + segment(sharedWordbookId);
}
QString Routes::wordbookAddWords(const QString &wordbookId)
{
    return wordbookDetail(wordbookId) + QStringLiteral("/add-words");
}
QString Routes::wordsRandomPracticeFor(const QString &wordbookId)
{
    return QStringLiteral("/words/random-practice?wordbookId=") + segment(wordbookId);
}
QString Routes::quizHistoryDayFor(const QString &date) { return QStringLiteral("/settings/quiz-history/") + segment(date); }
QString Routes::survey(int milestone) { return QStringLiteral("/settings/survey/%1").arg(milestone); }
