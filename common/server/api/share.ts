import type { ShareRequest } from '../../share-links.ts';
import { answer, area, args, fields, post, request } from '../area.ts';
import type { RequestOptions } from '../http-client.ts';
import { pathSegment } from '../url.ts';

/** What others see of a shared routine. Nothing else of it leaves the account. */
export interface SharedRoutineSnapshot {
  readonly name?: string;
  readonly tagline?: string;
  readonly icon?: string;
  readonly icon_url?: string;
  readonly trigger_text?: string;
  readonly reads?: string;
  readonly samples?: readonly {
    readonly kind?: string;
    readonly when?: string;
    readonly markdown?: string;
    readonly image_url?: string;
  }[];
}

export interface ShareLinkRecord {
  readonly share_url?: string;
}

export interface RoutineSharePreview {
  /** Names this very copy: a link is made for it, and for no later one. */
  readonly snapshot_id: string;
  readonly snapshot?: SharedRoutineSnapshot;
  readonly shared?: boolean;
  readonly existing_link?: ShareLinkRecord | null;
}

/** How the user stands to a shared routine: `routine_status` is "added" once it is theirs. */
export interface ShareRecipient {
  readonly routine_status?: string;
  readonly added_routine_id?: string;
  /** Where the rest is asked, when the copy alone makes no routine. */
  readonly chat_id?: number;
}

export interface SharedThing {
  readonly type?: string;
  readonly snapshot?: SharedRoutineSnapshot;
  readonly recipient?: ShareRecipient;
}

/** Public links, on the API server. */
export class ShareApi extends area({
  create: post('/share/create', request<ShareRequest>(), answer<{ readonly path?: string } | null>),
  previewRoutine: post('/share/routine/preview', fields<[routineId: string]>('routine_id'), answer<RoutineSharePreview>),
  createRoutineLink: post(
    '/share/create',
    args(1, (snapshotId: string) => ({ type: 'routine', snapshot_id: snapshotId })),
    answer<ShareLinkRecord>,
  ),
  enableRoutine: post('/share/routine/chat', fields<[token: string]>('token'), answer<ShareRecipient>),
}) {
  async open(token: string, options?: RequestOptions): Promise<SharedThing> {
    return this.http.get(`/share/${pathSegment(token)}`, {}, options);
  }

  /** Ends all links to the routine. */
  async stopRoutine(routineId: string, options?: RequestOptions): Promise<{ readonly shared?: boolean }> {
    return this.http.delete(`/share/routine/${pathSegment(routineId)}`, {}, options);
  }
}
