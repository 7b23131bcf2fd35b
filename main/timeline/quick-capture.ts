import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { i18n } from '../../common/i18n/i18n.ts';
import {
  type PickedFile,
  type PickKind,
  type PickResult,
  QUICK_CAPTURE_DOCUMENT_EXTENSIONS,
  QUICK_CAPTURE_MAX_SELECTION,
  QUICK_CAPTURE_MAX_UPLOAD_BYTES,
  QUICK_CAPTURE_MEDIA_EXTENSIONS,
} from '../../common/quick-capture.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';

const EXTENSIONS: Readonly<Record<PickKind, readonly string[]>> = {
  media: QUICK_CAPTURE_MEDIA_EXTENSIONS,
  file: QUICK_CAPTURE_DOCUMENT_EXTENSIONS,
  mixed: [...QUICK_CAPTURE_MEDIA_EXTENSIONS, ...QUICK_CAPTURE_DOCUMENT_EXTENSIONS],
};

const isKind = (kind: unknown): kind is PickKind => typeof kind === 'string' && Object.hasOwn(EXTENSIONS, kind);

/** Lets pages ask the user for files, and hands them what these hold. */
export function registerQuickCaptureIpc(requests: RequestRegistry, desktop: Pick<Desktop, 'windows' | 'showOpenDialog'>): void {
  requests.handle('quickCapture.pickFiles', async (kind, { window }) => {
    if (!isKind(kind)) return { files: [], rejected: 0 };
    if (!desktop.windows.some(({ isFocused }) => isFocused)) window.focus();
    const title = i18n.t(kind === 'media' ? 'chat.quickCapture.menu.addPhotosVideos' : 'chat.quickCapture.menu.addFiles');
    return readPicked(await desktop.showOpenDialog({ title, extensions: EXTENSIONS[kind], asker: window }));
  });
}

/** Reads one file after the other, so that memory holds only the files that are answered. */
async function readPicked(paths: readonly string[]): Promise<PickResult> {
  const files: PickedFile[] = [];
  for (const path of paths.slice(0, QUICK_CAPTURE_MAX_SELECTION)) {
    const bytes = await readSmall(path).catch(() => undefined);
    if (bytes) files.push({ name: basename(path), bytes });
  }
  return { files, rejected: paths.length - files.length };
}

async function readSmall(path: string): Promise<Uint8Array | undefined> {
  const found = await stat(path);
  return found.isFile() && found.size <= QUICK_CAPTURE_MAX_UPLOAD_BYTES ? readFile(path) : undefined;
}
