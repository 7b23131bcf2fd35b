/** The contents of a file, read and ready to be drawn. */

export interface TableSheet {
  readonly name: string;
  /** The first one is the header. Rows have as many cells as they hold. */
  readonly rows: readonly (readonly string[])[];
  /** Those of the whole sheet. */
  readonly totalRows: number;
  /** There are more rows, or more cells in one of them. */
  readonly truncated: boolean;
}

export interface PreviewSlide {
  /** Counts from 1. */
  readonly index: number;
  readonly title?: string;
  readonly lines: readonly string[];
}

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
  | { readonly kind: 'slides'; readonly slides: readonly PreviewSlide[]; readonly truncated: boolean };

export interface LoadedFileMedia {
  readonly content: FileMediaContent;
  /** Whoever keeps the content releases this when it goes. */
  readonly objectUrl: string | null;
}
