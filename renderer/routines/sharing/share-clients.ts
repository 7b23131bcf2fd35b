import { asWord } from '../../../common/loose-values.ts';
import type { RoutineSnapshot } from '../../../common/server/api/share.ts';
import { ERR_SHARE_TARGET_INVALID, ERROR_SHARE_GONE, isApiError, type ZeluApiError } from '../../../common/server/errors.ts';
import { zeluApiSdk } from '../../../common/server/runtime.ts';
import { SAMPLE_KINDS, type SidekickEntry, type SidekickTemplateSample } from '../models.ts';
import { noteRoutineShared } from './shared-routines.ts';

/** Links that give a cleaned copy of a routine away, and what others do with them. */

const WRITE_TIMEOUT_MS = 15_000;
/** The service reads the whole routine first. */
const PREVIEW_TIMEOUT_MS = 60_000;
const ENABLE_TIMEOUT_MS = 60_000;

/** What everybody sees who has a link. */
export interface RoutineCopy {
  readonly name: string;
  readonly tagline: string;
  readonly icon: string;
  readonly iconUrl: string;
  readonly triggerText: string;
  readonly reads: string;
  readonly samples: readonly SidekickTemplateSample[];
}

export interface RoutinePreview extends RoutineCopy {
  /** Names this very copy: a link is made for it, and for no later one. */
  readonly snapshotId: string;
  readonly shared: boolean;
  readonly link: RoutineLink | null;
}

export interface RoutineLink {
  readonly url: string;
}

export interface SharedRoutineCopy extends RoutineCopy {
  /** The user's own routine that was made of it. */
  readonly addedSidekickId: string | null;
}

/** What has become of a copy: a routine, or a chat that asks for what is missing. */
export type EnabledRoutine = { readonly kind: 'added'; readonly sidekickId: string } | { readonly kind: 'chat'; readonly chatId: number };

/** The copy for which a link was wanted isn't what would be shared now. */
export class RoutineShareStaleError extends Error {
  override readonly name = 'RoutineShareStaleError';
}

/** The link leads nowhere any more, or to something else. */
export class SharedRoutineUnavailableError extends Error {
  override readonly name = 'SharedRoutineUnavailableError';
}

function copyFrom(snapshot: Partial<RoutineSnapshot> = {}): RoutineCopy {
  const { name = '', tagline = '', icon = '', icon_url = '', trigger_text = '', reads = '', samples } = snapshot;
  return { name, tagline, icon, iconUrl: icon_url, triggerText: trigger_text, reads, samples: samplesFrom(samples) };
}

const samplesFrom = (samples: RoutineSnapshot['samples'] = []): SidekickTemplateSample[] =>
  samples.flatMap(({ kind, when = '', markdown = '', image_url = '' }) => {
    const text = markdown.trim();
    return text ? [{ kind: asWord(kind, SAMPLE_KINDS) ?? 'message', when, markdown: text, imageUrl: image_url }] : [];
  });

const failureOf = (error: unknown): Partial<ZeluApiError> => (isApiError(error) ? (error as ZeluApiError) : {});

function isLinkGone(error: unknown): boolean {
  const { status = 0, code } = failureOf(error);
  return [404, 410].includes(status) || code === ERROR_SHARE_GONE;
}

function refuseGoneLink(error: unknown): never {
  throw isLinkGone(error) ? new SharedRoutineUnavailableError('The link leads to no routine any more.', { cause: error }) : error;
}

export type RoutineShareApi = ReturnType<typeof createRoutineShareApi>;

/** For the owner of a routine. */
export const createRoutineShareApi = () => ({
  async preview({ id }: Pick<SidekickEntry, 'id'>): Promise<RoutinePreview> {
    const { snapshot_id, snapshot, shared, existing_link } = await zeluApiSdk.share.previewRoutine(id, { timeoutMs: PREVIEW_TIMEOUT_MS });
    const url = existing_link?.share_url;
    return { ...copyFrom(snapshot), snapshotId: snapshot_id, shared: shared ?? false, link: url ? { url } : null };
  },
  async createLink({ snapshotId }: Pick<RoutinePreview, 'snapshotId'>): Promise<RoutineLink> {
    try {
      const { share_url } = await zeluApiSdk.share.createRoutineLink(snapshotId, { timeoutMs: WRITE_TIMEOUT_MS });
      return { url: share_url };
    } catch (error) {
      if (failureOf(error).code !== ERR_SHARE_TARGET_INVALID) throw error;
      throw new RoutineShareStaleError('The routine has changed since.', { cause: error });
    }
  },
});

export type SharedRoutineApi = ReturnType<typeof createSharedRoutineApi>;

/** For somebody who has a link. */
export const createSharedRoutineApi = () => ({
  async open(token: string): Promise<SharedRoutineCopy> {
    const { type, snapshot, recipient } = await zeluApiSdk.share.open(token).catch(refuseGoneLink);
    if (type !== 'routine') throw new SharedRoutineUnavailableError(`The link leads to a ${type}.`);
    const isAdded = recipient?.routine_status === 'added';
    return { ...copyFrom(snapshot), addedSidekickId: (isAdded && recipient.added_routine_id) || null };
  },
  async enable(token: string): Promise<EnabledRoutine> {
    const answer = await zeluApiSdk.share.enableRoutine(token, { timeoutMs: ENABLE_TIMEOUT_MS }).catch(refuseGoneLink);
    const { routine_status, added_routine_id, chat_id } = answer;
    if (routine_status === 'added' && added_routine_id) return { kind: 'added', sidekickId: added_routine_id };
    if (typeof chat_id === 'number') return { kind: 'chat', chatId: chat_id };
    throw new Error('Enable returned neither a routine nor a Chat.');
  },
});

/** Ends all links to a routine. */
export async function stopSharingRoutine(routineId: string): Promise<void> {
  const { shared } = await zeluApiSdk.share.stopRoutine(routineId, { timeoutMs: WRITE_TIMEOUT_MS });
  noteRoutineShared(routineId, shared ?? false);
}
