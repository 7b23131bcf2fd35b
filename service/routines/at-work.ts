import { SerialQueues } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { standing } from '../language/talk/later-words.ts';
import { newTasks } from '../language/talk/same-tasks.ts';
import { isAnswered, isSpokenQuestion } from '../language/talk/spoken-questions.ts';
import { tasksIn } from '../language/talk/spoken-requests.ts';
import { isUnderstood, type Sentence, understood } from '../language/talk/spoken-sentences.ts';
import { plain, quote } from '../language/write-markdown.ts';
import type { Session } from '../listening/sessions.ts';
import { type Speech, sayingsIn } from '../listening/transcripts.ts';
import type { Listening } from '../timeline/timelines.ts';
import { type Output, quoteOf, type SessionOutput } from './outputs.ts';
import type { JobName } from './plan.ts';
import { SessionNotes } from './session-notes.ts';
import { isAbout } from './subjects.ts';

const logger = createLogger('service');

/** An answer is recognised a while after it has begun. */
const PATIENCE_MS = 20_000;

/** What was said earlier has been read by now, and tells nothing of what is said next. */
const NEAR_MS = 10 * 60_000;

type Sayings = ReturnType<typeof sayingsIn>;

export type Sources = Pick<
  ServiceContext,
  | 'store'
  | 'broker'
  | 'chats'
  | 'conversations'
  | 'files'
  | 'todos'
  | 'spokenTodos'
  | 'reader'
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
  /** What was said in each session is read in its order. */
  readonly #reading = new SerialQueues<number>();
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
      routines.outputs.withdrawTodo(account, id);
      timelines.removeObject(account, 'todo', id);
    });
    // What the last service didn't come to tell.
    for (const output of routines.outputs.found()) this.#follow(output);
  }

  #hear(listening: Listening, speech: readonly Speech[]): void {
    if (this.#sources.efforts.paceOf(listening.id) === Infinity) return;
    const fromMs = Math.min(...speech.map(({ startMs }) => startMs));
    const near = sayingsIn(this.#sources.transcripts.of(listening.account, listening.id, { fromMs: fromMs - NEAR_MS }));
    if (understood(near).length === 0) return;
    this.#keepQuestions(listening, speech, near);
    this.#keepMentions(listening, speech);
    const followers = this.#idsAtWork(listening.account, 'promises');
    if (followers.length === 0) return;
    this.#reading
      .run(listening.id, () => this.#keepTasks(listening, near, fromMs, followers))
      .catch((failure) => logger.error('What was promised could not be kept:', failure));
  }

  #atWork(account: number, job: JobName) {
    return this.#sources.routines.atWork(account).filter(({ plan }) => plan.jobs.includes(job));
  }

  #idsAtWork(account: number, job: JobName): string[] {
    return this.#atWork(account, job).map(({ id }) => id);
  }

  #keepQuestions(listening: Listening, speech: readonly Speech[], near: Sayings): void {
    const { broker, routines } = this.#sources;
    const questions = sayingsIn(speech).filter((said) => isUnderstood(said) && isSpokenQuestion(said.words));
    broker.commit(() => {
      for (const routine of this.#idsAtWork(listening.account, 'questions')) {
        for (const question of questions) {
          const output = routines.outputs.add(listening, routine, 'question', question);
          this.#showMessage(output, 'writing');
          broker.afterCommit(() => this.#follow(output));
        }
      }
      this.#withdraw((output) => output.listening === listening.id && this.#isAnswered(output, near));
    });
  }

  /** What is said about something that the user wants to know of. */
  #keepMentions(listening: Listening, speech: readonly Speech[]): void {
    const { broker, routines } = this.#sources;
    const sayings = sayingsIn(speech).filter(isUnderstood);
    broker.commit(() => {
      for (const { id, plan } of this.#atWork(listening.account, 'news')) {
        const { words: task = '' } = plan;
        for (const said of sayings.filter(({ words }) => isAbout(words, task))) {
          const output = routines.outputs.add(listening, id, 'mention', said, { task, kind: 'need' });
          broker.afterCommit(() => this.#follow(output));
        }
      }
    });
  }

  async #keepTasks(listening: Listening, sayings: Sayings, fromMs: number, followers: readonly string[]) {
    const { store, broker, listenings, reader, routines } = this.#sources;
    const { account, id } = listening;
    // It may have waited for its turn until the service ended.
    if (!store.open) return;
    await this.#correctTasks(listening, sayings, fromMs);
    const tasks = await tasksIn(sayings, reader, fromMs);
    if (tasks.length === 0) return;
    // What people have dropped is news when it is said again, but not what the user has deleted.
    const isKnown = ({ type, state, object_id }: SessionOutput) => type === 'todo' && (state !== 'withdrawn' || object_id !== '');
    const known = routines.outputs
      .ofListening(listening)
      .filter(isKnown)
      .map(({ task }) => task);
    const found = await newTasks(tasks, known, reader);
    if (!store.open) return;
    // The routine may have been paused meanwhile, or the session deleted.
    const stillAtWork = new Set(this.#idsAtWork(account, 'promises'));
    if (!listenings.find(account, { listeningId: id })) return;
    broker.commit(() => {
      for (const routine of followers.filter((each) => stillAtWork.has(each))) {
        for (const task of found) {
          const output = routines.outputs.add(listening, routine, 'todo', task.said, task);
          broker.afterCommit(() => this.#follow(output));
        }
      }
    });
  }

  /** "No wait, on Friday": what was found before changes with what is said now. */
  async #correctTasks(listening: Listening, sayings: readonly Sentence[], fromMs: number): Promise<void> {
    const { store, broker, listenings, routines, spokenTodos } = this.#sources;
    const isOpen = ({ type, state }: SessionOutput) => type === 'todo' && state !== 'withdrawn';
    const outputs = routines.outputs.ofListening(listening).filter(isOpen);
    const stand = (read: (output: SessionOutput) => string) =>
      standing(
        outputs.map((output) => ({ task: read(output), startMs: output.start_ms })),
        sayings,
        fromMs,
      );
    const tasks = await stand(({ task }) => task);
    if (outputs.every(({ task }, at) => task === tasks[at])) return;
    const quotes = await stand(({ words }) => words);
    const session = store.open && listenings.find(listening.account, { listeningId: listening.id });
    if (!session) return;
    broker.commit(() => {
      // They may have been told meanwhile, or withdrawn.
      const now = new Map(routines.outputs.ofListening(listening).map((output) => [output.id, output]));
      for (const [at, { id, task: old }] of outputs.entries()) {
        const task = tasks[at];
        const output = now.get(id);
        if (task === old || !output || !isOpen(output)) continue;
        if (output.state === 'told') spokenTodos.correct(session, output.object_id, output.start_ms, task);
        if (task !== undefined) routines.outputs.change(output, { task, words: quotes[at] ?? output.words });
        // What the user has taken over stays.
        else if (routines.outputs.find(listening.account, id)?.state !== 'told')
          routines.outputs.change(output, { state: 'withdrawn', object_id: '' });
      }
    });
  }

  /** Sees to it that the user is told, unless a question is answered first. */
  #follow(output: SessionOutput): void {
    const listening = { id: output.listening, account: output.account };
    const drop = () => this.#withdraw(({ id }) => id === output.id);
    const offer = () => this.#sources.contributions.offer(listening, () => this.#tell(output), drop);
    if (output.type === 'question') setTimeout(offer, this.#patience() ?? PATIENCE_MS).unref();
    else offer();
  }

  /** Answers whether there was still something to tell. */
  #tell({ id, account, listening, routine }: SessionOutput): boolean {
    const { broker, chats, conversations, listenings, routines } = this.#sources;
    const { outputs } = routines;
    const session = listenings.find(account, { listeningId: listening });
    // People may have corrected it while it waited, or it was withdrawn, or deleted with its session.
    const found = outputs.find(account, id);
    if (found?.state !== 'found' || !session) return false;
    const { name = '' } = routines.find(account, String(routine)) ?? {};
    const told = broker.commit(() => {
      const createdAt = Math.floor(Date.now() / 1000);
      const object_id = found.type === 'todo' ? this.#suggest(session, found) : '';
      const output = outputs.change({ ...found, listening }, { state: 'told', object_id, created_at: createdAt });
      if (found.type !== 'todo') this.#showMessage(output, '');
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
  #suggest(session: Session, { routine, task, kind, start_ms: startMs, source }: Output): string {
    const { routines, spokenTodos, timelines } = this.#sources;
    const { id_str: objectId, content: title } = spokenTodos.suggest(session, { task, kind, startMs, source });
    const actor = { actorType: 'sidekick', actorId: String(routine) };
    if (routines.settings.of(routine).is_on_timeline)
      timelines.put(session, { id: `todo-${objectId}`, objectType: 'todo', objectId, ...actor, title });
    return objectId;
  }

  /** Each message has a `collapseKey` of its own, so that pages keep the others when one is withdrawn. */
  #showMessage(output: SessionOutput, shown: 'writing' | 'withdrawn' | ''): void {
    const { id, account, listening, routine, type, task, start_ms, end_ms } = output;
    const { listenings, routines, timelines } = this.#sources;
    const isHidden = !routines.settings.of(routine).is_on_timeline;
    // Where the user has hidden them meanwhile, what stands there already goes.
    if (isHidden && !timelines.find({ id: listening, account }, `${type}-${id}`)) return;
    const status = isHidden ? 'withdrawn' : shown;
    const session = listenings.find(account, { listeningId: listening });
    const source = { listeningId: String(listening), chatId: String(session?.chat ?? ''), asrStartMs: start_ms, asrEndMs: end_ms };
    const listeningMessage = {
      outputId: String(id),
      title: type === 'question' ? 'Unanswered question' : `About ${task}`,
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
        id: `${type}-${id}`,
        objectType: 'listening_message',
        objectId: String(id),
        actorType: 'sidekick',
        actorId: String(routine),
        collapseKey: `${type}-${id}`,
        isLoading: status === 'writing',
        detail: { $case: 'listeningMessage', listeningMessage },
      },
    );
  }

  #toMessage(output: Output, session: Chat | undefined) {
    const { id, type, object_id } = output;
    const card = { cardId: `output-${id}`, type: 'TodoCard', dataSource: { todo_id_strs: [object_id] } };
    return {
      text: `${type === 'question' ? 'Nobody has answered this yet:' : 'This was said:'}\n\n> ${quote(quoteOf(output))}`,
      cardsJson: type === 'todo' ? [JSON.stringify(card)] : [],
      listening: session && this.#sources.listenings.referTo(session),
    };
  }

  #isAnswered({ type, words, start_ms, end_ms, source }: Output, sayings: Sayings): boolean {
    return type === 'question' && isAnswered({ words, startMs: start_ms, endMs: end_ms, source }, sayings);
  }

  /** Takes back what the user hasn't been told of yet. */
  #withdraw(isMeant: (output: SessionOutput) => boolean): void {
    const { broker, routines } = this.#sources;
    broker.commit(() => {
      for (const output of routines.outputs.found().filter(isMeant)) {
        routines.outputs.change(output, { state: 'withdrawn' });
        if (output.type === 'question') this.#showMessage(output, 'withdrawn');
      }
    });
  }
}
