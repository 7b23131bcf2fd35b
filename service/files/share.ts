import { randomBytes } from 'node:crypto';
import { PRODUCT_WEB_HOST } from '../../common/addresses.ts';
import { wrapDocumentHtml } from '../../common/documents/word-page.ts';
import { htmlPreview, htmlPreviewResponseHeaders } from '../../common/html-preview.ts';
import type { Implementation } from '../../common/service-host.ts';
import { CreateResourceShareResponse, type Resource } from '../../common/services/resource/resource.ts';
import type { ByteStream, Page } from '../answers.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, type ApiRequest, NOT_FOUND } from '../http.ts';
import { addShareLink, nativeShare, type ShareLink } from '../sharing/links.ts';
import { migrate } from '../store.ts';
import { contentTypeOf } from './content-type.ts';
import { documentKindOf } from './documents/kind.ts';
import type { StoredFile } from './files.ts';
import { filePage, isShownByBrowsers } from './shared-page.ts';

/**
 * Links to files. Most are public. One by which users look at a file of their own in their browser works once, within a
 * minute: the browser that opens it gets a cookie, so that it can load the page again, while the address is of no use to others.
 */

const MIGRATIONS = [
  `CREATE TABLE resource_link (
    key TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    resource TEXT NOT NULL REFERENCES resource ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX resource_link_by_resource ON resource_link (resource)`,
  // Null for a public link. Otherwise the cookie of the browser that has opened it, which is empty before.
  'ALTER TABLE resource_link ADD COLUMN visitor TEXT',
];

export const NO_FILE = 'there is no such file';

type FileContext = Pick<ServiceContext, 'store' | 'files'>;

export const shareFile = ({ store, files }: FileContext, account: number, id: string): ShareLink | undefined =>
  files.find(account, id) && addShareLink(store, 'resource', account, id);

const VIEW_OPENS_WITHIN_MS = 60 * 1000;
const VIEW_LASTS_MS = 24 * 60 * 60 * 1000;

/** A link for the user's own browser. */
export function viewFile(context: FileContext, account: number, id: string, now = Date.now()): ShareLink | undefined {
  const link = shareFile(context, account, id);
  if (!link) return undefined;
  const expiresAt = now + VIEW_OPENS_WITHIN_MS;
  context.store.prepare("UPDATE resource_link SET visitor = '', expires_at = ? WHERE key = ?").run(expiresAt, link.key);
  return { ...link, expiresAt };
}

const visitorOf = (cookies = '') => /(?:^|; )visitor=([\w-]{22})(?:;|$)/.exec(cookies)?.[1];

/** Gives a link that nobody has opened yet to the browser that asks. Answers the cookie by which that is known from now on. */
function admitVisitor({ store }: FileContext, key: string, cookies: string | undefined, now: number): string | undefined {
  const visitor = visitorOf(cookies) ?? randomBytes(16).toString('base64url');
  const admit = store.prepare("UPDATE resource_link SET visitor = ?, expires_at = ? WHERE key = ? AND visitor = '' AND expires_at > ?");
  return admit.run(visitor, now + VIEW_LASTS_MS, key, now).changes > 0 ? `visitor=${visitor}` : undefined;
}

interface SharedFile {
  readonly account: number;
  readonly file: StoredFile;
}

/** Nothing for a key that never was, isn't valid any more or belongs to another browser. */
export function sharedFile({ store, files }: FileContext, key: string, cookies = '', now = Date.now()): SharedFile | undefined {
  const find = store.prepare<[string, number, string], { account: number; resource: string }>(
    'SELECT account, resource FROM resource_link WHERE key = ? AND expires_at > ? AND ifnull(visitor = ?, TRUE)',
  );
  const { account = 0, resource = '' } = find.get(key, now, visitorOf(cookies) ?? 'none') ?? {};
  const file = files.find(account, resource);
  return file && { account, file };
}

async function readForPage({ files }: FileContext, account: number, file: StoredFile) {
  return documentKindOf(file) ? { document: await files.documents.page(account, file) } : { text: await files.readText(account, file) };
}

/** The page of a link, if it leads to a file. */
export async function sharedFilePage(context: FileContext, key: string, cookies?: string, now = Date.now()): Promise<Page | undefined> {
  const given = admitVisitor(context, key, cookies, now);
  const found = sharedFile(context, key, given ?? cookies, now);
  if (!found) return undefined;
  const { account, file } = found;
  const type = contentTypeOf(file);
  const page = filePage({ name: file.name, type, key, ...(!isShownByBrowsers(type) && (await readForPage(context, account, file))) });
  if (!given) return page;
  return { ...page, headers: { 'Set-Cookie': `${given}; Path=/m/share; Max-Age=${VIEW_LASTS_MS / 1000}; HttpOnly; SameSite=Strict` } };
}

/** No contents may run as a page of the site, where somebody opens them by their own address. */
const INERT = "default-src 'none'; style-src 'unsafe-inline'; img-src data:; media-src 'self'; sandbox";

async function sharedContents({ files }: FileContext, { account, file }: SharedFile, range = ''): Promise<ByteStream> {
  const type = contentTypeOf(file);
  const name = encodeURIComponent(file.name).replace(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);
  const headers = {
    'Accept-Ranges': 'bytes',
    'Content-Disposition': `${isShownByBrowsers(type) ? 'inline' : 'attachment'}; filename*=UTF-8''${name}`,
    // Browsers show no PDF in a sandbox. Its scripts reach nothing of the site anyway.
    ...(type === 'application/pdf' ? {} : { 'Content-Security-Policy': INERT }),
  };
  const contents = await files.open(account, file);
  const part = partOf(range, file.size);
  if (!part) return { stream: contents.createReadStream(), size: file.size, type, headers };
  const { start, end } = part;
  const partHeaders = { ...headers, 'Content-Range': `bytes ${start}-${end}/${file.size}` };
  return { stream: contents.createReadStream(part), size: end - start + 1, type, status: 206, headers: partHeaders };
}

/** What a browser asks for that plays a film from there on. */
function partOf(range: string, size: number): { start: number; end: number } | undefined {
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? [];
  const [start, end] = [Number(from), Math.min(to ? Number(to) : Infinity, size - 1)];
  return start <= end ? { start, end } : undefined;
}

/** What the pages of shared files load, and how native clients get links. */
export function fileSharing(context: ServiceContext): Pick<Implementation<typeof Resource, Caller>, 'createResourceShare'> {
  const { store, api, files } = context;
  migrate(store, 'resource-links', MIGRATIONS);
  const find = ({ query, headers }: Pick<ApiRequest, 'query' | 'headers'>) => {
    const found = sharedFile(context, query.get('k') ?? '', headers.cookie);
    if (!found) throw new ApiFailure(NOT_FOUND, NO_FILE, { status: 404 });
    return found;
  };
  api
    .onSite(`GET ${PRODUCT_WEB_HOST}/m/share/file`, (request) => sharedContents(context, find(request), request.headers.range))
    .onSite(`GET ${PRODUCT_WEB_HOST}/m/share/preview`, async (request) => {
      const { account, file } = find(request);
      const document = documentKindOf(file) && (await files.documents.page(account, file));
      const html = document?.kind === 'docx' ? wrapDocumentHtml(document.html) : new TextDecoder().decode(await files.read(account, file));
      return { html: htmlPreview(html), headers: htmlPreviewResponseHeaders };
    });
  return {
    createResourceShare({ resourceId }, { accessToken }) {
      const link = shareFile(context, context.accountOf(accessToken), resourceId);
      return CreateResourceShareResponse.create(nativeShare(context, 'resource', link, NO_FILE));
    },
  };
}
