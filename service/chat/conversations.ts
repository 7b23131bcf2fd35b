import { createLogger } from '../../common/logger.ts';
import { Status } from '../../common/service.ts';
import { StatusError } from '../../common/service-host.ts';
import {
  ChatComposerState,
  ChatMessage,
  type ChatMessageReference,
  type ChatMessageTool,
  ChatSendPhase,
  ChatSendStateChanged,
  type ChatSessionBatch,
  type ChatSessionDetails,
  type ChatSessionEvent,
  ChatSessionStatus,
  ChatSessionStatusChanged,
  PENDING_PREFIX,
  type SendChatMessageRequest,
  TOOLS_PREFIX,
} from '../../common/services/chat/chat.ts';
import type { Files } from '../files/files.ts';
import { drawRoutineCard, showsRoutine } from '../routines/routine-card.ts';
import type { Routines } from '../routines/routines.ts';
import type { Chat, Chats } from './chats.ts';
import { LAST_SORT_KEY, type RunOutcome, sortKey, titleOf } from './messages.ts';
import { type Draft, isBelow, PacedReply } from './paced-reply.ts';
import type { Assistant } from './reply.ts';

const logger = createLogger('service');

const PAGE_SIZE = 30;

const IDLE = ChatComposerState.create({ canSend: true });

/** The device that asks, and where it is. */
export interface Client {
  readonly id: string;
  readonly timezone: string;
}

export interface ConversationOptions {
  readonly chats: Chats;
  readonly files: Pick<Files, 'find'>;
  readonly routines: Pick<Routines, 'find' | 'referTo'>;
  readonly assistant: Assistant;
  /** The listening that a chat was made for. */
  readonly listeningOf?: (chat: Chat) => ChatMessage['listening'];
  /** Whether what a message from the home page is about still is as its sender has seen it. */
  readonly isThere?: (account: number, homeContent: string) => boolean;
  /** Test switches. */
  readonly takeFailure: () => boolean;
  readonly pace: () => number | undefined;
}

/** One answer that is on its way. It belongs to the service and goes on without any reader. */
interface Run {
  readonly chat: Chat;
  readonly client: string;
  readonly question: ChatMessage;
  readonly reply: PacedReply;
  /** The answer so far, as readers have it. Missing until its first words. */
  answer?: ChatMessage;
}

const changed = (message: ChatMessage): ChatSessionEvent => ({ kind: { $case: 'messageChanged', messageChanged: { message } } });
const removed = (id: string): ChatSessionEvent => ({ kind: { $case: 'messageRemoved', messageRemoved: { id } } });
const sendState = (state: Partial<ChatSendStateChanged>): ChatSessionEvent => ({
  kind: { $case: 'sendStateChanged', sendStateChanged: ChatSendStateChanged.create(state) },
});
const SENDING = sendState({ phase: ChatSendPhase.CHAT_SEND_PHASE_SENDING });
const ended = (outcome: string) => sendState({ phase: ChatSendPhase.CHAT_SEND_PHASE_COMPLETED, outcome });
const turnState = (turn?: Run): ChatSessionEvent => ({
  kind: {
    $case: 'serverTurnStateChanged',
    serverTurnStateChanged: {
      isRunning: turn !== undefined,
      turns: turn ? [{ messageId: turn.answer?.id ?? '', startedBy: '', fromChatId: '' }] : [],
      holdsSends: turn !== undefined,
    },
  },
});
export const sessionStatus = (status: number, message = ''): ChatSessionEvent => ({
  kind: { $case: 'statusChanged', statusChanged: ChatSessionStatusChanged.create({ status, message }) },
});

const composerOf = (run: Run | undefined): ChatComposerState =>
  run ? { canSend: false, stopToken: run.question.id, canStop: true } : IDLE;

/** While an answer grows, its tool calls are an item of their own above it. */
function draftOf({ answer }: Run): ChatMessage[] {
  if (!answer) return [];
  const { id, tools, text, cardsJson, createAt, listening } = answer;
  const calls = ChatMessage.create({ id: `${TOOLS_PREFIX}${id}`, role: 'assistant', tools, createAt, listening, sortKey: sortKey(id, 0) });
  return [...(tools.length > 0 ? [calls] : []), ...(text || cardsJson.length > 0 ? [{ ...answer, tools: [], textStreaming: true }] : [])];
}

/** A stored message. Its cards stand above its text, so those that belong below it are an item of their own. */
function whole(message: ChatMessage): ChatSessionEvent[] {
  const { id, role, cardsJson, createAt } = message;
  const below = cardsJson.filter(isBelow);
  if (below.length === 0) return [changed(message)];
  const rest = ChatMessage.create({ id: `${id}:1`, role, cardsJson: below, createAt, sortKey: sortKey(id, 2) });
  return [changed({ ...message, cardsJson: cardsJson.filter((card) => !isBelow(card)) }), changed(rest)];
}

/** Somebody who has a chat open, with what they have of it. */
class Reader {
  readonly chat: Chat;
  readonly client: string;
  readonly #routines: ConversationOptions['routines'];
  readonly #emit: (batch: ChatSessionBatch) => void;
  readonly #held = new Set<string>();
  /** Those of the held messages that show routines, whose state may change. */
  readonly #withRoutines = new Map<string, ChatMessage>();
  /** The oldest message that they have, if there are older ones. */
  #gap = '';

  constructor(chat: Chat, client: string, routines: ConversationOptions['routines'], emit: (batch: ChatSessionBatch) => void) {
    this.chat = chat;
    this.client = client;
    this.#routines = routines;
    this.#emit = emit;
  }

  tell(events: readonly ChatSessionEvent[], composer?: ChatComposerState, details?: ChatSessionDetails): void {
    if (events.length === 0 && !composer && !details) return;
    const told = events.map((event) => {
      if (event.kind?.$case === 'messageRemoved') this.#forget(event.kind.messageRemoved.id);
      const message = event.kind?.$case === 'messageChanged' ? event.kind.messageChanged.message : undefined;
      if (!message) return event;
      this.#held.add(message.id);
      const shown = this.#withRoutineStates(message);
      return message.id === this.#gap ? changed({ ...shown, gapToken: this.#gap }) : shown === message ? event : changed(shown);
    });
    this.#emit({ events: told, composer, details });
  }

  /** Tells a page of messages, which come with the newest first. `hasOlder` where there are more before them. */
  tellPage(page: readonly ChatMessage[], hasOlder: boolean, { events = [], composer, details }: Partial<ChatSessionBatch> = {}): void {
    this.#gap = hasOlder ? (page.at(-1)?.id ?? '') : '';
    this.tell([...page.toReversed().flatMap(whole), ...events], composer, details);
  }

  /** Tells what has become of a routine: on the cards that show it, and to its own chat. */
  tellRoutine(id: string): void {
    const messages = [...this.#withRoutines.values()].filter(({ cardsJson }) => cardsJson.some((card) => showsRoutine(card, id)));
    this.tell(messages.map(changed), undefined, this.chat.routine_id === id ? this.details : undefined);
  }

  /** Which routine the chat belongs to, if any. */
  get details(): ChatSessionDetails | undefined {
    const routineRef = this.#routines.referTo(this.chat);
    return routineRef && { routineRef };
  }

  #withRoutineStates(message: ChatMessage): ChatMessage {
    if (!message.cardsJson.some((card) => showsRoutine(card))) return message;
    this.#withRoutines.set(message.id, message);
    return { ...message, cardsJson: message.cardsJson.map((card) => drawRoutineCard(card, this.chat.account, this.#routines)) };
  }

  #forget(id: string): void {
    this.#held.delete(id);
    this.#withRoutines.delete(id);
  }

  hasGap(token: string): boolean {
    return this.#gap === token;
  }

  tellAllGone(): void {
    this.#gap = '';
    this.tell([...this.#held].map(removed));
  }
}

/** The chats that are open somewhere, and the answers that are on their way. */
export class Conversations {
  readonly #options: ConversationOptions;
  readonly #readers = new Map<number, Set<Reader>>();
  readonly #runs = new Map<number, Run>();

  constructor(options: ConversationOptions) {
    this.#options = options;
    options.chats.onDeleted((chat) => this.#clear(chat));
  }

  isResponding({ id }: Pick<Chat, 'id'>): boolean {
    return this.#runs.has(id);
  }

  /** Tells a reader what is there, how their last run stands, and from then on what changes. */
  open(chat: Chat, client: string, pageSize: number, emit: (batch: ChatSessionBatch) => void): () => void {
    const reader = new Reader(chat, client, this.#options.routines, emit);
    const readers = this.#readers.get(chat.id) ?? new Set();
    this.#readers.set(chat.id, readers.add(reader));

    const run = this.#runs.get(chat.id);
    // At least two: while an answer grows, it is told apart from the page.
    const [page, hasOlder] = this.#page(chat, Math.max(2, pageSize || PAGE_SIZE));
    const stored = page.filter(({ id }) => id !== run?.answer?.id);
    const lastOutcome = this.#options.chats.messages.lastOutcome(chat, client);
    const isOwn = run?.client === client;
    const events = [
      ...(run ? draftOf(run).map(changed) : []),
      sessionStatus(ChatSessionStatus.CHAT_SESSION_STATUS_READY),
      ...(isOwn ? [SENDING] : lastOutcome ? [ended(lastOutcome)] : []),
      ...(run && !isOwn ? [turnState(run)] : []),
    ];
    reader.tellPage(stored, hasOlder, { events, composer: composerOf(run), details: reader.details });
    return () => {
      readers.delete(reader);
      if (readers.size === 0 && this.#readers.get(chat.id) === readers) this.#readers.delete(chat.id);
    };
  }

  /** Tells older messages to those who miss them. A token that names no gap changes nothing. */
  loadOlder(chat: Chat, token: string): void {
    const first = this.#options.chats.messages.find(chat, token);
    if (!first) return;
    const [page, hasOlder] = this.#page(chat, PAGE_SIZE, Number(token));
    for (const reader of this.#readers.get(chat.id) ?? []) {
      if (reader.hasGap(token)) reader.tellPage([first, ...page], hasOlder);
    }
  }

  /** Stores the message and begins to answer it, or refuses it and changes nothing. */
  send(chat: Chat, client: Client, { text, refer, hiddenText = '' }: SendChatMessageRequest): boolean {
    const { chats } = this.#options;
    const isFollowed = [...(this.#readers.get(chat.id) ?? [])].some((reader) => reader.client === client.id);
    const hasReference = refer && [refer.resourceIds, refer.routineIds, refer.outputIds, refer.taskIds].some((ids) => ids.length > 0);
    if (this.#runs.has(chat.id) || !isFollowed || (text.trim() === '' && !hasReference)) return false;
    // A failure, other than a refusal, has the page offer what the home page shows now.
    if (refer?.homeContentJson && this.#options.isThere?.(chat.account, refer.homeContentJson) === false)
      throw new StatusError(Status.INVALID_ARGUMENTS);

    const title = this.#options.routines.referTo(chat)?.name || this.#titleFrom(chat, text, refer);
    const { question, isAgain, dropped } = chats.messages.ask(chat, client.id, { text, refer }, title);
    const reply: PacedReply = new PacedReply({ publish: (draft) => this.#grow(run, draft), pace: this.#options.pace });
    const run: Run = { chat, client: client.id, question, reply };
    this.#runs.set(chat.id, run);

    const placeholder = { ...question, id: `${PENDING_PREFIX}${question.id}`, sortKey: LAST_SORT_KEY };
    this.#tell(run, (isOwn) => (isOwn ? [SENDING, ...(isAgain ? [] : [changed(placeholder)])] : [turnState(run)]), composerOf(run));
    const arrived = [...(dropped ? [removed(dropped)] : []), changed(question)];
    this.#tell(run, (isOwn) => (isOwn ? [removed(placeholder.id), ...arrived] : arrived));
    void this.#answer(run, { chat, message: question, hiddenText, timezone: client.timezone });
    return true;
  }

  /** Adds a message that the assistant says by itself. */
  say(chat: Chat, message: Partial<Draft>): ChatMessage {
    const said = this.#options.chats.messages.say(chat, { ...message, listening: this.#options.listeningOf?.(chat) });
    this.show(chat, said);
    return said;
  }

  /** Replaces what a stored message holds, also where it is being read. */
  change(chat: Chat, message: ChatMessage): void {
    this.#options.chats.messages.change(message);
    this.show(chat, message);
  }

  /** Tells a message that was stored to those who read the chat. */
  show({ id }: Chat, message: ChatMessage): void {
    for (const reader of [...(this.#readers.get(id) ?? [])]) reader.tell(whole(message));
  }

  /** Tells those who read the chat that a message has gone. */
  hide(chat: Chat, id: string): void {
    const events = [id, `${id}:1`].map(removed);
    for (const reader of [...(this.#readers.get(chat.id) ?? [])]) {
      // It was the oldest that they have, by which they would ask for more.
      if (reader.hasGap(id)) reader.tellPage(...this.#page(chat, PAGE_SIZE, Number(id)), { events });
      else reader.tell(events);
    }
  }

  /** Tells all who see a routine what has become of it. */
  tellRoutine(account: number, id: string): void {
    for (const reader of [...this.#readers.values()].flatMap((readers) => [...readers])) {
      if (reader.chat.account === account) reader.tellRoutine(id);
    }
  }

  /** Stops the run of that token, or without one this client's own. */
  interrupt(chat: Chat, client: string, stopToken: string): void {
    const run = this.#runs.get(chat.id);
    if (run && (stopToken ? run.question.id === stopToken : run.client === client)) run.reply.stop();
  }

  /** Ends the answers to a user whose account has gone, with all that is still asked for them. */
  forget(account: number): void {
    for (const { chat } of [...this.#runs.values()]) if (chat.account === account) this.#clear(chat);
  }

  async #answer(run: Run, question: Parameters<Assistant['answer']>[0]): Promise<void> {
    let outcome: RunOutcome = 'success';
    try {
      if (this.#options.takeFailure()) throw new Error('The run failed as the control interface wants it');
      await Promise.race([this.#options.assistant.answer(question, run.reply).then(() => run.reply.end()), run.reply.stopped]);
    } catch (failure) {
      run.reply.stop(failure);
    }
    if (run.reply.failure) {
      logger.error('An answer failed:', run.reply.failure);
      outcome = 'error';
    } else if (run.reply.signal.aborted) {
      outcome = 'interrupted';
    }
    run.reply.stop();
    if (this.#runs.get(run.chat.id) === run) this.#settle(run, outcome);
  }

  /** One batch ends the run: the whole answer, how it went, and a composer that can send again. */
  #settle(run: Run, outcome: RunOutcome): void {
    const { chat } = run;
    const cardsBelow = outcome === 'success' ? run.reply.cardsBelow : [];
    const answer = run.answer && { ...run.answer, cardsJson: [...run.answer.cardsJson, ...cardsBelow] };
    const { chats } = this.#options;
    this.#runs.delete(chat.id);
    try {
      // Its account may have been deleted meanwhile.
      if (!chats.find(chat.account, chat.id)) return;
      chats.messages.settle(chat, run.client, run.question, outcome, answer);
    } catch (failure) {
      logger.error('The end of an answer could not be stored:', failure);
      outcome = 'error';
      chats.announce(chat);
    }
    const last = answer ? [removed(`${TOOLS_PREFIX}${answer.id}`), ...whole(answer)] : [];
    this.#tell(run, (isOwn) => [...last, isOwn ? ended(outcome) : turnState()], IDLE);
  }

  /** Stores what there is of the answer, and then tells it. */
  #grow(run: Run, draft: Draft): void {
    const old = run.answer;
    const content = { ...draft, listening: old ? old.listening : this.#options.listeningOf?.(run.chat) };
    run.answer = this.#options.chats.messages.keepDraft(run.chat, run.client, content, old);
    const isKnown = (tool: ChatMessageTool, index: number) => tool === old?.tools[index];
    const items = draftOf(run).filter(({ tools }) => tools.length === 0 || !tools.every(isKnown));
    this.#tell(run, (isOwn) => [...items.map(changed), ...(old || isOwn ? [] : [turnState(run)])]);
  }

  /** Whoever began the run hears more than the others. */
  #tell({ chat, client }: Run, eventsFor: (isOwn: boolean) => readonly ChatSessionEvent[], composer?: ChatComposerState): void {
    for (const reader of [...(this.#readers.get(chat.id) ?? [])]) reader.tell(eventsFor(reader.client === client), composer);
  }

  /** What a chat is called that begins with this message. */
  #titleFrom({ account }: Chat, text: string, refer: ChatMessageReference | undefined): string {
    // A skill's command says nothing of what the chat is about.
    const words = refer?.skillIds.length ? text.replace(/^\s*\/\S+/, '') : text;
    const file = this.#options.files.find(account, refer?.resourceIds[0] ?? '');
    return titleOf(words) || titleOf(refer?.quotedText ?? '') || titleOf(file?.name ?? '');
  }

  #clear(chat: Chat): void {
    const run = this.#runs.get(chat.id);
    this.#runs.delete(chat.id);
    run?.reply.stop();
    for (const reader of [...(this.#readers.get(chat.id) ?? [])]) reader.tellAllGone();
    if (run) this.#tell(run, (isOwn) => [isOwn ? ended('cancelled') : turnState()], IDLE);
  }

  /** So many messages, the newest first, and whether there are older ones. */
  #page(chat: Chat, size: number, before?: number): [ChatMessage[], boolean] {
    const found = this.#options.chats.messages.recent(chat, size + 1, before);
    return [found.slice(0, size), found.length > size];
  }
}
