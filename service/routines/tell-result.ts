import { type ChatMessage, ChatMessageSource, ChatMessageSourceKind } from '../../common/services/chat/message.ts';
import { todoCards } from '../assistant/todo-card.ts';
import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { type Output, runIdOf } from './outputs.ts';
import type { ActiveRoutine } from './routines.ts';
import type { Run } from './runs.ts';

/** How a routine tells something in its own chat, unasked. All of it is written within the write of the caller. */

type Sources = Pick<ServiceContext, 'broker' | 'chats' | 'conversations' | 'routines'>;

/** Opens the chat in which a routine tells it. */
export const routineAddress = (id: string): string => `zelu://sidekick?${new URLSearchParams({ id })}`;

export interface Telling {
  readonly chat: Chat;
  readonly routine: Pick<ActiveRoutine, 'id' | 'triggerText'>;
  /** What has made it speak: its time, or something that happened. */
  readonly triggerKind: 'schedule' | 'event';
}

/** Answers the message. What is no news doesn't make the chat unread. */
export function tell(
  { chat, routine: { id, triggerText }, triggerKind }: Telling,
  { text, cardsJson = [] }: Partial<ChatMessage>,
  { broker, chats, conversations }: Sources,
  isNews = true,
): ChatMessage {
  const source = ChatMessageSource.create({
    kind: ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_TRIGGERED,
    viaRoutineId: id,
    triggerKind,
    triggerText,
  });
  const message = chats.messages.say(chat, { text, cardsJson, source }, isNews);
  broker.afterCommit(() => conversations.show(chat, message));
  return message;
}

/** The cards for the to-dos that a run tells of. */
export const cardsOfTodos = (todos: readonly string[], { id }: Run): string[] =>
  todoCards(todos, `run-${id}`).map((card) => JSON.stringify(card));

interface Result {
  readonly message: Partial<ChatMessage>;
  /** What lists of results show of it. */
  readonly words: string;
  /** The file that holds all of it, where it is long. */
  readonly file?: string | undefined;
  /** When it was found, in seconds, where that isn't now. */
  readonly time?: number | undefined;
  /** What the user has already been told makes nothing unread. */
  readonly isNews?: boolean;
}

/** Tells what a run has found, and keeps it among the routine's results. */
export function tellResult(telling: Telling, run: Run, { message, words, file, time, isNews = true }: Result, sources: Sources): Output {
  const { broker, routines } = sources;
  const { id } = tell(telling, message, sources, isNews);
  const output = routines.outputs.addOfRun(run, words, Number(id), file, time);
  if (!isNews) routines.outputs.change(output, { is_viewed: 1 });
  const { account, planned_at: triggeredAt } = run;
  const ready = { runId: runIdOf(output), outputId: String(output.id), outputType: 'message', triggeredAt, createdAt: output.created_at };
  broker.emit(account, 'sidekick', 'outputReady', telling.routine.id, ready);
  return output;
}
