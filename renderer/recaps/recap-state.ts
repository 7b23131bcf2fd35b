import type { RecapTranscriptRow } from './transcript-rows.ts';

export type LoadState = 'loading' | 'ready' | 'error';

export interface RecapTranscript {
  readonly status: LoadState;
  /** One stretch of the transcript, the oldest paragraph first. */
  readonly segments: readonly RecapTranscriptRow[];
  /** How many paragraphs the whole transcript has. */
  readonly total: number;
  /** There are more paragraphs: later ones where the transcript is read from its start, else older ones. */
  readonly hasMore: boolean;
  readonly loadingMore: boolean;
  /** The session is being recorded. */
  readonly live: boolean;
}

/** What pages read of a recap. */
export interface RecapStoreState {
  readonly transcript: RecapTranscript;
}

/** "skipped" when there was nothing to load, or the answer no longer mattered. */
export type PageLoad = { readonly status: 'loaded'; readonly addedRows: number } | { readonly status: 'failed' | 'skipped' };
