import type { RecapTranscriptRow } from '../transcript/transcript-rows.ts';
import type { RecapContentRef, RecapShell, RecapTodo } from './cards/recap-data.ts';
import type { FishboneGroup } from './fishbone-groups.ts';
import type { EpisodeItemIds, EpisodeWindow } from './recap-timeline.ts';

/** What pages read of a recap. Nothing in it is ever changed in place. */
export interface RecapStoreState {
  readonly content: RecapContent;
  /** The summary as a tree. */
  readonly fishbone: { readonly status: LoadState; readonly groups: readonly FishboneGroup[] };
  readonly transcript: RecapTranscript;
  /** Names what there is to read, as soon as there is something. */
  readonly viewedContent: RecapContentRef | null;
  /** The recap's own title; null while it has none. */
  readonly tabHeadline: string | null;
  /** The part of the session that an episode's recap covers; null for a session's. */
  readonly episodeWindow: EpisodeWindow | null;
  /** The tasks and to-dos that an episode's recap names, where it has such lists. */
  readonly episodeItemIds: EpisodeItemIds | null;
  /** When what the recap covers ended, in milliseconds. */
  readonly shellEndMs: number | null;
}

export type LoadState = 'loading' | 'ready' | 'error';

/** The recap's text and lists. Texts are trimmed, and empty where there is none. */
export interface RecapContent {
  /** "error" also when the service couldn't write the recap. */
  readonly status: LoadState;
  readonly header: RecapHeader;
  /** How far the service is with the recap; null while none is known. */
  readonly shellStatus: RecapShell['status'] | null;
  readonly summary: string;
  /** Markdown. */
  readonly body: string;
  readonly insights: string;
  /** "substantive" when enough was said. */
  readonly contentState: string;
  readonly conclusions: readonly string[];
  readonly todos: readonly RecapTodo[];
  readonly topics: RecapShell['topics'];
  readonly nextSteps: readonly string[];
  readonly taskIds: readonly string[];
}

export interface RecapHeader {
  /** Never empty. */
  readonly title: string;
  /** When the session was and how long it took, one text each. */
  readonly meta: readonly string[];
  /** The summary can be read once it is "ready". */
  readonly phase: 'live' | 'processing' | 'ready';
}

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

/** "skipped" when there was nothing to load, or the answer no longer mattered. */
export type PageLoad = { readonly status: 'loaded'; readonly addedRows: number } | { readonly status: 'failed' | 'skipped' };

/** What an edit of a recap has just saved. */
export interface SavedRecapText {
  readonly title: string;
  readonly summary: string;
  readonly body: string;
}
