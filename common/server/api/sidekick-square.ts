import { area, args, get, type JsonRecord, nothing, post, request } from '../area.ts';
import type { RequestOptions } from '../http-client.ts';
import { pathSegment } from '../url.ts';

const entryPath = (entryId: string) => `/sidekick-square/${pathSegment(entryId)}`;

/** Routines that users have published, on the API server. */
export class SidekickSquareApi extends area({
  /** Whether it is open to this user. */
  access: get('/sidekick-square/access', nothing),
  top: get('/sidekick-square/top', nothing),
  list: get(
    '/sidekick-square',
    args(1, ({ cursor, limit }: { readonly cursor?: string; readonly limit?: number } = {}) => ({ cursor: cursor || undefined, limit })),
  ),
  mine: get('/sidekick-square/mine', nothing),
  publish: post('/sidekick-square/publish', request()),
  preview: post('/sidekick-square/preview', request()),
}) {
  async detail(entryId: string, options?: RequestOptions): Promise<JsonRecord> {
    return this.http.get(entryPath(entryId), {}, options);
  }

  async install(entryId: string, request: object, options?: RequestOptions): Promise<JsonRecord> {
    return this.http.post(`${entryPath(entryId)}/install`, request, options);
  }

  /** Takes an own entry down. */
  async remove(entryId: string, options?: RequestOptions): Promise<JsonRecord> {
    return this.http.delete(entryPath(entryId), {}, options);
  }
}
