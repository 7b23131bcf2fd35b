import { extname, join } from 'node:path';
import * as v from 'valibot';
import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import { describeError } from '../../common/describe-error.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { Desktop, DesktopWindow } from '../../platform/desktop/api.ts';
import { downloadsDirectory } from '../../platform/desktop/folders.ts';
import { fileEnding, toFileName, withoutUnsafeCharacters, writeUserFileAtomic } from '../../platform/user-file.ts';
import { describeWriteFailure } from '../../platform/write-failure.ts';
import { captureMainException } from '../analytics/analytics.ts';
import { answerRequest } from '../bridge/answers.ts';
import { nonBlankString, optionalString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import { openResourceDownload, ResourceDownloadError } from './download.ts';
import { renderMarkdownPdf } from './pdf.ts';

/** Stored files that users save on their computer, as they are or as a PDF. */

export const MAX_PDF_MARKDOWN_BYTES = 10 * 1024 * 1024;

const FileRequest = v.object({
  resourceId: v.pipe(nonBlankString, v.trim()),
  /** The name to save it under, where the page knows a better one. */
  fileName: v.pipe(
    v.fallback(optionalString, undefined),
    v.transform((name) => name?.trim() || undefined),
  ),
});
type FileRequest = v.InferOutput<typeof FileRequest>;

type Client = Pick<ZeluClient, 'resource'>;
type Auth = Pick<AuthManager, 'getAccessToken'>;
type SavingDesktop = Pick<Desktop, 'showSaveDialog' | 'printToPdf'>;
type Saved = { readonly ok: true; readonly path: string } | BridgeFailure;

/** Without a client, the servers were refused when Zelu started. */
export function registerResourceIpc(requests: RequestRegistry, auth: Auth, client: Client | undefined, desktop: SavingDesktop): void {
  const notConfigured = failure('not-configured', 'Server is not configured.');
  const missing = (reason: string) => failure(reason, 'Resource id is missing.');
  answerRequest(requests, 'resource.download', FileRequest, missing('download-failed'), (request, { window }) =>
    client ? downloadResourceToUserFile(window, auth, client, desktop, request) : notConfigured,
  );
  answerRequest(requests, 'resource.exportPdf', FileRequest, missing('export-failed'), (request, { window }) =>
    client ? exportResourcePdf(window, auth, client, desktop, request) : notConfigured,
  );
}

async function downloadResourceToUserFile(
  window: DesktopWindow,
  auth: Auth,
  client: Client,
  desktop: SavingDesktop,
  request: FileRequest,
): Promise<Saved> {
  const { fileName } = await resolveResourceFileName(client, request);
  const path = await desktop.showSaveDialog({ path: join(downloadsDirectory(), fileName), parent: openWindow(window) });
  if (!path) return failure('cancelled', 'Download cancelled.');
  if (!(await auth.getAccessToken())) return failure('signed-out', 'Sign in to download this resource.');
  try {
    await writeUserFileAtomic(path, openResourceDownload(client, request.resourceId).chunks);
    return { ok: true, path };
  } catch (error) {
    captureMainException(error, { error_origin: 'resource-download' });
    return failure('download-failed', describeWriteFailure(error, 'Resource download failed.'));
  }
}

async function exportResourcePdf(
  window: DesktopWindow,
  auth: Auth,
  client: Client,
  desktop: SavingDesktop,
  request: FileRequest,
): Promise<Saved> {
  const { fileName, isMarkdown, problem } = await resolveResourceFileName(client, request);
  const isSignedIn = async () => Boolean(await auth.getAccessToken());
  const signedOut = failure('signed-out', 'Sign in to export this resource.');
  if (problem) return (await isSignedIn()) ? failure('export-failed', problem) : signedOut;
  if (!isMarkdown) return failure('export-failed', 'Only Markdown files can be exported as PDF.');

  const title = pdfTitle(fileName);
  const chosen = await desktop.showSaveDialog({
    path: join(downloadsDirectory(), toFileName(title, '.pdf')),
    extensions: ['pdf'],
    parent: openWindow(window),
  });
  if (!chosen) return failure('cancelled', 'PDF export cancelled.');
  if (!(await isSignedIn())) return signedOut;
  const markdown = await fetchResourceMarkdown(client, request.resourceId);
  if (typeof markdown !== 'string') return markdown;
  try {
    const path = pdfOutputPath(chosen);
    await writeUserFileAtomic(path, renderMarkdownPdf(desktop, markdown, title));
    return { ok: true, path };
  } catch (error) {
    captureMainException(error, { error_origin: 'resource-pdf-export' });
    return failure('export-failed', describeWriteFailure(error, 'PDF export failed.'));
  }
}

async function fetchResourceMarkdown(client: Client, resourceId: string): Promise<string | BridgeFailure> {
  try {
    const decoder = new TextDecoder();
    let text = '';
    const { chunks } = openResourceDownload(client, resourceId, { maxBytes: MAX_PDF_MARKDOWN_BYTES });
    for await (const chunk of chunks) text += decoder.decode(chunk, { stream: true });
    return text + decoder.decode();
  } catch (error) {
    if (error instanceof ResourceDownloadError && error.reason === 'too-large')
      return failure('export-failed', 'Markdown file is too large to export.');
    captureMainException(error, { error_origin: 'resource-pdf-fetch' });
    return failure('export-failed', describeError(error, 'Could not read the Markdown file.'));
  }
}

const openWindow = (window: DesktopWindow) => (window.isDestroyed ? undefined : window);

interface ResolvedName {
  readonly fileName: string;
  readonly isMarkdown: boolean;
  /** Why nothing is known of the file. It can still be saved under some name. */
  readonly problem?: string;
}

async function resolveResourceFileName({ resource }: Client, { resourceId, fileName }: FileRequest): Promise<ResolvedName> {
  const unknown = (problem: string) => ({ fileName: safeFileName(fileName ?? resourceId, ''), isMarkdown: false, problem });
  try {
    const { resource: record, error } = await resource.fetchResourceDetail({ resourceId });
    if (!record) return unknown(error || i18n.t('desktop.writeFailure.sourceMissing'));
    const name = record.name || resourceId;
    const isMarkdown = ['md', 'markdown'].includes(record.resType.trim().toLowerCase()) || extname(name).toLowerCase() === '.md';
    return { fileName: safeFileName(fileName ?? name, record.resType), isMarkdown };
  } catch (error) {
    return unknown(describeError(error));
  }
}

const ENDINGS = ['doc', 'txt', 'html', 'pdf', 'png', 'jpg', 'docx', 'pptx', 'xlsx', 'md'];

function extensionForResourceType(type: string): string {
  const ending = type.trim().toLowerCase();
  return ENDINGS.includes(ending) ? `.${ending}` : '';
}

/** A name that every file system takes. It gets the ending of its type where it has none that names a kind of file. */
export function safeFileName(name: string, type: string): string {
  const safe = withoutUnsafeCharacters(name) || 'resource';
  const ending = fileEnding(safe);
  return ending ? toFileName(safe.slice(0, -ending.length), ending) : toFileName(safe, extensionForResourceType(type));
}

const pdfTitle = (fileName: string) => fileName.slice(0, fileName.length - fileEnding(fileName).length).trim() || 'Zelu document';

const pdfOutputPath = (path: string) => (extname(path).toLowerCase() === '.pdf' ? path : `${path}.pdf`);
