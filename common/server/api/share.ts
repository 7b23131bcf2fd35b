import type { ShareRequest } from '../../share-links.ts';
import { answer, area, args, fields, post, request } from '../area.ts';
import type { RequestOptions } from '../http-client.ts';
import { pathSegment } from '../url.ts';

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

export interface RoutineSharePreview {
  /** Names the copy for which a link is made. */
  readonly snapshot_id: string;
  readonly snapshot: RoutineSnapshot;
  readonly shared: boolean;
  /** What the routine is shared by already. It shows this very copy. */
  readonly existing_link: RoutineShareLink | null;
}

/** How somebody stands who has a link. */
export interface SharedRoutineRecipient {
  /** "added" where the routine is among their own. */
  readonly routine_status: string;
  readonly added_routine_id?: string;
  /** The chat in which the routine is still to be told what to look for. */
  readonly chat_id?: number;
}

export interface SharedRoutine {
  readonly type: string;
  readonly snapshot: RoutineSnapshot;
  readonly recipient: SharedRoutineRecipient;
}

/** Public links, on the API server. */
export class ShareApi extends area({
  create: post('/share/create', request<ShareRequest>(), answer<{ readonly path?: string } | null>),
  previewRoutine: post('/share/routine/preview', fields<[routineId: string]>('routine_id'), answer<RoutineSharePreview>),
  createRoutineLink: post(
    '/share/create',
    args(1, (snapshotId: string) => ({ type: 'routine', snapshot_id: snapshotId })),
    answer<RoutineShareLink>,
  ),
  enableRoutine: post('/share/routine/chat', fields<[token: string]>('token'), answer<SharedRoutineRecipient>),
}) {
  async open(token: string, options?: RequestOptions): Promise<SharedRoutine> {
    return this.http.get(`/share/${pathSegment(token)}`, {}, options);
  }

  /** Ends all links to the routine. */
  async stopRoutine(routineId: string, options?: RequestOptions): Promise<{ readonly shared: boolean }> {
    return this.http.delete(`/share/routine/${pathSegment(routineId)}`, {}, options);
  }
}
