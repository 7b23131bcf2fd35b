import { randomBytes } from 'node:crypto';
import type { AddressInfo } from 'node:net';
import { PRODUCT_WEB_HOST } from '../../common/addresses.ts';
import { ShareError } from '../../common/services/core.ts';
import { buildShareUrl, type ShareRequest } from '../../common/share-links.ts';
import type { ServiceFrame } from '../frame.ts';
import type { Store } from '../store.ts';

/** Public links. Whoever has one sees what it names as it is now, until the link expires or the thing is gone. */

/** A table "…_link" holds the links to each kind of thing, which its column of that name refers to. */
type Kind = 'recap' | 'resource' | 'routine_copy' | 'insight';

export interface ShareLink {
  readonly key: string;
  readonly path: string;
  readonly expiresAt: number;
}

const KEY_BYTES = 16;
const VALID_MS = 7 * 24 * 60 * 60 * 1000;

export function addShareLink(store: Store, kind: Kind, account: number, thing: number | string, now = Date.now()): ShareLink {
  const key = randomBytes(KEY_BYTES).toString('base64url');
  const expiresAt = now + VALID_MS;
  store.transaction(() => {
    store.prepare(`DELETE FROM ${kind}_link WHERE expires_at <= ?`).run(now);
    store.prepare(`INSERT INTO ${kind}_link (key, account, ${kind}, expires_at) VALUES (?, ?, ?, ?)`).run(key, account, thing, expiresAt);
  })();
  return { key, path: `/s/${key}`, expiresAt };
}

/** For a link that is given away once more. */
export const renewShareLink = (store: Store, kind: Kind, key: string): void =>
  void store.prepare(`UPDATE ${kind}_link SET expires_at = ? WHERE key = ?`).run(Date.now() + VALID_MS, key);

/** The whole address of the page that a link opens. */
export function shareUrl({ api }: Pick<ServiceFrame, 'api'>, type: ShareRequest['type'], key: string): string {
  const { port } = api.http.address() as AddressInfo;
  return buildShareUrl(key, type, `http://${PRODUCT_WEB_HOST}:${port}/`);
}

/** What native clients are told: the whole address, or why there is none. */
export function nativeShare(frame: Pick<ServiceFrame, 'api'>, type: ShareRequest['type'], link: ShareLink | undefined, refusal: string) {
  if (!link) return { error: ShareError.SHARE_ERROR_REJECTED, errorMessage: refusal };
  return {
    shareUrl: shareUrl(frame, type, link.key),
    sharePath: link.path,
    shareToken: link.key,
    expiresAt: new Date(link.expiresAt).toISOString(),
    error: ShareError.SHARE_ERROR_OK,
  };
}
