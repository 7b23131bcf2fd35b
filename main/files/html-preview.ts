import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import * as v from 'valibot';
import { PREVIEW_HOST } from '../../common/addresses.ts';
import { failure } from '../../common/bridge-result.ts';
import { htmlPreview, htmlPreviewResponseHeaders, MAX_HTML_PREVIEW_BYTES } from '../../common/html-preview.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { answerRequest } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import { readResourceBytes } from './download.ts';

/**
 * Stored HTML files as documents within the pages. A page asks for the address of a file and puts it into a frame. The address is
 * signed, so that a frame can't go on to other files, and is good until Zelu ends.
 */

const RESOURCE_ID_PATTERN = /^[a-z0-9]{10}$/i;
const SIGNATURE_PARAM = 'signature';
const KEY_BYTES = 32;

const PreviewRequest = v.object({ resourceId: v.pipe(v.string(), v.trim(), v.regex(RESOURCE_ID_PATTERN)) });

/** Without a client, the servers were refused when Zelu started. */
export function registerHtmlPreviewProtocol(
  requests: RequestRegistry,
  auth: Pick<AuthManager, 'getAccessToken'>,
  client: Pick<ZeluClient, 'resource'> | undefined,
  desktop: Pick<Desktop, 'servePreviews'>,
): void {
  const key = randomBytes(KEY_BYTES);
  const missing = failure('preview-failed', 'Resource id is missing.');
  answerRequest(requests, 'resource.previewHtml', PreviewRequest, missing, async ({ resourceId }) => {
    if (!client) return failure('not-configured', 'Server is not configured.');
    if (!(await auth.getAccessToken())) return failure('signed-out', 'Sign in to preview this resource.');
    return { ok: true, url: createSignedPreviewUrl(resourceId, key) };
  });
  desktop.servePreviews(async ({ method, url, signal }) => {
    const resourceId = method === 'GET' ? resourceIdFromSignedUrl(url, key) : undefined;
    if (!resourceId || !client || !(await auth.getAccessToken())) return undefined;
    const { data } = await readResourceBytes(client, resourceId, { maxBytes: MAX_HTML_PREVIEW_BYTES, signal });
    return { headers: htmlPreviewResponseHeaders, content: htmlPreview(new TextDecoder().decode(data)) };
  });
}

const signResourceId = (id: string, key: Uint8Array) => createHmac('sha256', key).update(id).digest('base64url');

export const createSignedPreviewUrl = (id: string, key: Uint8Array): string =>
  `http://${PREVIEW_HOST}/${encodeURIComponent(id)}?${SIGNATURE_PARAM}=${signResourceId(id, key)}`;

/** Nothing for an address that wasn't made with this key. */
export function resourceIdFromSignedUrl(address: string, key: Uint8Array): string | undefined {
  if (!URL.canParse(address)) return undefined;
  const { origin, username, password, pathname, searchParams } = new URL(address);
  const id = pathname.slice(1);
  const isPlain = origin === `http://${PREVIEW_HOST}` && !username && !password && searchParams.size === 1;
  if (!isPlain || !RESOURCE_ID_PATTERN.test(id)) return undefined;
  return areEqual(searchParams.get(SIGNATURE_PARAM) ?? '', signResourceId(id, key)) ? id : undefined;
}

function areEqual(given: string, expected: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}
