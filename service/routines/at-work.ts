import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { isAnswered, isSpokenQuestion } from '../language/spoken-questions.ts';
import { requestsIn } from '../language/spoken-requests.ts';
import { plain, quote } from '../language/write-markdown.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech } from '../listening/transcripts.ts';
import type { Listening } from '../timeline/timelines.ts';
import { type Output, quoteOf } from './outputs.ts';
import { SessionNotes } from './session-notes.ts';
import { suggestionOf } from './suggestion.ts';

/** What each kind of routine finds in what somebody said. */
const READERS: Readonly<Record<string, (words: string, before: string) => readonly Pick<Output, 'type' | 'task'>[]>> = {
  'meeting-follow-up': (words, before) => requestsIn(words, before).map((task) => ({ type: 'todo', task })),
  'question-keeper': (words) => (isSpokenQuestion(words) ? [{ type: 'question', task: '' }] : []),
};

/** An answer is recognised a while after it has begun. */
const PATIENCE_MS = 20_000;

export type Sources = Pick<
  ServiceContext,
  | 'broker'
  | 'chats'
  | 'conversations'
  | 'files'
  | 'todos'
  | 'timelines'
  | 'listenings'
  | 'efforts'
  | 'transcripts'
  | 'contributions'
  | 'routines'
>;

/**
 * The routines that work while somebody listens. What they find is kept at once, and told when it is its turn: as a row
 * of the session's timeline, as a message in the routine's own chat, and in a file. A question shows from the start that
 * a routine is at it, and goes when it was answered.
 */
export class RoutinesAtWork {
  readonly #sources: Sources;
  readonly #notes: SessionNotes;
  readonly #patience: () => number | undefined;

  constructor(sources: Sources, patience: () => number | undefined = () => undefined) {
    const { chats, files, todos, transcripts, routines, timelines } = sources;
    this.#sources = sources;
    this.#notes = new SessionNotes({ chats, files, outputs: routines.outputs });
    this.#patience = patience;
    transcripts.onSaid((listening, speech) => this.#hear(listening, speech));
    routines.onChange((account, id) => {
      if (routines.find(account, id)?.status !== 'active') this.#withdraw(({ routine }) => String(routine) === id);
    });
    chats.clearAlso((chat) => this.#notes.deleteFiles(chat));
    todos.clearAlso((account, id) => {
      routines.outputs.removeTodo(account, id);
      timelines.removeObject(account, 'todo', id);
    });
    // What the last service didn't come to tell.
    for (const output of routines.outputs.found()) this.#follow(output);
  }

  #hear(listening: Listening, speech: readonly Speech[]): void {
    const { broker, efforts, transcripts, routines } = this.#sources;
    if (efforts.paceOf(listening.id) === Infinity) return;
    const { account, id } = listening;
    const all = transcripts.of(account, id);
    const wordsBefore = (moment: number) => all.findLast(({ startMs }) => startMs < moment)?.words ?? '';
    // What was dropped before the user heard of it is news when it is said again.
    const kept = routines.outputs.ofListening(listening).filter(({ state }) => state !== 'withdrawn');
    const known = new Set(kept.map(({ task }) => task));
    const found = routines.atWork(account).flatMap((routine) =>
      speech.flatMap((said) => {
        const findings = READERS[routine.templateId]?.(said.words, wordsBefore(said.startMs)) ?? [];
        return findings.map((finding) => ({ ...finding, said, routine: routine.id }));
      }),
    );
    broker.commit(() => {
      for (const { routine, type, task, said } of found) {
        // People say twice what they mean to do.
        if (type === 'todo' && known.has(task)) continue;
        known.add(task);
        const output = routines.outputs.add(listening, routine, type, said, task);
        if (type === 'question') this.#showQuestion(output, 'writing');
        broker.afterCommit(() => this.#follow(output));
      }
      this.#withdraw((output) => output.listening === id && this.#isAnswered(output, all));
    });
  }

  /** Sees to it that the user is told, unless a question is answered first. */
  #follow(output: Output): void {
    const listening = { id: output.listening, account: output.account };
    const drop = () => this.#withdraw(({ id }) => id === output.id);
    const offer = () => this.#sources.contributions.offer(listening, () => this.#tell(output), drop);
    if (output.type === 'question') setTimeout(offer, this.#patience() ?? PATIENCE_MS).unref();
    else offer();
  }

  /** Answers whether there was still something to tell. */
  #tell({ id, account, listening, routine }: Output): boolean {
    const { broker, chats, conversations, listenings, routines } = this.#sources;
    const { outputs } = routines;
    const found = outputs.find(account, id);
    const session = listenings.find(account, { listeningId: listening });
    // It may have been withdrawn meanwhile, or deleted with its session.
    if (found?.state !== 'found' || !session) return false;
    const { name = '' } = routines.find(account, String(routine)) ?? {};
    const told = broker.commit(() => {
      const createdAt = Math.floor(Date.now() / 1000);
      const object_id = found.type === 'todo' ? this.#suggest(session, found) : '';
      const output = outputs.change(found, { state: 'told', object_id, created_at: createdAt });
      if (found.type === 'question') this.#showQuestion(output, '');
      const chat = routines.openChat(account, String(routine));
      if (chat) {
        const message = chats.messages.say(chat, this.#toMessage(output, chats.find(account, session.chat)));
        outputs.change(output, { message: Number(message.id) });
        broker.afterCommit(() => conversations.show(chat, message));
      }
      broker.emit(account, 'sidekick', 'outputReady', String(routine), {
        runId: String(listening),
        outputId: String(id),
        outputType: found.type === 'todo' ? 'todo' : 'listening_message',
        triggeredAt: found.created_at,
        createdAt,
      });
      return output;
    });
    this.#notes.add(session, name, told);
    return true;
  }

  /** Answers the id of a to-do that the user can take on. */
  #suggest(session: Session, { routine, task, start_ms }: Output): string {
    const { todos, timelines } = this.#sources;
    const { id_str: objectId, content: title } = todos.create(session.account, suggestionOf(session, task, start_ms));
    const actor = { actorType: 'sidekick', actorId: String(routine) };
    timelines.put(session, { id: `todo-${objectId}`, objectType: 'todo', objectId, ...actor, title });
    return objectId;
  }

  /** Each question has a `collapseKey` of its own, so that pages keep the others when one is withdrawn. */
  #showQuestion(output: Output, status: 'writing' | 'withdrawn' | ''): void {
    const { id, account, listening, routine, start_ms, end_ms } = output;
    const { listenings, timelines } = this.#sources;
    const session = listenings.find(account, { listeningId: listening });
    const source = { listeningId: String(listening), chatId: String(session?.chat ?? ''), asrStartMs: start_ms, asrEndMs: end_ms };
    const listeningMessage = {
      outputId: String(id),
      title: 'Unanswered question',
      text: status === '' ? plain(quoteOf(output)) : '',
      actor: String(routine),
      cardsJson: [],
      source,
      status,
      statusLine: status === 'writing' ? 'Waiting for an answer' : '',
    };
    timelines.put(
      { id: listening, account },
      {
        id: `question-${id}`,
        objectType: 'listening_message',
        objectId: String(id),
        actorType: 'sidekick',
        actorId: String(routine),
        collapseKey: `question-${id}`,
        isLoading: status === 'writing',
        detail: { $case: 'listeningMessage', listeningMessage },
      },
    );
  }

  #toMessage(output: Output, session: Chat | undefined) {
    const { id, type, object_id } = output;
    const card = { cardId: `output-${id}`, type: 'TodoCard', dataSource: { todo_id_strs: [object_id] } };
    return {
      text: `${type === 'todo' ? 'This was said:' : 'Nobody has answered this yet:'}\n\n> ${quote(quoteOf(output))}`,
      cardsJson: type === 'todo' ? [JSON.stringify(card)] : [],
      listening: session && this.#sources.listenings.referTo(session),
    };
  }

  #isAnswered({ type, start_ms, end_ms, source }: Output, speech: readonly Speech[]): boolean {
    return type === 'question' && isAnswered({ startMs: start_ms, endMs: end_ms, source }, speech);
  }

  /** Takes back what the user hasn't been told of yet. */
  #withdraw(isMeant: (output: Output) => boolean): void {
    const { broker, routines } = this.#sources;
    broker.commit(() => {
      for (const output of routines.outputs.found().filter(isMeant)) {
        routines.outputs.change(output, { state: 'withdrawn' });
        if (output.type === 'question') this.#showQuestion(output, 'withdrawn');
      }
    });
  }
}
