/** What documents of office programs hold, in the form in which Zelu shows it. */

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

export interface SlideDeck {
  readonly slides: readonly PreviewSlide[];
  /** Slides or lines were left out. */
  readonly truncated: boolean;
}
