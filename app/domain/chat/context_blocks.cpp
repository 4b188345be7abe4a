#include "app/domain/chat/context_blocks.h"

#include "app/domain/chat/chat_refs.h"
#include "app/domain/chat/prompt_text.h"

namespace {

constexpr int maxListed = 10; // wordbooks, and words of one
constexpr int maxNames = 3;   // of the wordbooks that hold a word
constexpr int maxAnswers = 8;
constexpr int maxSeeds = 2;

const QString onScreenRule =
    u"QUIZ CARD is the card on screen now; earlier turns of this conversation may be about other cards. Changing cards "
    "or topics is normal. Do not apologize for or retract an earlier answer simply because it was about a different "
    "card or topic. Answer the latest question directly. Read 이거, 저거, 이 단어, a question about part of the word "
    "(one "
    "of its kanji, a reading, a radical), and a question with no subject as being about QUIZ CARD, and answer from its "
    "term and reading before any general rule. 비슷하다 and 헷갈린다 without an object mean similar to QUIZ CARD."_s;
const QString comparisonRule =
    u"If the latest question names another word or topic, answer about that word or topic even if it differs from QUIZ "
    "CARD. When the learner asks how another word compares to the card, compare it with QUIZ CARD first. Do not "
    "replace "
    "a requested comparison with an unrelated vocabulary list."_s;

// A word, or a missed card of one: "食べる(たべる) — to eat".
template <typename Word>
QString nameAndMeaning(const Word &word)
{
    return u"%1(%2) — %3"_s.arg(sanitizeForPrompt(word.term, longestName), sanitizeForPrompt(word.reading, longestName),
                                sanitizeForPrompt(word.meaning));
}

QString nameAndSize(const WordbookResponse &wordbook, const QString &form)
{
    return form.arg(sanitizeForPrompt(wordbook.name, longestName), QString::number(wordbook.wordCount));
}

QString ratingLabel(std::optional<int> rating) { return quizRatingLabel(rating.value_or(0)); }

QString resultOf(int rating) { return isCorrectRating(rating) ? u"correct"_s : u"incorrect"_s; }

bool isAnswered(const QuizScope &scope) { return scope.answered || scope.rating || scope.pendingRating; }

QString ratingSuffix(const QuizScope &scope)
{
    const QString pending = ratingLabel(scope.pendingRating);
    if (!pending.isEmpty())
        return u" (self-rating selected \"%1\")"_s.arg(pending);
    const QString rated = ratingLabel(scope.rating);
    return rated.isEmpty() ? QString() : u" (rated \"%1\")"_s.arg(rated);
}

QString learnerAnswer(const QuizScope &scope)
{
    const QString text = sanitizeForPrompt(scope.answer->text);
    if (!text.isEmpty())
        return text;
    const bool isWriting = scope.snapshot && std::holds_alternative<WritingCardSnapshot>(*scope.snapshot);
    return isWriting ? u"no glyphs recognized"_s : u"no choice selected (timeout)"_s;
}

QStringList answerLines(const QuizScope &scope)
{
    if (!isAnswered(scope)) {
        return {
            u"NOT ANSWERED YET: 사용자가 답을 직접 묻기 전에는 ANSWER, QUIZ CARD의 단어와 뜻을 말하지 말 것. 힌트는 "
            "단어를 쓰지 않는 단서로만."_s};
    }
    QStringList lines{
        u"ANSWER ATTEMPTED: The learner has already attempted this card. Explain the word, answer, meaning or "
        u"etymology "
        "now; do not ask them to answer first, even if an earlier assistant reply incorrectly deferred it. Do not "
        "discuss app save, sync or submission state unless asked."_s,
        onScreenRule, comparisonRule};
    if (scope.rating)
        lines << u"QUIZ RESULT: %1 (%2)."_s.arg(resultOf(*scope.rating), ratingLabel(scope.rating));
    else if (scope.pendingRating) {
        lines << u"CURRENT CARD RESULT: %1 (%2)."_s.arg(resultOf(*scope.pendingRating),
                                                        ratingLabel(scope.pendingRating));
    }
    if (scope.answer) {
        lines << u"LEARNER ANSWER: %1 (marked %2 by answer grading)."_s.arg(
            learnerAnswer(scope), scope.answer->correct ? u"correct"_s : u"wrong"_s);
    }
    return lines;
}

QString toneLine(std::optional<int> rating)
{
    static const QStringList tones{u"짧고 단순, 핵심 의미 + 예문 1-2개"_s, u"짧은 설명 + 비슷한 단어 1개 + 예문 2개"_s,
                                   u"표준 설명 + 유의/대조어 + 예문 2-3개"_s,
                                   u"nuance + 비슷한 표현 비교 + 예문 3개"_s};
    return u"Tone: "_s + tones.value(rating.value_or(0) - 1, u"표준 설명"_s);
}

// What the card showed.
struct CardLines
{
    const QuizScope &scope;

    QStringList operator()(const WordCardSnapshot &) const
    {
        QStringList lines{u"TYPE: 단어 카드 (term↔meaning)."_s};
        if (scope.rating || scope.pendingRating) {
            lines << u"WORD SELF-RATING: Use the self-rated difficulty for the quiz result. Do not invent a chosen "
                     "answer."_s;
        }
        lines << (scope.pendingRating ? u"Tone: Explain this word for the selected difficulty."_s
                                      : toneLine(scope.rating));
        return lines;
    }
    QStringList operator()(const ExampleCardSnapshot &card) const
    {
        QStringList lines{u"TYPE: 빈칸 채우기 (3지선다)."_s, u"JA: "_s + sanitizeForPrompt(card.sentence)};
        if (card.reading)
            lines << u"KANA: "_s + sanitizeForPrompt(*card.reading);
        if (card.meaning)
            lines << u"KO: "_s + sanitizeForPrompt(*card.meaning);
        lines << u"ANSWER: %1 (사전형은 QUIZ CARD)."_s.arg(sanitizeForPrompt(card.answer));
        QStringList distractors;
        for (const QuizDistractor &distractor : card.distractors) {
            const QString meaning = sanitizeForPrompt(distractor.meaning);
            distractors << sanitizeForPrompt(distractor.text, longestName) +
                               (meaning.isEmpty() ? QString() : u'(' + meaning + u')');
        }
        if (!distractors.isEmpty())
            lines << u"DISTRACTORS (lookup 호출 금지): "_s + distractors.join(u", "_s);
        return lines << toneLine(scope.rating);
    }
    QStringList operator()(const WritingCardSnapshot &) const
    {
        return {u"TYPE: 한자 쓰기."_s,
                u"Use recorded handwriting/verdict when available. Do not infer the learner's written glyphs from the "
                "rating."_s,
                toneLine(scope.rating)};
    }
    QStringList operator()(const UnrecordedExampleCardSnapshot &) const
    {
        return {u"TYPE: 빈칸 채우기."_s, u"The original question and answer are unavailable."_s};
    }
    QStringList operator()(const UnknownQuizCardSnapshot &) const
    {
        return {u"TYPE: 미기록."_s, u"The original question and answer are unavailable."_s};
    }
};

QString missLine(const QuizMiss &miss)
{
    static const QHash<QString, QString> kinds{
        {u"example"_s, u"빈칸"_s}, {u"writing"_s, u"쓰기"_s}, {u"word"_s, u"단어"_s}};
    QString detail;
    if (miss.answer && !miss.answer->isEmpty())
        detail = u" · 답한 것: "_s + sanitizeForPrompt(*miss.answer, longestName);
    else if (miss.graded)
        detail = miss.cardType == "writing"_L1 ? u" · 인식된 글자 없음"_s : u" · 선택 없음(시간 초과)"_s;
    return u"  [%1] %2 · 판정: 오답 · 평가: %3%4"_s.arg(kinds.value(miss.cardType, u"유형 미기록"_s),
                                                        nameAndMeaning(miss), ratingLabel(miss.rating), detail);
}

QString sessionSummaryBlock(const QuizSessionSummary &summary, bool reportInstructions)
{
    const QString title =
        summary.date ? sanitizeForPrompt(*summary.date, longestName) + u" 퀴즈 이력"_s : u"방금 끝낸 퀴즈"_s;
    QStringList lines{u"QUIZ SESSION (%1): 총 %2문항."_s.arg(title, QString::number(summary.total)),
                      u"평가 기준 판정: 정답(Good/Easy) %1개 · 오답(Again/Hard) %2개."_s.arg(
                          QString::number(summary.correct), QString::number(summary.total - summary.correct))};
    lines << (summary.misses.isEmpty() ? u"오답 없음."_s : u"오답 (%1):"_s.arg(summary.misses.size()));
    for (const QuizMiss &miss : summary.misses)
        lines << missLine(miss);
    if (reportInstructions) {
        lines
            << u"Summarize mistakes using the rating-based quiz result for this session. Explain only answer text the "
               "record actually contains. Dictionary lookup is unnecessary for reporting grades."_s;
    }
    return lines.join(u'\n');
}

QString ratingOrUnknown(int rating)
{
    const QString label = ratingLabel(rating);
    return label.isEmpty() ? u"unknown"_s : label;
}

QString answerLine(const QuizHistoryCardResponse &card)
{
    const QuizReviewOutcome review = quizReviewOutcome(card.cardType, card.snapshot);
    const QString word = u"%1(%2)"_s.arg(sanitizeForPrompt(card.word.term, longestName),
                                         sanitizeForPrompt(card.word.reading, longestName));
    const QString grade = u"result=%1, rating=%2"_s.arg(resultOf(card.quality), ratingOrUnknown(card.quality));
    const QString given = sanitizeForPrompt(review.answer.value_or(QString()));
    const QString unavailable = u"unavailable"_s;
    if (review.kind == "example"_L1) {
        const auto record = card.snapshot ? card.snapshot->example : std::nullopt;
        const QString selected = review.answer ? given : record ? u"no selection (timeout)"_s : unavailable;
        return u"  [fill blank] %1: selected=%2, answer=%3, %4, answerOutcome=%5."_s.arg(
            word, selected, record ? sanitizeForPrompt(record->answer) : unavailable, grade, nameOf(review.outcome));
    }
    if (review.kind == "writing"_L1) {
        const auto record = card.snapshot ? card.snapshot->writing : std::nullopt;
        const QString recognized = !given.isEmpty() ? given : record ? u"no recognition"_s : unavailable;
        return u"  [writing] %1: recognized=%2, answer=%3, %4, answerOutcome=%5."_s.arg(
            word, recognized, record ? sanitizeForPrompt(record->answer) : unavailable, grade, nameOf(review.outcome));
    }
    if (review.outcome == QuizAnswerOutcome::selfRated)
        return u"  [word] %1: %2, self-rated."_s.arg(word, grade);
    return u"  [unknown] %1: %2, answerOutcome=unknown."_s.arg(word, grade);
}

template <typename T>
QList<T> lastOf(const QList<T> &list, qsizetype count)
{
    return list.mid(std::max<qsizetype>(list.size() - count, 0));
}

QString quizSessionDetailBlock(const QuizHistoryDetailResponse &quiz)
{
    const auto cards = lastOf(quiz.cards, maxAnswers);
    QStringList lines{u"RECORDED QUIZ ANSWERS (%1):"_s.arg(isoDate(quiz.studyDate.date()))};
    for (const QuizHistoryCardResponse &card : cards)
        lines << answerLine(card);
    if (cards.size() < quiz.cards.size()) {
        lines << u"%1 earlier card(s) omitted; call get_quiz_session for the full session."_s.arg(quiz.cards.size() -
                                                                                                  cards.size());
    }
    return lines.join(u'\n');
}

QString quizSessionSeedBlock(const QuizHistoryDetailResponse &quiz, const QString &ref)
{
    QStringList cards;
    for (const QuizHistoryCardResponse &card : lastOf(quiz.cards, maxSeeds)) {
        const QuizReviewOutcome review = quizReviewOutcome(card.cardType, card.snapshot);
        const QString answer = sanitizeForPrompt(review.answer.value_or(QString()), longestName);
        cards << u"%1:%2 result=%3 rating=%4%5"_s.arg(review.kind, sanitizeForPrompt(card.word.term, longestName),
                                                      resultOf(card.quality), ratingOrUnknown(card.quality),
                                                      answer.isEmpty() ? QString() : u" response="_s + answer);
    }
    return u"QUIZ %1 id=%2; recent rating-based results: %3."_s.arg(isoDate(quiz.studyDate.date()), ref,
                                                                    cards.join(u"; "_s));
}

} // namespace

QString wordbookListBlock(const QList<WordbookResponse> &owned, const QList<WordbookResponse> &subscribed)
{
    struct Row
    {
        WordbookResponse wordbook;
        QString share;
    };
    QList<Row> rows;
    for (const WordbookResponse &wordbook : owned)
        rows.append({wordbook, u"owned"_s});
    for (const WordbookResponse &wordbook : subscribed)
        rows.append({wordbook, u"shared, read-only"_s});
    if (rows.isEmpty())
        return u"WORDBOOK LIST: none — the user has no wordbooks yet."_s;
    std::ranges::sort(rows,
                      [](const Row &a, const Row &b) { return b.wordbook.updatedAt.isBefore(a.wordbook.updatedAt); });
    rows = rows.mid(0, maxListed);
    QStringList lines{u"WORDBOOK LIST (%1):"_s.arg(rows.size())};
    for (const Row &row : std::as_const(rows)) {
        lines << u"  "_s + shortenId(row.wordbook.id) + u": "_s + nameAndSize(row.wordbook, u"%1 (%2 단어) — "_s) +
                     row.share;
    }
    return lines.join(u'\n');
}

QString wordbookContextBlock(bool owned, const QList<WordResponse> &words, const WordbookResponse &wordbook)
{
    QStringList lines{u"CURRENT WORDBOOK: id="_s + shortenId(wordbook.id) +
                      nameAndSize(wordbook, u", 「%1」 (%2 단어)"_s) + (owned ? u"."_s : u", read-only."_s)};
    const QList<WordResponse> sample = words.mid(0, maxListed);
    lines << (sample.isEmpty() ? u"Sample (0): none."_s : u"Sample (%1):"_s.arg(sample.size()));
    for (const WordResponse &word : sample)
        lines << u"  %1: %2"_s.arg(shortenId(word.id), nameAndMeaning(word));
    return lines.join(u'\n');
}

QString wordContextBlock(bool owned, const QList<WordbookResponse> &wordbooks, const WordResponse &word)
{
    QStringList attributes;
    if (word.jlptLevel)
        attributes << u"JLPT %1"_s.arg(*word.jlptLevel);
    if (!wordbooks.isEmpty()) {
        QStringList names;
        for (const WordbookResponse &wordbook : wordbooks.mid(0, maxNames))
            names << sanitizeForPrompt(wordbook.name, longestName);
        const qsizetype more = wordbooks.size() - names.size();
        attributes << u"in: "_s + names.join(u", "_s) + (more > 0 ? u" +%1"_s.arg(more) : QString());
    }
    if (word.mastered)
        attributes << u"mastered"_s;
    if (!owned)
        attributes << u"read-only"_s;
    return u"CURRENT WORD: id=%1, %2%3\nFocus only on this word."_s.arg(
        shortenId(word.id), nameAndMeaning(word),
        attributes.isEmpty() ? QString() : u" ("_s + attributes.join(u", "_s) + u')');
}

QString quizContextBlock(const QuizScope &scope, const std::optional<WordResponse> &word, bool reportInstructions)
{
    if (!word) {
        return scope.summary ? sessionSummaryBlock(*scope.summary, reportInstructions)
                             : u"QUIZ: no card (session ended)."_s;
    }
    QStringList lines{u"QUIZ CARD: id=%1, %2%3"_s.arg(shortenId(word->id), nameAndMeaning(*word), ratingSuffix(scope))};
    lines << answerLines(scope) << std::visit(CardLines{scope}, scope.snapshot.value_or(WordCardSnapshot()));
    return lines.join(u'\n');
}

QString recordedQuizBlock(const QuizScope &scope, const std::optional<WordResponse> &word,
                          const AiQuizSessionDetail &session)
{
    QStringList blocks;
    if (word)
        blocks << quizContextBlock(scope, word);
    const QuizScope whole{.sessionId = session.id, .summary = quizSessionSummary(session.detail), .date = scope.date};
    blocks << quizSessionSeedBlock(session.detail, shortenId(session.id)) << quizSessionDetailBlock(session.detail)
           << quizContextBlock(whole, {}, !word);
    return blocks.join(u'\n');
}

QString quizWebSearchCardBlock(const QuizScope &scope)
{
    const QString term = sanitizeForPrompt(scope.term.value_or(QString()), longestName);
    if (term.isEmpty() || !isAnswered(scope))
        return {};
    const QString reading = sanitizeForPrompt(scope.reading.value_or(QString()), longestName);
    return QStringList{u"QUIZ CARD: "_s + term + (reading.isEmpty() ? QString() : u" (%1)"_s.arg(reading)),
                       onScreenRule, comparisonRule,
                       u"When searching about QUIZ CARD, use its term and reading as keywords."_s}
        .join(u'\n');
}
