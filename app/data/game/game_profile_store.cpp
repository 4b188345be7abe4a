#include "app/data/game/game_profile_store.h"

#include "app/data/game/game_profile_files.h"
#include "app/domain/new_id.h"
#include "platform/async/background.h"
#include "platform/async/last_writes.h"

static QList<GameProfileStore *> openStores; // of this program

// Whatever goes wrong has a code that the screens know.
template <typename F>
static auto withCode(F work)
{
    try {
        return work();
    } catch (const GameProfileFailure &) {
        throw;
    } catch (const std::exception &failure) {
        throw GameProfileFailure(u"storageError"_s, failure.what());
    }
}

static auto keptUntilDone(auto write)
{
    endBeforeExit(write);
    return write;
}

template <typename F>
auto GameProfileStore::inTurn(F work) -> Task<std::invoke_result_t<F, GameProfileFiles &>>
{
    const auto turn = co_await m_turns.next();
    co_return co_await inBackground(
        [files = m_files, work = std::move(work)] { return withCode([&] { return work(*files); }); });
}

GameProfileStore::GameProfileStore(const QString &folder, const QString &flavour, const QString &userId)
    : m_files(std::make_shared<GameProfileFiles>(folder, flavour, userId))
{}

GameProfileStore::~GameProfileStore() { openStores.removeAll(this); }

Task<> GameProfileStore::open()
{
    openStores.append(this);
    return inTurn([](GameProfileFiles &files) { files.open(); });
}

Task<> GameProfileStore::close()
{
    return inTurn([](GameProfileFiles &files) { files.close(); });
}

bool GameProfileStore::canWrite() const { return m_files->canWrite(); }

Task<GameProfileStore::Listed> GameProfileStore::profiles()
{
    return inTurn([](GameProfileFiles &files) {
        Listed listed;
        listed.profiles = files.profiles(listed.someAreDamaged);
        return listed;
    });
}

Task<> GameProfileStore::save(CaptureProfile profile)
{
    return keptUntilDone(inTurn([profile](GameProfileFiles &files) { files.save(profile); }));
}

Task<> GameProfileStore::remove(QString profileId)
{
    return keptUntilDone(inTurn([profileId](GameProfileFiles &files) { files.remove(profileId); }));
}

Task<std::shared_ptr<GameProfileHistory>> GameProfileStore::history(QString profileId)
{
    return inTurn([profileId](GameProfileFiles &files) { return files.history(profileId); });
}

Task<> GameProfileStore::clearHistory(QString profileId)
{
    return keptUntilDone(inTurn([profileId](GameProfileFiles &files) { files.clearHistory(profileId); }));
}

Task<> GameProfileStore::append(QString profileId, QString runId, QList<Json> records,
                                std::shared_ptr<GameProfileHistory> history)
{
    return keptUntilDone(appendInTurn(profileId, runId, std::move(records), std::move(history)));
}

Task<> GameProfileStore::appendInTurn(QString profileId, QString runId, QList<Json> records,
                                      std::shared_ptr<GameProfileHistory> history)
{
    const auto turn = co_await m_turns.next();
    withCode([&] { history->check(records); });
    for (Json &record : records)
        writeJson(addMember(record, "eventId"), newId());
    co_await inBackground(
        [files = m_files, profileId, runId, records] { withCode([&] { files->append(profileId, runId, records); }); });
    for (const Json &record : std::as_const(records))
        history->apply(record);
}

Task<QString> GameProfileStore::saveImage(QString profileId, QByteArray picture)
{
    return keptUntilDone(
        inTurn([profileId, picture](GameProfileFiles &files) { return files.saveImage(profileId, picture); }));
}

Task<> GameProfileStore::trimImages(QString profileId)
{
    return inTurn([profileId](GameProfileFiles &files) { files.trimImages(profileId); });
}

// Doesn't wait for a history that is being read.
Task<QString> GameProfileStore::imagePath(QString profileId, QString imageId)
{
    return readInBackground([files = m_files, profileId, imageId] {
        return withCode([&] { return files->imagePath(profileId, imageId); });
    });
}

QString selectedGameProfileKey(const QString &flavour, const QString &userId)
{
    return u"game_ocr_profile_v1:"_s + flavour + QLatin1Char(':') + userId;
}

Task<> deleteGameProfilesOf(QString userId, QString folder, QString flavour)
{
    const auto files = std::make_shared<GameProfileFiles>(folder, flavour, userId);
    QList<Task<>> closing;
    for (GameProfileStore *store : std::as_const(openStores)) {
        if (store->m_files->root() == files->root())
            closing.append(store->close());
    }
    for (const Task<> &closed : std::as_const(closing))
        co_await closed;
    co_await inBackground([files] { withCode([&] { files->removeAll(); }); });
}
