import type { SlideDeck, TableSheet } from '../../../common/documents/content.ts';

/** The contents of a file, read and ready to be drawn. */

export type FileMediaContent =
  | {
      readonly kind: 'html' | 'image' | 'video' | 'pdf';
      readonly url: string;
      /** Where the same address holds whatever the file does: another one when that has changed. */
      readonly revisionKey?: string;
    }
  | {
      readonly kind: 'text';
      readonly format: 'plain' | 'markdown' | 'code';
      readonly text: string;
      /** Only of code. */
      readonly language?: string;
      readonly truncated: boolean;
    }
  | { readonly kind: 'table'; readonly sheets: readonly TableSheet[] }
  | (SlideDeck & { readonly kind: 'slides' });

export interface LoadedFileMedia {
  readonly content: FileMediaContent;
  /** Whoever keeps the content releases this when it goes. */
  readonly objectUrl: string | null;
}
