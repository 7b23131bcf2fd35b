import { hostname } from 'node:os';
import { fileURLToPath } from 'node:url';
import type { EmbeddedPicture } from './api.ts';

/** What the formats of a clipboard say. All of it was written by other programs. */

/**
 * The paths of copied files; nothing when only addresses of the web were copied. What isn't on this computer's disk keeps
 * its address.
 */
export function filesIn(uriList: string): readonly string[] | undefined {
  const addresses = uriList
    .split(/[\r\n\0]+/)
    .map((line) => line.trim())
    .filter((line) => line && !line.startsWith('#'));
  const files = addresses.filter((address) => !/^(?:https?|mailto):/i.test(address));
  return files.length > 0 ? files.map(toPath) : undefined;
}

function toPath(address: string): string {
  try {
    const url = new URL(address);
    if (url.protocol === 'file:' && url.hostname === hostname().toLowerCase()) url.hostname = '';
    return fileURLToPath(url);
  } catch {
    return address;
  }
}

/** Some programs write UTF-16. */
export function decodeHtml(data: Buffer): string {
  const isWide = (data[0] === 0xff && data[1] === 0xfe) || (data.length > 1 && data[1] === 0);
  return new TextDecoder(isWide ? 'utf-16le' : 'utf-8').decode(data);
}

const EMBEDDED_SOURCE = /\ssrc\s*=\s*["']?data:image\/([a-z\d.+-]+);base64,([a-z\d+/=\s]+)/i;

/** The tags of pictures. A page may have been written to hold up whoever reads it, so each of its characters is read once. */
function* pictureTags(html: string): Generator<string> {
  const start = /<img\b/gi;
  for (let found = start.exec(html); found; found = start.exec(html)) {
    const end = html.indexOf('>', found.index);
    if (end < 0) return;
    yield html.slice(found.index, end);
    start.lastIndex = end;
  }
}

/**
 * The first pictures that a piece of a page holds itself. Addresses in it are never followed: a web page could name a file of this
 * computer there.
 */
export function picturesIn(html: string, limit: number): EmbeddedPicture[] {
  const pictures: EmbeddedPicture[] = [];
  for (const tag of pictureTags(html)) {
    if (pictures.length === limit) break;
    const [, type, content] = EMBEDDED_SOURCE.exec(tag) ?? [];
    if (!type || !content) continue;
    const name = `image-${pictures.length + 1}.${type.toLowerCase().replace(/^x-|\+.*$/g, '')}`;
    pictures.push({ name, data: new Uint8Array(Buffer.from(content, 'base64')) });
  }
  return pictures;
}
