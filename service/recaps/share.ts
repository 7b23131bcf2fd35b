import { randomBytes } from 'node:crypto';
import type { AddressInfo } from 'node:net';
import * as v from 'valibot';
import { PRODUCT_WEB_HOST } from '../../common/addresses.ts';
import type { Implementation } from '../../common/service-host.ts';
import { ShareError } from '../../common/services/core.ts';
import { CreateListeningRecapShareResponse, type Recap as RecapService } from '../../common/services/recap.ts';
import { buildShareUrl } from '../../common/share-links.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND, NOT_IMPLEMENTED } from '../http.ts';
import { integer, optionalText, text } from '../input.ts';
import type { Session } from '../listening/sessions.ts';
import { migrate } from '../store.ts';
import type { Recap, RecapName } from './recaps.ts';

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
const MISSING = 'there is no such recap';

const ShareRequest = v.object({ type: text, chat_id: v.optional(integer), recap_id: optionalText });

/** What a link shows. Its times are in seconds, and meant where the session was. */
export interface SharedRecap
  extends Pick<Recap, 'id' | 'title' | 'summary' | 'body' | 'started_at' | 'end_at'>,
    Pick<Session, 'stored_ms' | 'time_zone'> {}

/** Nothing for a key that never was or isn't valid any more. */
export function sharedRecap(
  { store, listenings }: Pick<ServiceContext, 'store' | 'listenings'>,
  key: string,
  now = Date.now(),
): SharedRecap | undefined {
  const find = store.prepare<[string, number], Omit<Recap, 'chapters' | 'next_steps'>>(
    `SELECT recap.* FROM recap_link JOIN recap ON recap.key = recap WHERE recap_link.key = ? AND expires_at > ? AND status = 'ready'`,
  );
  const recap = find.get(key, now);
  if (!recap) return undefined;
  const { stored_ms = 0, time_zone = '' } = listenings.find(recap.account, { listeningId: recap.listening }) ?? {};
  return { ...recap, stored_ms, time_zone };
}

/** Makes a new link, or nothing where the recap can't be read. */
function addLink({ store, recaps }: Pick<ServiceContext, 'store' | 'recaps'>, account: number, name: RecapName, now = Date.now()) {
  const recap = recaps.find(account, name);
  if (recap?.status !== 'ready') return undefined;
  const link = { key: randomBytes(KEY_BYTES).toString('base64url'), expiresAt: now + VALID_MS };
  store.transaction(() => {
    store.prepare('DELETE FROM recap_link WHERE expires_at <= ?').run(now);
    const add = store.prepare('INSERT INTO recap_link (key, account, recap, expires_at) VALUES (?, ?, ?, ?)');
    add.run(link.key, account, recap.key, link.expiresAt);
  })();
  return { ...link, path: `/s/${link.key}` };
}

/** The same for native clients, which get the whole address. */
export const nativeSharing = (context: ServiceContext): Pick<Implementation<typeof RecapService, Caller>, 'createListeningRecapShare'> => ({
  createListeningRecapShare({ chatId, recapId }, { accessToken }) {
    const link = addLink(context, context.accountOf(accessToken), { chat: chatId, id: recapId });
    if (!link) return CreateListeningRecapShareResponse.create({ error: ShareError.SHARE_ERROR_REJECTED, errorMessage: MISSING });
    const { port } = context.api.http.address() as AddressInfo;
    return CreateListeningRecapShareResponse.create({
      shareUrl: buildShareUrl(link.path, 'listening_recap', `http://${PRODUCT_WEB_HOST}:${port}/`),
      sharePath: link.path,
      shareToken: link.key,
      expiresAt: new Date(link.expiresAt).toISOString(),
      error: ShareError.SHARE_ERROR_OK,
    });
  },
});

export function recapSharing(context: ServiceContext): void {
  const { store, api } = context;
  migrate(store, 'recap-links', MIGRATIONS);
  api
    .on('POST /share/create', ShareRequest, ({ account, body: { type, chat_id: chat = 0, recap_id: id } }) => {
      if (type !== 'listening_recap') throw new ApiFailure(NOT_IMPLEMENTED, 'only recaps can be shared');
      const link = addLink(context, account, { chat, id });
      if (!link) throw new ApiFailure(NOT_FOUND, MISSING);
      return { path: link.path };
    })
    .onPrivate('POST /control/expire-links', () => void store.prepare('UPDATE recap_link SET expires_at = 0').run());
}
