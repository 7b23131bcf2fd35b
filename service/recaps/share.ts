/*
 * Makes links to finished recaps and finds the recap behind a link's key. A request goes from
 * nativeSharing, which turns the access token into an account, through shareRecap to addShareLink.
 * Reading starts from the key alone, without an account, in sharedRecap. nativeSharing has to run
 * first, because it creates the table that links are looked up in.
 */
import type { Implementation } from '../../common/service-host.ts';
import { CreateListeningRecapShareResponse, type Recap as RecapService } from '../../common/services/recap.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import type { Session } from '../listening/sessions.ts';
import { addShareLink, nativeShare, type ShareLink } from '../sharing/links.ts';
import { migrate } from '../store.ts';
import type { Recap, RecapName } from './recaps.ts';

/** Public links to recaps. */

const MIGRATIONS = [
  `CREATE TABLE recap_link (
    key TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    recap INTEGER NOT NULL REFERENCES recap ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX recap_link_by_recap ON recap_link (recap)`,
];

export const NO_RECAP = 'there is no such recap';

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
  // The bare "recap" is the link's column, which holds the key of the recap's row. expires_at is
  // compared in milliseconds, though a recap's own times are in seconds, and a link that expires
  // exactly now shows nothing. As the status is checked on reading too, a recap that stops being
  // ready disappears even while its link lasts.
  const find = store.prepare<[string, number], Omit<Recap, 'chapters' | 'next_steps'>>(
    `SELECT recap.* FROM recap_link JOIN recap ON recap.key = recap WHERE recap_link.key = ? AND expires_at > ? AND status = 'ready'`,
  );
  const recap = find.get(key, now);
  if (!recap) return undefined;
  // The reader has no account, so the session is looked up under the recap's own. Where it isn't
  // found, the defaults keep the recap readable.
  const { stored_ms = 0, time_zone = '' } = listenings.find(recap.account, { listeningId: recap.listening }) ?? {};
  return { ...recap, stored_ms, time_zone };
}

/** Makes a new link, or nothing where the recap can't be read. */
export function shareRecap(
  { store, recaps }: Pick<ServiceContext, 'store' | 'recaps'>,
  account: number,
  name: RecapName,
): ShareLink | undefined {
  const recap = recaps.find(account, name);
  // The link keeps the key of the row, not the id from the name. A recap that is missing and one
  // that isn't ready both give undefined, so callers can't tell them apart.
  return recap?.status === 'ready' ? addShareLink(store, 'recap', account, recap.key) : undefined;
}

export function nativeSharing(context: ServiceContext): Pick<Implementation<typeof RecapService, Caller>, 'createListeningRecapShare'> {
  migrate(context.store, 'recap-links', MIGRATIONS);
  return {
    createListeningRecapShare({ chatId, recapId }, { accessToken }) {
      // The account comes from the token and never from the request, so naming somebody else's
      // chat finds no recap.
      const link = shareRecap(context, context.accountOf(accessToken), { chat: chatId, id: recapId });
      return CreateListeningRecapShareResponse.create(nativeShare(context, 'listening_recap', link, NO_RECAP));
    },
  };
}
