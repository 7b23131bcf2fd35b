/** Public links to what a user has made: the request for one, and the address of the page that shows it. */

export type ShareRequest =
  | { readonly type: 'resource'; readonly resource_id: string }
  /** Not public: it shows the file once, to the browser of the user who asks. */
  | { readonly type: 'resource_view'; readonly resource_id: string }
  | { readonly type: 'insight'; readonly insight_id: string }
  /** Without `recap_id` it is the recap of the whole session. */
  | { readonly type: 'listening_recap'; readonly chat_id: number; readonly recap_id?: string }
  /** The copy of a routine that was prepared for others. */
  | { readonly type: 'routine'; readonly snapshot_id: string };

/** Tells the web site what a key opens. Links that are out in the world hold these letters. */
export const SHARE_TYPE_CODE: Readonly<Record<ShareRequest['type'], string>> = {
  resource: 'r',
  resource_view: 'v',
  insight: 'i',
  listening_recap: 'l',
  routine: 's',
};

/** `sharePath` is what the server answers. It ends in the key. */
export function buildShareUrl(sharePath: string, type: ShareRequest['type'], webBaseUrl: string): string {
  const url = new URL('m/share', webBaseUrl);
  const key = sharePath.split('/').findLast(Boolean) ?? '';
  url.search = new URLSearchParams({ k: key, t: SHARE_TYPE_CODE[type] }).toString();
  return url.href;
}
