import { readFile, stat } from 'node:fs/promises';
import { basename, extname, isAbsolute } from 'node:path';
import * as v from 'valibot';
import type { ClipboardImage, CopiedFiles } from '../../common/clipboard.ts';
import type { Desktop, PageDocument } from '../../platform/desktop/api.ts';
import { checked } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';

const RICH_TEXT_IMAGE_LIMIT = 8;
const RICH_TEXT_IMAGE_MAX_BYTES = 64 * 1024 * 1024;
const COPIED_FILE_LIMIT = 9;
const COPIED_FILE_MAX_BYTES = 50 * 1024 * 1024;

const RICH_TEXT_IMAGE_MIME_BY_EXTENSION: Readonly<Record<string, string>> = {
  '.bmp': 'image/bmp',
  '.gif': 'image/gif',
  '.heic': 'image/heic',
  '.heif': 'image/heif',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.png': 'image/png',
  '.tif': 'image/tiff',
  '.tiff': 'image/tiff',
  '.webp': 'image/webp',
};

type Clipboard = Pick<Desktop, 'readCopiedFiles' | 'readCopiedPictures'>;

/** Pages may not use the clipboard by themselves. */
export function registerClipboardIpc(requests: RequestRegistry, desktop: Clipboard): void {
  requests.handle(
    'clipboard.writeText',
    checked(v.string(), new TypeError('clipboard.writeText expects a string'), (text, sender: PageDocument) => sender.copyText(text)),
  );
  requests.handle('clipboard.paste', (_, { window }) => window.paste());
  requests.handle('clipboard.readRichTextClipboardImages', () => readRichTextClipboardImages(desktop));
  requests.handle('clipboard.readCopiedFiles', () => readCopiedFiles(desktop));
}

/** The first pictures of the copied text, without those that a page can't show. */
export async function readRichTextClipboardImages(desktop: Clipboard): Promise<ClipboardImage[]> {
  const pictures = await desktop.readCopiedPictures(RICH_TEXT_IMAGE_LIMIT);
  return pictures.slice(0, RICH_TEXT_IMAGE_LIMIT).flatMap(({ name: path, data }) => {
    const name = basename(path);
    const type = RICH_TEXT_IMAGE_MIME_BY_EXTENSION[extname(name).toLowerCase()];
    return type && data.length > 0 && data.length <= RICH_TEXT_IMAGE_MAX_BYTES ? [{ name, type, data }] : [];
  });
}

/** Reads the first copied files, one after another, and says when any was left out. */
export async function readCopiedFiles(desktop: Clipboard): Promise<CopiedFiles> {
  const paths = await desktop.readCopiedFiles();
  if (!paths) return { kind: 'none' };
  const files: { name: string; data: Uint8Array<ArrayBuffer> }[] = [];
  let tooLarge = false;
  let unreadable = paths.length === 0 || paths.length > COPIED_FILE_LIMIT;
  for (const path of paths.slice(0, COPIED_FILE_LIMIT)) {
    const data = isAbsolute(path) ? await readSmallFile(path).catch(() => undefined) : undefined;
    if (data === 'too large') tooLarge = true;
    else if (data) files.push({ name: basename(path), data });
    else unreadable = true;
  }
  return { kind: 'files', files, tooLarge, unreadable };
}

/** Answers nothing for a folder or a device. */
async function readSmallFile(path: string): Promise<Uint8Array<ArrayBuffer> | 'too large' | undefined> {
  const found = await stat(path);
  if (!found.isFile()) return undefined;
  if (found.size > COPIED_FILE_MAX_BYTES) return 'too large';
  // Files of the system such as "/dev/zero" have the size 0 as well, and reading them may never end.
  if (found.size === 0) return new Uint8Array();
  const data = (await readFile(path)) as Buffer<ArrayBuffer>;
  // The file may have grown since its size was read.
  return data.length > COPIED_FILE_MAX_BYTES ? 'too large' : data;
}
