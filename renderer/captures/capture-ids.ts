import { cleanText, firstText, type JsonRecord } from '../../common/loose-values.ts';

/** Finds the stored file of a capture in what the assistant wrote about it. */

const RESOURCE_ID_KEYS = ['resource_id', 'resourceId', 'resource_id_str', 'resourceIdStr', 'file_id', 'fileId'];
const FILE_URL_KEYS = ['url', 'file_url', 'fileUrl', 'path', 'imageUrl', 'image_url', 'thumbUrl', 'thumb_url'];

/** The id in a link or path. */
export function parseResourceId(value: unknown): string | undefined {
  const text = cleanText(value);
  const [, id] = /[?&]id=([^&#]*)/.exec(text) ?? [];
  if (id) {
    try {
      return decodeURIComponent(id);
    } catch {
      return id;
    }
  }
  return text.split(/[?#]/, 1)[0]?.split('/').filter(Boolean).at(-1);
}

/** What is known of the file itself counts more than what is known of the card around it. */
export function resolveResourceId(...sources: readonly JsonRecord[]): string | undefined {
  for (const source of sources) {
    const direct = firstText(source, RESOURCE_ID_KEYS);
    if (direct) return parseResourceId(direct) ?? direct;
    for (const key of FILE_URL_KEYS) {
      const id = parseResourceId(source[key]);
      if (id) return id;
    }
  }
  return undefined;
}
