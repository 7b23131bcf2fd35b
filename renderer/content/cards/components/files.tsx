import type { JsonRecord } from '../../../../common/loose-values.ts';
import type { FilePreviewKind } from '../../../ui/files/artwork-kind.ts';
import { FileRow } from '../../../ui/files/file-row.tsx';
import { resourceIdFromUrl } from '../../../ui/images/resource-image.tsx';
import { FILE_ONLY_TYPES } from '../card-width.ts';
import type { LocalCard } from '../model/local-card.ts';
import { firstGiven } from './values.ts';

/** Files that cards name. */

/** At most eight letters and digits after the last dot. */
const ARTIFACT_EXTENSION = /\.([a-z\d]{1,8})$/i;

export const countFileComponents = ({ payload }: LocalCard): number =>
  payload?.components?.filter(({ type }) => FILE_ONLY_TYPES.has(type)).length ?? 0;

/** A title that doesn't say what kind of file it is gets the ending that the other properties name. */
export function fileNameWithType(type: string, title: string, props: JsonRecord): string {
  if (!title || ARTIFACT_EXTENSION.test(title)) return title;
  const stated = firstGiven(props, ['fileType', 'file_type', 'format']).replace(/^\./, '');
  const ofName = ARTIFACT_EXTENSION.exec(firstGiven(props, ['fileName', 'file_name']))?.[1];
  const extension = (stated || ofName || (type === 'Pdf' ? 'pdf' : '')).toLowerCase();
  return /^[a-z\d]{1,8}$/.test(extension) ? `${title}.${extension}` : title;
}

export function artifactPreviewKind(type: string, title: string, presentation: boolean): FilePreviewKind {
  if (type === 'Pdf') return 'pdf';
  if (type === 'Sheet') return 'sheet';
  if (presentation) return 'slides';
  const extension = ARTIFACT_EXTENSION.exec(title)?.[1]?.toLowerCase();
  if (type === 'Note' && !extension) return 'note';
  return extension === 'md' || extension === 'markdown' ? 'markdown' : 'text';
}

/** The id of the stored file that an address leads to: by its path, or by the link to its page. */
export function resourceIdFromReferenceUrl(url: string): string | undefined {
  const stored = resourceIdFromUrl(url.trim());
  if (stored) return stored;
  const link = URL.parse(url);
  const isDetail = link?.protocol === 'zelu:' && link.host === 'resource' && link.pathname === '/detail';
  return (isDetail && link.searchParams.get('id')?.trim()) || undefined;
}

export interface FileArtifactCardProps {
  type: string;
  title: string;
  resourceId?: string | undefined;
  presentation: boolean;
  /** One of several, in a card that holds them all. */
  listed: boolean;
  onOpen?: (() => void) | undefined;
}

export function FileArtifactCard({ type, title, resourceId, presentation, listed, onOpen }: FileArtifactCardProps) {
  const file = { title, previewKind: artifactPreviewKind(type, title, presentation), ...(resourceId && { resourceId }) };
  return <FileRow file={file} size="sm" appearance={listed ? 'directory' : 'card'} {...(onOpen && { onOpen })} />;
}
