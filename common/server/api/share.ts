import type { ShareRequest } from '../../share-links.ts';
import { answer, area, post, request } from '../area.ts';

/** Public links, on the API server. */
export class ShareApi extends area({
  create: post('/share/create', request<ShareRequest>(), answer<{ readonly path?: string } | null>),
}) {}

/** What others see of a shared routine: nothing that says whose it is. */
export interface RoutineSnapshot {
  readonly name: string;
  readonly tagline: string;
  /** A glyph's name. */
  readonly icon: string;
  readonly icon_url: string;
  /** When it runs, in words; empty for one that runs while the user listens. */
  readonly trigger_text: string;
  /** What it does, and the words that it looks for. */
  readonly reads: string;
  /** What it could bring. All people and events in them are made up. */
  readonly samples: readonly { readonly kind: string; readonly when: string; readonly markdown: string; readonly image_url: string }[];
}

export interface RoutineShareLink {
  readonly share_url: string;
}

/** Answers "POST /share/routine/preview" with the `routine_id`. */
export interface RoutineSharePreview {
  /** Names the copy for which "POST /share/create" makes a link. */
  readonly snapshot_id: string;
  readonly snapshot: RoutineSnapshot;
  readonly shared: boolean;
  /** What the routine is shared by already. It shows this very copy. */
  readonly existing_link: RoutineShareLink | null;
}

/** How somebody stands who has a link: answers "POST /share/routine/chat" with its `token`. */
export interface SharedRoutineRecipient {
  /** "added" where the routine is among their own. */
  readonly routine_status: string;
  readonly added_routine_id?: string;
  /** The chat in which the routine is still to be told what to look for. */
  readonly chat_id?: number;
}

/** Answers "GET /share/" and the token. */
export interface SharedRoutine {
  readonly type: string;
  readonly snapshot: RoutineSnapshot;
  readonly recipient: SharedRoutineRecipient;
}
