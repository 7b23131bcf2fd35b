/**
 * The page's local storage holds data of one set of servers. When the page now belongs to another one,
 * that data goes before anything reads it; settings of the user's own stay.
 */

const SERVER_STORAGE_SCOPE_MARKER = 'zelu.server-storage-scope.v1';

const SERVER_BACKED_STORAGE_KEYS = [
  'zelu-query-cache.v1',
  'zelu.chat.main.snapshot.v1',
  'zelu.chat.main.draft.v1',
  'zelu.chat.main.attachments.v1',
  'zelu.chat.drafts.v1',
  'zelu.for-you.greeting.v1',
  'zelu.recap.snapshot.v1',
  'zelu.shell-state.v1',
];

export function applyServerStorageScopeBarrier(storageScopeId: string, storage: Storage = localStorage): void {
  if (!storageScopeId) throw new Error('The page start state names no server storage scope.');
  try {
    if (storage.getItem(SERVER_STORAGE_SCOPE_MARKER) === storageScopeId) return;
    for (const key of SERVER_BACKED_STORAGE_KEYS) storage.removeItem(key);
    storage.setItem(SERVER_STORAGE_SCOPE_MARKER, storageScopeId);
  } catch {
    startOver(storageScopeId, storage);
  }
}

function startOver(storageScopeId: string, storage: Storage): void {
  try {
    storage.clear();
    storage.setItem(SERVER_STORAGE_SCOPE_MARKER, storageScopeId);
  } catch {
    // A storage that can't be written holds nothing of another server either.
  }
}
