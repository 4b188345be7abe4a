#include "app/data/chat/only_copies.h"

#include "app/data/chat/ai_chat_sync.h"
#include "app/data/chat/attachment_files.h"
#include "app/data/chat/local_chat_session_store.h"
#include "app/data/chat/prefs_chat_session_store.h"
#include "app/data/local/stores.h"
#include "platform/async/ended.h"
#include "platform/async/time_limit.h"

static constexpr auto patience = std::chrono::seconds(2);

static Task<bool> look(Ref ref)
{
    const auto store = ref.read(localChatSessionStoreProvider);
    const auto preferences = ref.read(preferenceStoreProvider);
    const bool hasEarlier = PrefsChatSessionStore(preferences, std::nullopt).hasStoredSessions() &&
                            !hasImportedLegacy(*preferences, store->owner());
    // No attachment ever leaves this machine for the archive.
    if (hasEarlier || co_await ref.read(chatAttachmentFilesProvider)->hasAny(store->owner()))
        co_return true;
    const auto archive = ref.read(aiBackupRepositoryProvider)->archive();
    if (co_await archive->hasEverything())
        co_return false;
    const auto sync = ref.read(aiChatSyncProvider);
    if (!sync || sync->status().hasFailure())
        co_return true;
    co_await ended(withTimeLimit(sync->finish(), patience));
    co_return !co_await archive->hasEverything();
}

// What cannot be read may be there all the same.
Task<bool> hasOnlyCopies(Ref ref)
{
    const auto found = look(ref);
    co_await ended(found);
    co_return found.failure() || found.result();
}
