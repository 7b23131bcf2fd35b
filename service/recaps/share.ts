import { randomBytes } from 'node:crypto';
import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND, NOT_IMPLEMENTED } from '../http.ts';
import { integer, optionalText, text } from '../input.ts';
import { migrate, type Store } from '../store.ts';
import type { Recap } from './recaps.ts';

/** Public links to recaps. Whoever has one can read the recap as it is now, until the link expires or the recap is gone. */

const MIGRATIONS = [
  `CREATE TABLE recap_link (
    key TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    recap INTEGER NOT NULL REFERENCES recap ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX recap_link_by_recap ON recap_link (recap)`,
];

const KEY_BYTES = 16;
const VALID_MS = 7 * 24 * 60 * 60 * 1000;

const ShareRequest = v.object({ type: text, chat_id: v.optional(integer), recap_id: optionalText });

/** What a link shows. Its times are in seconds, and meant where the session was. */
export interface SharedRecap extends Pick<Recap, 'title' | 'summary' | 'body' | 'started_at' | 'end_at'> {
  readonly time_zone: string;
}

/** Nothing for a key that never was or isn't valid any more. */
export function sharedRecap(store: Store, key: string, now = Date.now()): SharedRecap | undefined {
  const find = store.prepare<[string, number], SharedRecap>(
    `SELECT title, summary, body, recap.started_at, recap.end_at, time_zone
     FROM recap_link JOIN recap ON recap.key = recap JOIN listening ON listening.id = listening
     WHERE recap_link.key = ? AND expires_at > ? AND status = 'ready'`,
  );
  return find.get(key, now);
}

export function recapSharing({ store, recaps, api }: ServiceContext): void {
  migrate(store, 'recap-links', MIGRATIONS);
  const removeExpired = store.prepare('DELETE FROM recap_link WHERE expires_at <= ?');
  const add = store.prepare('INSERT INTO recap_link (key, account, recap, expires_at) VALUES (?, ?, ?, ?)');

  api
    .on('POST /share/create', ShareRequest, ({ account, body: { type, chat_id: chat = 0, recap_id: id } }) => {
      if (type !== 'listening_recap') throw new ApiFailure(NOT_IMPLEMENTED, 'only recaps can be shared');
      const recap = recaps.find(account, { chat, id });
      if (recap?.status !== 'ready') throw new ApiFailure(NOT_FOUND, 'there is no such recap');
      const key = randomBytes(KEY_BYTES).toString('base64url');
      store.transaction(() => {
        removeExpired.run(Date.now());
        add.run(key, account, recap.key, Date.now() + VALID_MS);
      })();
      return { path: `/s/${key}` };
    })
    .onPrivate('POST /control/expire-links', () => void store.prepare('UPDATE recap_link SET expires_at = 0').run());
}
