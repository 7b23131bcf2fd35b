import type { ChatMessageVM, RoutineSource } from '../messages/message.ts';
import type { TraceStep } from '../messages/trace.ts';

/**
 * The conversation as it is read: a turn for each question and one for each answer. An answer can come in several
 * messages (its thinking, its tools, its texts), and messages from other chats only show where an answer came from.
 */

export interface FeedTurn {
  readonly key: string;
  /** Exactly one in a turn of the user. */
  readonly messages: readonly ChatMessageVM[];
  /** Where an answer comes from that nobody asked for here. */
  readonly source?: RoutineSource;
  /** The listening whose section this answer opens. */
  readonly divider?: ChatMessageVM['listening'];
  /** The section in which the answer stands. A section never ends but by the next one. */
  readonly sectionListeningId?: string;
}

export interface FeedTurns {
  readonly turns: readonly FeedTurn[];
  /** Belongs to the next answer that can be seen. */
  readonly pendingSource?: RoutineSource;
}

export const chatMessageHasBody = ({ text, cards }: Pick<ChatMessageVM, 'text' | 'cards'>): boolean =>
  text.trim() !== '' || cards.length > 0;

/** The stored message of which this one is a part. What only this page knows has none. */
export const chatServerMessageId = ({ msgId }: Pick<ChatMessageVM, 'msgId'>): string | undefined =>
  /^(?:(?:tools:|thinking:)?(\d+)|(?:segment:)?(\d+):\d+)$/.exec(msgId)?.slice(1).find(Boolean);

const isLive = ({ traceActive, isStreaming }: ChatMessageVM) => traceActive === true || isStreaming;

/** The messages that are one question or one answer. Each is compared with the first. */
function groupsOf(messages: readonly ChatMessageVM[]): ChatMessageVM[][] {
  const groups: ChatMessageVM[][] = [];
  for (const message of messages) {
    const group = groups.at(-1);
    const first = group?.[0];
    if (first && belongsTo(first, message)) group.push(message);
    else groups.push([message]);
  }
  return groups;
}

function belongsTo(first: ChatMessageVM, next: ChatMessageVM): boolean {
  if (first.role === 'user' || next.role !== first.role) return false;
  const id = chatServerMessageId(first);
  return (id !== undefined && id === chatServerMessageId(next)) || (isLive(first) && isLive(next));
}

const firstOf = <Key extends 'source' | 'listening'>(group: readonly ChatMessageVM[], key: Key): ChatMessageVM[Key] =>
  group.find((message) => message[key])?.[key];

/** `chatId` is the chat that is shown; what came from there needs no source. */
export function chatFeedTurns(messages: readonly ChatMessageVM[], chatId: number | null | undefined): FeedTurns {
  const turns: FeedTurn[] = [];
  let pendingSource: RoutineSource | undefined;
  let section: string | undefined;
  for (const group of groupsOf(messages)) {
    const [first] = group as [ChatMessageVM];
    const named = firstOf(group, 'source');
    const own = named?.fromChatId !== undefined && named.fromChatId === chatId ? undefined : named;
    if (first.role === 'user') {
      const isRelayed = own !== undefined && (own.kind === 'instructionsEdited' || own.fromChatId !== undefined);
      pendingSource = isRelayed ? own : undefined;
      if (!isRelayed) turns.push({ key: first.key, messages: group });
      continue;
    }
    const source = own ?? pendingSource;
    const hasBody = group.some(chatMessageHasBody);
    // An answer that is only thought of so far shows its source above the thinking.
    pendingSource = hasBody ? undefined : source;
    if (!hasBody && !group.some(isLive)) continue;
    const listening = firstOf(group, 'listening');
    const isAsked = source?.kind === 'asked' || source?.kind === 'runRequested';
    const divider = listening && !isAsked && listening.listeningId !== section ? listening : undefined;
    section = divider?.listeningId ?? section;
    const id = chatServerMessageId(first);
    turns.push({
      key: id === undefined ? first.key : `${first.role}:${id}`,
      messages: group,
      ...(source && { source }),
      ...(divider && { divider }),
      ...(section !== undefined && { sectionListeningId: section }),
    });
  }
  return { turns, ...(pendingSource && { pendingSource }) };
}

/** What the assistant did so far for the answer that it is working on. */
export function latestReasoningSteps(turns: readonly FeedTurn[]): readonly TraceStep[] | undefined {
  const activeIndex = turns.findLastIndex(({ messages }) => messages.some((message) => message.role === 'assistant' && isLive(message)));
  const active = turns[activeIndex];
  if (!active) return undefined;
  const conversationOf = ({ messages }: FeedTurn) => messages[0]?.listening?.listeningId;
  const isOfConversation = (turn: FeedTurn) => conversationOf(turn) === conversationOf(active);
  const question = turns.findLastIndex((turn) => turn.messages[0]?.role === 'user' && isOfConversation(turn));
  // A newer question waits, and this is still the answer to an earlier one.
  if (question > activeIndex) return undefined;
  const reply = question >= 0 && !active.source ? turns.slice(question + 1).filter(isOfConversation) : [active];
  return reply.flatMap(({ messages }) => messages).flatMap(({ trace }) => trace?.steps ?? []);
}
