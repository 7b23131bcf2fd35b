import { ERROR_SPEAKER_CHANGED, ERROR_SPEAKER_UNNAMED, ZeluApiError } from '../../common/server/errors.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { UNKNOWN_SPEAKER } from '../../common/speakers.ts';
import {
  invalidateSpeakerBindings,
  loadSpeakerBindingState,
  publishSpeakerBindingMutation,
  type SpeakerBinding,
} from './speaker-bindings.ts';
import type { AssignTarget } from './speaker-targets.ts';

/** Gives speakers a name, and takes it from them. */

export interface SpeakerWrite {
  readonly chat_id: number;
  readonly asr_label: string;
  readonly segment_id?: string;
  /** The same one for each attempt at the same write. */
  readonly idempotency_key: string;
}

export interface AssignSpeakerInput extends SpeakerWrite {
  readonly target: AssignTarget;
  /** The question that this answers, and its card. */
  readonly proposal_id?: string;
  readonly card_id?: string;
}

export interface AssignedSpeaker {
  readonly label_id: string;
  readonly display_name: string;
}

/** Who chooses a name can do nothing else meanwhile. A service that hangs mustn't keep the whole page so. */
const REQUEST = { timeoutMs: 20_000 };

const toWireTarget = (target: AssignTarget) => {
  if (target.kind === 'label') return { target_kind: 'manual_label', label_id: target.labelId };
  return target.kind === 'self' ? { target_kind: 'people_self' } : { target_kind: 'new_manual_label', display_name: target.displayName };
};

export async function assignSpeaker(input: AssignSpeakerInput): Promise<AssignedSpeaker> {
  const { chat_id, asr_label, idempotency_key, target, segment_id, proposal_id, card_id } = input;
  const label = asr_label.trim();
  if (!label || (label === UNKNOWN_SPEAKER && !segment_id)) throw new Error('Unknown assignment requires a server segment key');
  const request = {
    ...{ chat_id, asr_label, idempotency_key, target: toWireTarget(target) },
    ...(proposal_id && card_id ? { proposal_id, card_id } : segment_id && { segment_id }),
  };
  const assigned = (await zeluServerSdk.chat.assignListeningSpeaker(request, REQUEST)) as unknown as AssignedSpeaker;
  tell(input, { labelId: assigned.label_id, displayName: assigned.display_name });
  return assigned;
}

export async function unassignSpeaker(input: SpeakerWrite): Promise<void> {
  const { chat_id, asr_label, segment_id, idempotency_key } = input;
  const label = asr_label.trim();
  if (!label || (label === UNKNOWN_SPEAKER) !== Boolean(segment_id))
    throw new Error('Unknown unassignment requires a server segment key; others must omit it');
  const request = { chat_id, asr_label, ...(segment_id && { segment_id }), idempotency_key };
  try {
    await zeluServerSdk.chat.unassignListeningSpeaker(request, REQUEST);
  } catch (error) {
    if (!isSpeakerBindingAlreadyRemoved(error)) throw error;
  }
  tell(input, { labelId: null, displayName: null });
}

function tell({ chat_id, asr_label, segment_id }: SpeakerWrite, person: { labelId: string | null; displayName: string | null }): void {
  invalidateSpeakerBindings(chat_id);
  publishSpeakerBindingMutation({ chatId: chat_id, asrLabel: asr_label, ...(segment_id && { segmentId: segment_id }), ...person });
}

// Refusals

const hasCode = (error: unknown, code: number) => error instanceof ZeluApiError && error.code === code;

/** Says something when the speaker was named, or went away, while the user chose. */
export const speakerAssignmentConflictReason = (error: unknown): string | undefined =>
  hasCode(error, ERROR_SPEAKER_CHANGED) ? 'speaker_changed' : undefined;

const isSpeakerBindingAlreadyRemoved = (error: unknown): boolean => hasCode(error, ERROR_SPEAKER_UNNAMED);

export interface AssignmentConflict {
  readonly reason: string;
  /** Who the speaker is now, as the server says it. */
  readonly authoritativeBinding: SpeakerBinding | null;
}

/** Null when the write failed for another reason. */
export async function recoverSpeakerAssignmentConflict(
  error: unknown,
  chatId: number,
  asrLabel: string,
  segmentId?: string,
): Promise<AssignmentConflict | null> {
  const reason = speakerAssignmentConflictReason(error);
  if (!reason) return null;
  invalidateSpeakerBindings(chatId);
  const authoritativeBinding = segmentId ? null : (await loadSpeakerBindingState(chatId, asrLabel)).binding;
  return { reason, authoritativeBinding };
}

// Keys

export interface PendingWrite {
  readonly fingerprint: string;
  readonly key: string;
}

export const newIdempotencyKey = (prefix: string): string => `${prefix}:${crypto.randomUUID()}`;

/** The key of the choice that is pending for the speaker, or a new one for another choice. */
export function idempotencyKeyFor(pending: Map<string, PendingWrite>, scope: string, fingerprint: string, prefix: string): string {
  const known = pending.get(scope);
  if (known?.fingerprint === fingerprint) return known.key;
  const key = newIdempotencyKey(prefix);
  pending.set(scope, { fingerprint, key });
  return key;
}
