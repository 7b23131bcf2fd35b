import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { isRecord } from '../../common/server/answers.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { onAccountChange } from '../store.ts';
import { normalizeSpeakerBindings, normalizeSpeakerNames } from '../transcript/transcript-page.ts';

/** Who the speakers of listening chats are, kept for a short while for the whole page, and the news of every change. */

/** The person that a speaker was found to be. */
export interface SpeakerBinding {
  readonly labelId: string;
  readonly displayName: string | null;
}

export type SpeakerChatStatus = 'active' | 'closed' | null;

export interface SpeakerBindingsSnapshot {
  /** Tells whether the chat's names have changed since the read began. */
  readonly epoch: number;
  readonly chatStatus: SpeakerChatStatus;
  /** By the labels that the recogniser gives to speakers. */
  readonly bindings: ReadonlyMap<string, SpeakerBinding>;
}

/** A speaker was given a name, or lost it: then `labelId` is null. */
export interface SpeakerBindingMutation {
  readonly chatId: number;
  readonly asrLabel: string;
  /** Only where the one paragraph was meant. */
  readonly segmentId?: string;
  readonly labelId: string | null;
  readonly displayName: string | null;
}

// Changes

const mutations = new Listeners<[SpeakerBindingMutation]>((failure) =>
  console.error('A listener to the names of speakers failed:', failure),
);

export const publishSpeakerBindingMutation = (mutation: SpeakerBindingMutation): void => mutations.emit(mutation);

/** Hears of every name that this page gives or takes. */
export const subscribeSpeakerBindingMutations = (listener: (mutation: SpeakerBindingMutation) => void): Disposer => mutations.add(listener);

// What is known

const KEPT_MS = 30_000;

interface Entry {
  readonly epoch: number;
  readonly read: Promise<SpeakerBindingsSnapshot>;
  readonly expiresAt: number;
}

const bindingsByChat = new Map<number, Entry>();
/** The epochs of chats since the names of all were last dropped. */
const epochByChat = new Map<number, number>();
let baselineEpoch = 0;
let nextEpoch = 1;

export const currentBindingEpoch = (chatId: number): number => epochByChat.get(chatId) ?? baselineEpoch;

export const isCurrentSpeakerBindingsSnapshot = (chatId: number, { epoch }: SpeakerBindingsSnapshot): boolean =>
  epoch === currentBindingEpoch(chatId);

/** Drops what is known of the chat, or of all. Reads that have begun are out of date from now on. */
export function invalidateSpeakerBindings(chatId?: number): void {
  const epoch = nextEpoch++;
  if (chatId === undefined) {
    baselineEpoch = epoch;
    epochByChat.clear();
    bindingsByChat.clear();
  } else {
    epochByChat.set(chatId, epoch);
    bindingsByChat.delete(chatId);
  }
}

onAccountChange(() => invalidateSpeakerBindings());

/** Never fails: a read that does knows nobody, and the next one asks again. */
export function loadSpeakerBindings(chatId: number): Promise<SpeakerBindingsSnapshot> {
  const known = bindingsByChat.get(chatId);
  if (known && known.expiresAt > Date.now()) return known.read;
  if (known) invalidateSpeakerBindings(chatId);
  const epoch = currentBindingEpoch(chatId);
  const read = readSpeakerBindings(chatId, epoch);
  bindingsByChat.set(chatId, { epoch, read, expiresAt: Date.now() + KEPT_MS });
  return read;
}

async function readSpeakerBindings(chatId: number, epoch: number): Promise<SpeakerBindingsSnapshot> {
  try {
    const artifact = await zeluServerSdk.chat.listeningArtifactSelection(chatId, { include: ['chat', 'speaker_identity'] });
    return { epoch, chatStatus: speakerChatStatus(artifact.chat), bindings: speakerBindingsOfTranscript(artifact.transcript) };
  } catch {
    if (bindingsByChat.get(chatId)?.epoch === epoch) bindingsByChat.delete(chatId);
    return { epoch, chatStatus: null, bindings: new Map() };
  }
}

export interface SpeakerBindingState {
  readonly chatStatus: SpeakerChatStatus;
  readonly binding: SpeakerBinding | null;
}

/** Reads again when the names have changed since the read began. */
export async function loadSpeakerBindingState(chatId: number, asrLabel: string): Promise<SpeakerBindingState> {
  for (;;) {
    const snapshot = await loadSpeakerBindings(chatId);
    if (!isCurrentSpeakerBindingsSnapshot(chatId, snapshot)) continue;
    return { chatStatus: snapshot.chatStatus, binding: snapshot.bindings.get(asrLabel) ?? null };
  }
}

/** What the record of a listening chat says. */
export function speakerChatStatus(chat: unknown): SpeakerChatStatus {
  const status = isRecord(chat) ? chat.status : undefined;
  return status === 'active' || status === 'closed' ? status : null;
}

/** The persons behind the speakers of a transcript, as the server sends it. */
export function speakerBindingsOfTranscript(transcript: unknown): Map<string, SpeakerBinding> {
  const { speakers, speaker_bindings }: Record<string, unknown> = isRecord(transcript) ? transcript : {};
  const names = normalizeSpeakerNames(speakers);
  const persons = [...normalizeSpeakerBindings(speaker_bindings)];
  return new Map(persons.map(([asrLabel, labelId]) => [asrLabel, { labelId, displayName: names.get(asrLabel) ?? null }]));
}
