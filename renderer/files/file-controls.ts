import type { ResourceActions } from './file-view.ts';
import type { FileMediaContent } from './preview/media-content.ts';

/** What the page of a file can do with it, and how that stands. */

/** At most one of them is at work on a page. */
export type FileAction = 'open' | 'download' | 'export-pdf' | 'audio' | 'edit' | 'save';

export interface FileActionControls {
  readonly busy: FileAction | null;
  readonly onOpen?: (resource: ResourceActions) => void;
  readonly onDownload?: (resource: ResourceActions) => void;
  readonly onExportPdf?: (resource: ResourceActions) => void;
}

/** The contents of the file as its preview draws them. Null where it has none to load. */
export type MediaState =
  | { readonly status: 'idle' | 'loading' }
  | { readonly status: 'ready'; readonly content: FileMediaContent }
  | { readonly status: 'error'; readonly message: string };

export interface MediaControls {
  readonly state: MediaState | null;
  readonly onLoad?: () => void;
}

/** Null until the sound is asked for. */
export type AudioState =
  | { readonly status: 'loading' }
  | { readonly status: 'ready'; readonly url: string }
  | { readonly status: 'error'; readonly message: string };

export interface AudioControls {
  readonly state: AudioState | null;
  readonly onLoad?: (resource: ResourceActions) => void;
}
