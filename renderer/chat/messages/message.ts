import { type JsonRecord, parseRecord, withoutAbsent } from '../../../common/loose-values.ts';
import { type ChatMessage, type ChatMessageSource, ChatMessageSourceKind, PENDING_PREFIX } from '../../../common/services/chat/chat.ts';
import { normalizeLegacyListeningRecapArtifacts } from '../../content/cards/model/card-references.ts';
import { agentCardsToLocal, type LocalCard } from '../../content/cards/model/local-card.ts';
import type { MessageRefer, RoutineAttribution } from '../../workspace/chat-records.ts';
import type { MessageAttachment } from './attachments.ts';
import { messageReference } from './refer.ts';
import { type ReasoningTrace, traceFromChatMessage } from './trace.ts';

/** One message as the conversation draws it, stored or only in this page. Times are in milliseconds. */
export interface ChatMessageVM {
  readonly key: string;
  readonly msgId: string;
  readonly role: 'user' | 'assistant';
  readonly text: string;
  /** The text still grows. */
  readonly isStreaming: boolean;
  /** Says that the run before it failed. */
  readonly isError: boolean;
  /** On its way, or in the place of what is still to come. */
  readonly pending: boolean;
  readonly trace?: ReasoningTrace;
  /** The trace belongs to the run that goes. */
  readonly traceActive?: boolean;
  readonly cards: readonly LocalCard[];
  readonly attachments?: readonly MessageAttachment[];
  readonly refer?: MessageRefer;
  /** The routine whose message it is. */
  readonly sidekick?: RoutineAttribution;
  readonly source?: RoutineSource;
  readonly listening?: { readonly listeningId: string; readonly title: string; readonly startedAt?: number };
  readonly isListeningClue?: boolean;
  readonly createdAt: number;
}

/** What made a routine write. */
export interface RoutineSource {
  readonly kind: 'asked' | 'runRequested' | 'instructionsEdited' | 'listening' | 'triggered' | 'manual';
  readonly fromChatId?: number;
  readonly fromChatType: string;
  readonly fromChatTitle: string;
  readonly listeningId?: string;
  readonly listeningTitle?: string;
  readonly triggerKind?: string;
  readonly triggerText?: string;
  readonly typed: boolean;
}

// Messages of this page alone

export const LOCAL_SENT_MESSAGE_KEY = 'local-sent-message';

export interface SentMessageInput {
  readonly text: string;
  readonly refer?: MessageRefer;
  readonly optimisticAttachments: readonly MessageAttachment[];
}

/** The user's bubble until the service shows its own. */
export function createSentMessage({ text, refer, optimisticAttachments }: SentMessageInput): ChatMessageVM {
  return {
    key: LOCAL_SENT_MESSAGE_KEY,
    msgId: LOCAL_SENT_MESSAGE_KEY,
    role: 'user',
    text,
    isStreaming: false,
    isError: false,
    pending: true,
    cards: [],
    ...(optimisticAttachments.length > 0 && { attachments: [...optimisticAttachments] }),
    ...(refer && { refer }),
    createdAt: Date.now(),
  };
}

let errorCount = 0;

export function createErrorMessage(text: string): ChatMessageVM {
  errorCount = (errorCount + 1) % 1_000_000;
  const createdAt = Date.now();
  const key = `local-error-${createdAt}-${errorCount}`;
  return { key, msgId: key, role: 'assistant', text, isStreaming: false, isError: true, pending: false, cards: [], createdAt };
}

// Stored messages

export interface MessageState {
  readonly streaming: boolean;
  /** The message belongs to the run that goes; as `streaming` without it. */
  readonly runActive?: boolean;
  readonly attachments?: readonly MessageAttachment[];
}

export function sdkChatMessageToVM(message: ChatMessage, { streaming, runActive = streaming, attachments }: MessageState): ChatMessageVM {
  const { id, system, listening } = message;
  const createdAt = message.createAt * 1000;
  return withoutAbsent({
    key: id,
    msgId: id,
    role: message.role === 'user' ? 'user' : 'assistant',
    text: message.text,
    isStreaming: streaming,
    isError: false,
    pending: id.startsWith(PENDING_PREFIX),
    trace: traceFromChatMessage(message, createdAt, runActive),
    traceActive: runActive,
    cards: normalizeLegacyListeningRecapArtifacts(agentCardsToLocal(parseCards(message.cardsJson), id), system?.status),
    attachments: attachments?.length ? [...attachments] : undefined,
    refer: messageReference(message.refer),
    sidekick: sidekickFromChatMessage(message),
    source: routineSource(message.source),
    listening: listening && {
      listeningId: listening.listeningId,
      title: listening.title,
      ...(listening.startedAt > 0 && { startedAt: listening.startedAt * 1000 }),
    },
    isListeningClue: Boolean(system?.collapseKey),
    createdAt,
  } as const);
}

/** A text that is no record leaves an empty one in its place, so that the cards after it keep their ids. */
const parseCards = (texts: readonly string[]): JsonRecord[] => texts.map((text) => parseRecord(text) ?? {});

const SOURCE_KINDS: Readonly<Record<number, RoutineSource['kind'] | undefined>> = {
  [ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_ASKED]: 'asked',
  [ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_RUN_REQUESTED]: 'runRequested',
  [ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_INSTRUCTIONS_EDITED]: 'instructionsEdited',
  [ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_LISTENING]: 'listening',
  [ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_TRIGGERED]: 'triggered',
  [ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_MANUAL]: 'manual',
};

export function routineSource(source: ChatMessageSource | undefined): RoutineSource | undefined {
  const kind = source && SOURCE_KINDS[source.kind];
  if (!kind) return undefined;
  const fromChatId = Number(source.fromChatId);
  return withoutAbsent({
    kind,
    fromChatId: Number.isSafeInteger(fromChatId) && fromChatId > 0 ? fromChatId : undefined,
    fromChatType: source.fromChatType,
    fromChatTitle: source.fromChatTitle,
    listeningId: source.listeningId || undefined,
    listeningTitle: source.listeningTitle || undefined,
    triggerKind: source.triggerKind || source.trigger || undefined,
    triggerText: source.triggerText || undefined,
    typed: source.typed,
  });
}

/** The routine that wrote the message, else the one that it addresses. */
export function sidekickFromChatMessage({ system, sidekickIntent }: Pick<ChatMessage, 'system' | 'sidekickIntent'>) {
  const author = attribution(system?.sidekickId, system?.sidekickName);
  return author?.id && author.name ? author : attribution(sidekickIntent?.sidekickId, sidekickIntent?.name);
}

function attribution(id = '', name = ''): RoutineAttribution | undefined {
  const found = withoutAbsent({ id: id.trim() || undefined, name: name.trim() || undefined });
  return found.id || found.name ? found : undefined;
}

/** The one routine that all messages belong to, as far as they name any. */
export function routineFromChatMessages(messages: readonly Pick<ChatMessageVM, 'sidekick'>[]): Required<RoutineAttribution> | undefined {
  let routine: Required<RoutineAttribution> | undefined;
  for (const { sidekick } of messages) {
    if (!sidekick) continue;
    const { id, name } = sidekick;
    if (!id || !name || (routine && routine.id !== id)) return undefined;
    routine = { id, name };
  }
  return routine;
}
