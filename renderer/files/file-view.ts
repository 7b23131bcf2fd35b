import type { FilePreviewKind } from '../ui/files/artwork-kind.ts';
import type { FilePreviewLayout, InlineMedia, InlineTextFormat } from './file-preview.ts';

/** A file as its page shows it. Texts are as they are to be read, times too. */

export interface FileHeader {
  readonly id: string;
  readonly resourceId?: string;
  readonly title: string;
  readonly previewKind: FilePreviewKind;
  readonly thumbnailUrl?: string;
  readonly iconLabel?: string;
  readonly typeLabel: string;
  readonly sizeLabel?: string;
  readonly originLabel?: string;
  readonly updated?: string;
  readonly created?: string;
  readonly statusLabel?: string;
  readonly deleted: boolean;
}

/** Contents that have to be loaded. */
export interface MediaDescriptor extends InlineMedia {
  readonly resourceId: string;
  /** Another one whenever the contents may have changed. */
  readonly revisionKey: string;
  /** False: the user is asked first. */
  readonly autoLoad: boolean;
}

export interface FilePreview extends Omit<FilePreviewLayout, 'media'> {
  readonly resourceId?: string;
  /** What the mode is called. */
  readonly modeLabel: string;
  readonly media?: MediaDescriptor;
  /** There is a text that came without its file. */
  readonly renderable: boolean;
  readonly text?: string;
  /** That of a note. */
  readonly heading?: string;
  /** "prose" is a note as it was typed. */
  readonly textFormat?: InlineTextFormat['format'] | 'prose';
  readonly codeLanguage?: string;
  readonly keepLineBreaks?: boolean;
  /** A piece of a page that came without its file. */
  readonly html?: string;
  readonly highlights: readonly { readonly id: string; readonly text: string }[];
  readonly contentDigest?: string;
}

export interface FileSource {
  readonly label: string;
  readonly kind?: string;
  readonly title?: string;
  readonly quote?: string;
  readonly time?: string;
}

export interface FileVersion {
  readonly id: string;
  readonly versionNo: number;
  readonly current: boolean;
  readonly changeSummary?: string;
  readonly time?: string;
}

export interface FileVersionsView {
  /** "unavailable" for a file that has none. */
  readonly status: 'available' | 'empty' | 'unavailable' | 'loading' | 'error';
  readonly versions: readonly FileVersion[];
}

/** What can be done with a stored file. */
export interface ResourceActions {
  readonly resourceId: string;
  readonly fileName: string;
  readonly canEditText: boolean;
  readonly editFormat?: 'markdown' | 'plain';
  readonly canPreviewAudio: boolean;
}

export interface FileDetailView {
  readonly status: 'loading' | 'ready' | 'error';
  readonly header: FileHeader;
  readonly preview: FilePreview;
  readonly source?: FileSource;
  readonly topics: readonly string[];
  readonly versions: FileVersionsView;
  readonly resourceActions?: ResourceActions;
  readonly activeVersion?: number;
}
