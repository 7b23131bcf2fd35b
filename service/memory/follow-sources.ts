import type { ServiceContext } from '../context.ts';
import { catchUp } from '../store.ts';
import type { SourceName } from './sources.ts';

type Stores = Pick<ServiceContext, 'store' | 'broker' | 'chats' | 'files' | 'tasks' | 'recaps' | 'topics'>;

/** All that was there before there were topics, the oldest first. */
const OLD_SOURCES = `
  SELECT account, 'note' AS kind, CAST(id AS TEXT) AS ref, created_at AS time FROM chat_message WHERE is_note = 1
  UNION ALL SELECT account, 'session', CAST(chat AS TEXT), started_at FROM recap WHERE id = '' AND status <> 'processing'
  UNION ALL SELECT account, 'file', id, created_at FROM resource
  UNION ALL SELECT account, 'task', CAST(id AS TEXT), created_at FROM task
  ORDER BY time`;

/** Keeps the topics in step with all that they are made of: both are in one write. */
export function followSources({ store, broker, chats, files, tasks, recaps, topics }: Stores): void {
  chats.messages.noteAlso((account, ref) => topics.update({ account, kind: 'note', ref }));
  chats.clearAlso(({ account, id }) => topics.clearChat(account, id));
  files.writeAlso((account, ref) => topics.update({ account, kind: 'file', ref }));
  tasks.writeAlso(({ account, id }) => topics.update({ account, kind: 'task', ref: String(id) }));
  tasks.clearAlso(({ account, id }) => topics.remove({ account, kind: 'task', ref: String(id) }));
  // Only then all that was said is recognised.
  recaps.writeAlso(({ account, chat, id, status }) => {
    if (id === '' && status !== 'processing') topics.update({ account, kind: 'session', ref: String(chat) });
  });
  catchUp(store, 'topics of old sources', () =>
    broker.commit(() => {
      for (const source of store.prepare<[], SourceName>(OLD_SOURCES).all()) topics.update(source);
    }),
  );
}
