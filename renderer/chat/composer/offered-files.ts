import type { CopiedFiles } from '../../../common/clipboard.ts';
import { looksLikeImage } from '../messages/attachments.ts';
import { blobFromDataUrl } from './attachment-files.ts';

/** The files that a user hands to the composer: which of them it takes, and which a paste holds. */

export const CHAT_ATTACHMENT_MAX_BYTES = 52_428_800;
export const CHAT_ATTACHMENT_MAX_LABEL = '50 MB';

export interface OfferedFiles {
  readonly files: readonly File[];
  /** Others were left out before they came here. */
  readonly tooLarge?: boolean;
  readonly unreadable?: boolean;
}

export interface ChosenFiles {
  readonly files: readonly File[];
  /** Why some weren't taken. The first reason is told. */
  readonly refusal?: 'tooLarge' | 'unreadable' | 'tooMany';
  /** Those for which there was no place. */
  readonly surplus: readonly File[];
}

/** Takes as many as there is place for. */
export function chooseFiles({ files, tooLarge = false, unreadable = false }: OfferedFiles, places: number): ChosenFiles {
  const fitting = files.filter(({ size }) => size <= CHAT_ATTACHMENT_MAX_BYTES);
  const chosen = { files: fitting.slice(0, places), surplus: fitting.slice(places) };
  if (tooLarge || fitting.length < files.length) return { ...chosen, refusal: 'tooLarge' };
  if (unreadable) return { ...chosen, refusal: 'unreadable' };
  return chosen.surplus.length > 0 ? { ...chosen, refusal: 'tooMany' } : chosen;
}

export const hasFiles = ({ types }: DataTransfer): boolean => types.includes('Files');

/** A folder has no bytes of its own. */
export function droppedFiles({ items }: DataTransfer): OfferedFiles {
  const dropped = [...items].filter(({ kind }) => kind === 'file');
  const files = dropped
    .filter((item) => !item.webkitGetAsEntry()?.isDirectory)
    .map((item) => item.getAsFile())
    .filter((file) => file !== null);
  return { files, unreadable: files.length === 0 || files.length < dropped.length };
}

// Pasting

/** Stands in copied rich text for each picture. */
const OBJECT_REPLACEMENT = '\uFFFC';

export interface PastedContent {
  readonly files: readonly File[];
  /** There were files or pictures, though perhaps none that can be read. */
  readonly hasMedia: boolean;
  readonly text: string;
  /** The browser pastes it just as well. */
  readonly isPlain: boolean;
}

export function pastedContent(data: DataTransfer): PastedContent {
  const files = [...data.files];
  const html = hasFiles(data) ? '' : data.getData('text/html');
  // Nothing in such a document loads or runs.
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const pictures = [...body.querySelectorAll('img')];
  const hasMedia = hasFiles(data) || pictures.length > 0;
  const plainText = data.getData('text/plain');
  const text = plainText || (body.textContent ?? '').trim();
  return {
    files: files.length > 0 ? files : imageFilesFromSources(pictures.map((picture) => picture.getAttribute('src') ?? '')),
    hasMedia,
    text,
    isPlain: !hasMedia && text === plainText && !text.includes(OBJECT_REPLACEMENT),
  };
}

function imageFilesFromSources(sources: readonly string[]): File[] {
  const files: File[] = [];
  for (const source of new Set(sources)) {
    const file = imageFileFromDataUri(source, files.length);
    if (file) files.push(file);
  }
  return files;
}

const DATA_URI_IMAGE = /^data:image\/([^;,+]*)[^;,]*(;[^;,]*)*;base64,/i;

function imageFileFromDataUri(source: string, index: number): File | undefined {
  const [, subtype] = DATA_URI_IMAGE.exec(source) ?? [];
  const blob = subtype === undefined ? undefined : blobFromDataUrl(source, '');
  return blob && new File([blob], `pasted-image-${index + 1}.${subtype?.toLowerCase() || 'png'}`, { type: blob.type });
}

export interface PastePlan {
  readonly offered?: OfferedFiles;
  /** The pictures are to be had from the system alone. */
  readonly wantsRichTextImages?: boolean;
  readonly text?: string;
}

/** What a paste brings into the composer. A link or a document that comes along with its name is attached without it. */
export function pastePlan({ files, hasMedia, text }: Omit<PastedContent, 'isPlain'>, copied: CopiedFiles): PastePlan {
  if (copied.kind === 'files') {
    const { tooLarge, unreadable } = copied;
    return { offered: { files: copied.files.map(({ name, data }) => new File([data], name)), tooLarge, unreadable } };
  }
  const words = text.replaceAll(OBJECT_REPLACEMENT, '');
  if (files.length > 0) {
    const isWhole = files.some(({ name, type }) => !looksLikeImage(name, type)) || isBareUrl(text);
    return { offered: { files }, ...(!isWhole && { text: words }) };
  }
  if (text !== words) return { wantsRichTextImages: true, text: words };
  return hasMedia && !text ? { offered: { files, unreadable: true } } : { text };
}

const isBareUrl = (text: string) => /^\s*[a-z][a-z\d+.-]*:\/\/\S+\s*$/i.test(text);
