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
 * Stored HTML files and PDFs as documents within the pages. A page asks for the address of a file and puts it into a frame.
 * The address is signed, so that a frame can't go on to other files, and is good until Zelu ends.
 */

const RESOURCE_ID_PATTERN = /^[a-z0-9]{10}$/i;
const SIGNATURE_PARAM = 'signature';
const KEY_BYTES = 32;

const resourceId = v.pipe(v.string(), v.trim(), v.regex(RESOURCE_ID_PATTERN));
const PreviewRequest = v.object({ resourceId });
const PdfRequest = v.object({ resourceId, name: v.string() });

const PDF_PATH = /^pdf\/(?<id>[^/]+)\/[^/]*$/;
/** Whatever the file holds, it is no page. */
const PDF_HEADERS = {
  // The page that draws it has no origin.
  'Access-Control-Allow-Origin': 'null',
  'Cache-Control': 'no-store',
  'Content-Type': 'application/pdf',
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
} as const;

/** Without a client, the servers were refused when Zelu started. */
export function registerHtmlPreviewProtocol(
  requests: RequestRegistry,
  auth: Pick<AuthManager, 'getAccessToken'>,
  client: Pick<ZeluClient, 'resource'> | undefined,
  desktop: Pick<Desktop, 'servePreviews'>,
): void {
  const key = randomBytes(KEY_BYTES);
  const missing = failure('preview-failed', 'Resource id is missing.');
  const answerUrl = async (path: string) => {
    if (!client) return failure('not-configured', 'Server is not configured.');
    if (!(await auth.getAccessToken())) return failure('signed-out', 'Sign in to preview this resource.');
    return { ok: true, url: signedUrl(path, key) } as const;
  };
  answerRequest(requests, 'resource.previewHtml', PreviewRequest, missing, ({ resourceId }) => answerUrl(resourceId));
  answerRequest(requests, 'resource.previewPdf', PdfRequest, missing, ({ resourceId, name }) =>
    answerUrl(`pdf/${resourceId}/${encodeURIComponent(name)}`),
  );
  desktop.servePreviews(async ({ method, url, signal }) => {
    if (method !== 'GET' || !client || !(await auth.getAccessToken())) return undefined;
    const pdf = PDF_PATH.exec(signedPath(url, key) ?? '')?.groups?.id;
    if (pdf) return { headers: PDF_HEADERS, content: (await readResourceBytes(client, pdf, { signal })).data };
    const resourceId = resourceIdFromSignedUrl(url, key);
    if (!resourceId) return undefined;
    const { data } = await readResourceBytes(client, resourceId, { maxBytes: MAX_HTML_PREVIEW_BYTES, signal });
    return { headers: htmlPreviewResponseHeaders, content: htmlPreview(new TextDecoder().decode(data)) };
  });
}

const sign = (path: string, key: Uint8Array) => createHmac('sha256', key).update(path).digest('base64url');

const signedUrl = (path: string, key: Uint8Array) => `http://${PREVIEW_HOST}/${path}?${SIGNATURE_PARAM}=${sign(path, key)}`;

export const createSignedPreviewUrl = (id: string, key: Uint8Array): string => signedUrl(encodeURIComponent(id), key);

/** Nothing for an address that wasn't made with this key. */
function signedPath(address: string, key: Uint8Array): string | undefined {
  if (!URL.canParse(address)) return undefined;
  const { origin, username, password, pathname, searchParams } = new URL(address);
  const path = pathname.slice(1);
  const isPlain = origin === `http://${PREVIEW_HOST}` && !username && !password && searchParams.size === 1;
  return isPlain && areEqual(searchParams.get(SIGNATURE_PARAM) ?? '', sign(path, key)) ? path : undefined;
}

export function resourceIdFromSignedUrl(address: string, key: Uint8Array): string | undefined {
  const path = signedPath(address, key);
  return path !== undefined && RESOURCE_ID_PATTERN.test(path) ? path : undefined;
}

function areEqual(given: string, expected: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}
