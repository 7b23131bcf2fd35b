import type { ServiceContext } from '../context.ts';
import { catchUp } from '../store.ts';
import type { SourceName } from './sources.ts';
import { TopicGatherer } from './topic-gatherer.ts';

/** All that was there before there were topics, the oldest first. */
const OLD_SOURCES = `
  SELECT account, 'note' AS kind, CAST(id AS TEXT) AS ref, created_at AS time FROM chat_message WHERE is_note = 1
  UNION ALL SELECT account, 'session', CAST(chat AS TEXT), started_at FROM recap WHERE id = '' AND status <> 'processing'
  UNION ALL SELECT account, 'file', id, created_at FROM resource
  UNION ALL SELECT account, 'task', CAST(id AS TEXT), created_at FROM task
  ORDER BY time`;

/** Keeps the topics in step with all that they are made of: both are in one write. */
export function followSources(context: ServiceContext): void {
  const { store, broker, chats, files, tasks, recaps } = context;
  const gatherer = new TopicGatherer(context);
  const keep = store.prepare('INSERT OR IGNORE INTO memory_asked VALUES (?, ?)');
  const forget = store.prepare('DELETE FROM memory_asked WHERE message = ?');
  chats.messages.writeAlso(({ account }, { id }) => {
    keep.run(id, account);
    gatherer.update({ account, kind: 'note', ref: id });
  });
  chats.messages.noteAlso((account, ref) => {
    if (chats.messages.note(account, ref) === undefined) forget.run(ref);
    gatherer.update({ account, kind: 'note', ref });
  });
  chats.clearAlso(({ account, id }) => gatherer.clearChat(account, id));
  files.writeAlso((account, ref) => gatherer.update({ account, kind: 'file', ref }));
  tasks.writeAlso(({ account, id }) => gatherer.update({ account, kind: 'task', ref: String(id) }));
  tasks.clearAlso(({ account, id }) => gatherer.remove({ account, kind: 'task', ref: String(id) }));
  // Only then all that was said is recognised.
  recaps.writeAlso(({ account, chat, id, status }) => {
    if (id === '' && status !== 'processing') gatherer.update({ account, kind: 'session', ref: String(chat) });
  });
  catchUp(store, 'topics that common words name', () =>
    broker.commit(() => {
      for (const source of store.prepare<[], SourceName>(OLD_SOURCES).all()) gatherer.update(source);
    }),
  );
  catchUp(store, 'topics by the things that they are', () => gatherer.gatherAnew());
}
