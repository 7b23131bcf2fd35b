import type { SlideDeck, TableSheet } from '../../../common/documents/content.ts';
import { DocumentTooLarge } from '../../../common/documents/too-large.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { foreignPictureUrl } from '../../ui/images/foreign-pictures.ts';
import type { MediaDescriptor } from '../file-view.ts';
import { NativeBridgeError, requireAnswer } from '../native-bridge-error.ts';
import { resourceRevisionKey } from '../revision-key.ts';
import type { FileMediaContent, LoadedFileMedia } from './media-content.ts';
import { askWorker } from './worker-answers.ts';

/** Reads a stored file and makes of it what its preview draws. What reads documents is loaded with the first of its kind. */

const KIB = 1024;
export const DOCUMENT_PARSE_MAX_BYTES = 20 * KIB * KIB;
export const TEXT_PREVIEW_MAX_BYTES = 512 * KIB;

/** The messages of its failures are for the user. */
export async function loadFileMediaContent({ resourceId, kind, codeLanguage }: MediaToLoad): Promise<LoadedFileMedia> {
  if (kind === 'html' || kind === 'pdf') {
    // A frame doesn't tell that it shows an error in the place of its page.
    const { value } = await requireAnswer(window.zelu?.resource.detail({ resourceId }));
    const asked =
      kind === 'pdf'
        ? window.zelu?.resource.previewPdf({ resourceId, name: value.name })
        : window.zelu?.resource.previewHtml({ resourceId });
    const { url } = await requireAnswer(asked);
    return { content: { kind, url, revisionKey: resourceRevisionKey(value) }, objectUrl: null };
  }
  if (kind === 'image' || kind === 'video') {
    const objectUrl = await fetchResourceMediaUrl(resourceId, kind);
    return { content: { kind, url: objectUrl }, objectUrl };
  }
  const bytes = await readBytes(resourceId, DOCUMENT_PARSE_MAX_BYTES);
  try {
    return await readDocument(kind, bytes, codeLanguage);
  } catch (cause) {
    if (cause instanceof DocumentTooLarge) throw tooLarge(cause);
    // What the packages say is for those who use them.
    throw new Error(i18n.t('memory.files.detail.loadFailed'), { cause });
  }
}

export type MediaToLoad = Pick<MediaDescriptor, 'resourceId' | 'kind' | 'codeLanguage'>;

/** The type follows from the use alone, whatever the service says of the file. */
const MEDIA_TYPES = { image: 'image/png', video: 'video/mp4', audio: 'audio/mpeg' } as const;

/** Pictures made of lines are told by their type alone. */
const isSvg = (bytes: Uint8Array) => /^\s*<(?:svg|\?xml|!--|!doctype svg)/i.test(new TextDecoder().decode(bytes.subarray(0, 200)));

/** An object URL of the whole file, which is the caller's to release. */
export async function fetchResourceMediaUrl(resourceId: string, kind: keyof typeof MEDIA_TYPES): Promise<string> {
  const bytes = await readBytes(resourceId);
  const type = kind === 'image' && isSvg(bytes) ? 'image/svg+xml' : MEDIA_TYPES[kind];
  const media = new Blob([bytes], { type });
  return kind === 'image' ? foreignPictureUrl(media) : URL.createObjectURL(media);
}

async function readBytes(resourceId: string, maxBytes?: number): Promise<Uint8Array<ArrayBuffer>> {
  try {
    const { value } = await requireAnswer(window.zelu?.resource.readBytes({ resourceId, maxBytes }));
    return value.data as Uint8Array<ArrayBuffer>;
  } catch (cause) {
    if (!(cause instanceof NativeBridgeError) || cause.reason !== 'too-large') throw cause;
    throw tooLarge(cause);
  }
}

const tooLarge = (cause?: unknown) => new Error(i18n.t('memory.files.preview.tooLargeToParse'), { cause });

type DocumentKind = Exclude<MediaDescriptor['kind'], 'html' | 'image' | 'video' | 'pdf'>;

async function readDocument(kind: DocumentKind, bytes: Uint8Array<ArrayBuffer>, codeLanguage?: string): Promise<LoadedFileMedia> {
  switch (kind) {
    case 'csv':
    case 'sheet': {
      const worker = new Worker(new URL('./workbook-worker.ts', import.meta.url), { type: 'module' });
      const sheets = await askWorker<TableSheet[]>(worker, { kind, bytes });
      return { content: { kind: 'table', sheets }, objectUrl: null };
    }
    case 'docx': {
      const worker = new Worker(new URL('./word-worker.ts', import.meta.url), { type: 'module' });
      const [html, { wrapDocumentHtml }] = await Promise.all([
        askWorker<string>(worker, { bytes }),
        import('../../../common/documents/word-page.ts'),
      ]);
      const objectUrl = URL.createObjectURL(new Blob([wrapDocumentHtml(html)], { type: 'text/html' }));
      return { content: { kind: 'html', url: objectUrl }, objectUrl };
    }
    case 'slides': {
      const worker = new Worker(new URL('./slides-worker.ts', import.meta.url), { type: 'module' });
      return { content: { kind, ...(await askWorker<SlideDeck>(worker, { bytes })) }, objectUrl: null };
    }
    default:
      return { content: textContentFromBuffer(kind, bytes, codeLanguage), objectUrl: null };
  }
}

/** Signs that can't be read are replaced: a preview shows what there is. */
export function textContentFromBuffer(kind: 'text' | 'markdown' | 'code', bytes: Uint8Array, codeLanguage?: string): FileMediaContent {
  return {
    kind: 'text',
    format: kind === 'text' ? 'plain' : kind,
    text: new TextDecoder().decode(bytes.subarray(0, TEXT_PREVIEW_MAX_BYTES)),
    truncated: bytes.length > TEXT_PREVIEW_MAX_BYTES,
    ...(kind === 'code' && { language: codeLanguage }),
  };
}
