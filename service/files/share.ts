import { PRODUCT_WEB_HOST } from '../../common/addresses.ts';
import { htmlPreview, htmlPreviewResponseHeaders } from '../../common/html-preview.ts';
import type { Implementation } from '../../common/service-host.ts';
import { CreateResourceShareResponse, type Resource } from '../../common/services/resource/resource.ts';
import type { ByteStream, Page } from '../answers.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { addShareLink, nativeShare, type ShareLink } from '../sharing/links.ts';
import { migrate } from '../store.ts';
import { contentTypeOf } from './content-type.ts';
import type { StoredFile } from './files.ts';
import { filePage, isShownByBrowsers } from './shared-page.ts';

/** Public links to files. */

const MIGRATIONS = [
  `CREATE TABLE resource_link (
    key TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    resource TEXT NOT NULL REFERENCES resource ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX resource_link_by_resource ON resource_link (resource)`,
];

export const NO_FILE = 'there is no such file';

type FileContext = Pick<ServiceContext, 'store' | 'files'>;

export const shareFile = ({ store, files }: FileContext, account: number, id: string): ShareLink | undefined =>
  files.find(account, id) && addShareLink(store, 'resource', account, id);

interface SharedFile {
  readonly account: number;
  readonly file: StoredFile;
}

/** Nothing for a key that never was or isn't valid any more. */
export function sharedFile({ store, files }: FileContext, key: string, now = Date.now()): SharedFile | undefined {
  const find = store.prepare<[string, number], { account: number; resource: string }>(
    'SELECT account, resource FROM resource_link WHERE key = ? AND expires_at > ?',
  );
  const { account = 0, resource = '' } = find.get(key, now) ?? {};
  const file = files.find(account, resource);
  return file && { account, file };
}

/** The page of a link. */
export async function sharedFilePage({ files }: FileContext, key: string, { account, file }: SharedFile): Promise<Page> {
  const type = contentTypeOf(file);
  return filePage({ name: file.name, type, key, text: isShownByBrowsers(type) ? undefined : await files.readText(account, file) });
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
  const find = (query: URLSearchParams) => {
    const found = sharedFile(context, query.get('k') ?? '');
    if (!found) throw new ApiFailure(NOT_FOUND, NO_FILE, { status: 404 });
    return found;
  };
  api
    .onSite(`GET ${PRODUCT_WEB_HOST}/m/share/file`, ({ query, headers }) => sharedContents(context, find(query), headers.range))
    .onSite(`GET ${PRODUCT_WEB_HOST}/m/share/preview`, async ({ query }) => {
      const { account, file } = find(query);
      return { html: htmlPreview(new TextDecoder().decode(await files.read(account, file))), headers: htmlPreviewResponseHeaders };
    });
  return {
    createResourceShare({ resourceId }, { accessToken }) {
      const link = shareFile(context, context.accountOf(accessToken), resourceId);
      return CreateResourceShareResponse.create(nativeShare(context, 'resource', link, NO_FILE));
    },
  };
}
