import type { CaptureChannel } from '../../common/capture.ts';
import type { Todo } from '../../common/server/api/tasks.ts';
import { withCapitals, withNamesInCapitals } from '../../common/spoken-words.ts';
import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';
import { splitExplanation } from '../language/talk/explained-by.ts';
import type { SpokenTask } from '../language/talk/spoken-requests.ts';
import { saysOnlyWhen } from '../language/talk/task-clauses.ts';
import { readWhen } from '../language/when.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech } from '../listening/transcripts.ts';
import { type SpeakerNames, speakerInWords, speakerLabel, speakerName } from '../people/speakers.ts';
import { migrate } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE spoken_todo (
    todo INTEGER PRIMARY KEY REFERENCES todo ON DELETE CASCADE,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    task TEXT NOT NULL,
    kind TEXT NOT NULL,
    speaker INTEGER NOT NULL,
    partner INTEGER NOT NULL,
    content TEXT NOT NULL
  ) STRICT;
  CREATE INDEX spoken_todo_by_listening ON spoken_todo (listening)`,
  `ALTER TABLE spoken_todo ADD COLUMN unanswered_ms INTEGER;
  CREATE INDEX spoken_todo_unanswered ON spoken_todo (listening) WHERE unanswered_ms IS NOT NULL`,
  `ALTER TABLE spoken_todo ADD COLUMN deadline_at INTEGER;
  UPDATE spoken_todo SET deadline_at = (SELECT deadline_at FROM todo WHERE id = spoken_todo.todo)`,
];

/** Something to do that was spoken of at that moment of a session. */
type TaskSaid = SpokenTask & { readonly startMs: number; readonly source: CaptureChannel };

interface Row extends SpokenTask {
  readonly todo: number;
  /** Who has said it, and to whom; 0 where nobody knows. */
  readonly speaker: number;
  readonly partner: number;
  /** The text that the to-do got, and its time. */
  readonly content: string;
  readonly deadline_at: number | null;
  /** When it was said, as long as nobody else has spoken since: whoever spoke before may not be meant. */
  readonly unanswered_ms: number | null;
}

/** Whoever speaks earlier or later isn't the one who is meant. */
const NEAR_MS = 5 * 60_000;

type Voices = Pick<Row, 'speaker' | 'partner' | 'unanswered_ms'>;

type Sources = Pick<ServiceContext, 'store' | 'broker' | 'chats' | 'todos' | 'listenings' | 'transcripts' | 'timelines' | 'speakers'>;

/** The to-dos that the user is offered for what was said. What isn't theirs to do says whose it is, by name once that is known. */
export class SpokenTodos {
  readonly #sources: Sources;

  constructor(sources: Sources) {
    migrate(sources.store, 'spoken todos', MIGRATIONS);
    this.#sources = sources;
    sources.speakers.onNamed((session) => this.#rename(session));
    sources.transcripts.onSaid((session, speech) => this.#hearAnswer(session, speech));
    sources.chats.clearAlso((chat) => this.#forget(chat));
  }

  suggest(session: Session, { task: said, kind, startMs, source }: TaskSaid): Todo {
    const { store, broker, todos, speakers } = this.#sources;
    const { task, deadline_at } = splitDeadline(session, said, startMs);
    const spoken = { task, kind, ...this.#voicesOf(session, startMs, source) };
    const content = contentOf(spoken, speakers.names(session));
    const keep = store.prepare(
      `INSERT INTO spoken_todo (todo, account, listening, task, kind, speaker, partner, unanswered_ms, content, deadline_at)
       VALUES (:todo, :account, :listening, :task, :kind, :speaker, :partner, :unanswered_ms, :content, :deadline_at)`,
    );
    return broker.commit(() => {
      const todo = todos.create(session.account, { content, deadline_at, stage: 'suggestion' });
      keep.run({ ...spoken, todo: todo.id_str, account: session.account, listening: session.id, content, deadline_at });
      return todo;
    });
  }

  /** What was corrected later in the talk, or dropped again. What the user has changed stays, and so does what they have taken over. */
  correct(session: Session, id: string, startMs: number, corrected: string | undefined): void {
    const { store, todos } = this.#sources;
    const row = store.prepare<[string], Row>('SELECT * FROM spoken_todo WHERE todo = ?').get(id);
    const todo = row && todos.some(session.account, [id])[0];
    if (!row || todo?.content !== row.content) return;
    if (corrected === undefined) {
      if (todo.stage === 'suggestion' && isUntouched(todo, row)) todos.delete(session.account, id);
      return;
    }
    const { task, deadline_at } = splitDeadline(session, corrected, startMs);
    store.prepare('UPDATE spoken_todo SET task = ? WHERE todo = ?').run(task, id);
    if (todo.deadline_at === row.deadline_at) {
      todos.update(session.account, id, { deadline_at });
      store.prepare('UPDATE spoken_todo SET deadline_at = ? WHERE todo = ?').run(deadline_at, id);
    }
    this.#rename(session);
  }

  /** The chat of the session in which it was spoken of, where it was. */
  chatOf(todo: string): number | undefined {
    const find = this.#sources.store.prepare<[string], number>(
      'SELECT chat FROM spoken_todo JOIN listening ON listening = listening.id WHERE todo = ?',
    );
    return find.pluck().get(todo);
  }

  /** Who spoke at that moment, and to whom: whoever was called by name, or answered, or had spoken before. */
  #voicesOf(session: Session, startMs: number, source: CaptureChannel): Voices {
    const near = { fromMs: startMs - NEAR_MS, toMs: startMs + NEAR_MS };
    const speech = this.#sources.transcripts.of(session.account, session.id, near);
    const at = speech.findLastIndex((said) => said.startMs <= startMs && said.source === source);
    const speaker = speech[at]?.speaker;
    if (!speaker) return { speaker: 0, partner: 0, unanswered_ms: null };
    const isPartner = (said: { readonly speaker?: number | undefined }) => said.speaker !== undefined && said.speaker !== speaker;
    const sentence = speech[at]?.sentences.findLast((said) => said.startMs <= startMs);
    const answer = this.#calledIn(sentence?.words ?? '', session, speech.filter(isPartner)) ?? speech.slice(at).find(isPartner)?.speaker;
    const partner = answer ?? speech.slice(0, at).findLast(isPartner)?.speaker ?? 0;
    return { speaker, partner, unanswered_ms: answer ? null : startMs };
  }

  /** The only one of these speakers whose first name is said before something is asked of them. */
  #calledIn(words: string, session: Session, others: readonly Speech[]): number | undefined {
    const name = fold(CALLED.exec(words)?.[1] ?? '');
    if (!name) return undefined;
    const names = this.#sources.speakers.names(session);
    const isCalled = (speaker: number | undefined) => fold(speakerName(names, speaker) ?? '').split(' ', 1)[0] === name;
    const [called, ...namesakes] = [...new Set(others.map(({ speaker }) => speaker))].filter(isCalled);
    return namesakes.length === 0 ? called : undefined;
  }

  /** Whoever answers was meant, and not who had spoken before. */
  #hearAnswer({ id, account }: Pick<Session, 'id' | 'account'>, speech: readonly Speech[]): void {
    const { store, broker, transcripts, listenings } = this.#sources;
    const find = store.prepare<[number], Row>('SELECT * FROM spoken_todo WHERE listening = ? AND unanswered_ms IS NOT NULL');
    const answered = find.all(id).flatMap(({ todo, speaker, unanswered_ms }) => {
      const later = speech.filter(({ startMs }) => startMs >= (unanswered_ms ?? 0)).map((said) => transcripts.speakerOf({ id }, said));
      const partner = later.find((other) => other !== undefined && other !== speaker);
      return partner ? [{ todo, partner }] : [];
    });
    const session = answered.length > 0 && listenings.find(account, { listeningId: id });
    if (!session) return;
    const settle = store.prepare('UPDATE spoken_todo SET partner = :partner, unanswered_ms = NULL WHERE todo = :todo');
    broker.commit(() => {
      for (const answer of answered) settle.run(answer);
      this.#rename(session);
    });
  }

  /** What nobody has taken over goes with its meeting. */
  #forget({ account, id }: Chat): void {
    const { store, todos } = this.#sources;
    const find = store.prepare<[number], { readonly id: number }>(
      `SELECT todo.id FROM todo JOIN spoken_todo ON todo = todo.id JOIN listening ON listening = listening.id
       WHERE chat = ? AND stage = 'suggestion'`,
    );
    for (const todo of find.all(id)) todos.delete(account, String(todo.id));
  }

  /** What the user has written themselves stays. */
  #rename(session: Session): void {
    const { store, todos, timelines, speakers } = this.#sources;
    const { account, id } = session;
    const names = speakers.names(session);
    const rows = store.prepare<[number], Row>('SELECT * FROM spoken_todo WHERE listening = ?').all(id);
    for (const row of rows) {
      const objectId = String(row.todo);
      const title = contentOf(row, names);
      if (title === row.content || todos.find(account, objectId).content !== row.content) continue;
      todos.update(account, objectId, { content: title });
      store.prepare('UPDATE spoken_todo SET content = ? WHERE todo = ?').run(title, row.todo);
      const shown = timelines.find(session, `todo-${objectId}`);
      if (shown) timelines.put(session, { ...shown, title });
    }
  }
}

/** Whether the user has left it as it was suggested. */
const isUntouched = (todo: Todo, row: Row) =>
  todo.content === row.content && todo.deadline_at === row.deadline_at && todo.recurrence === '' && !todo.flagged && !todo.completed;

/** "Move the meeting to Friday", "water the plants every Monday": without the time, that would lack its end. */
const LACKS_ITS_END = /\s(?:to|from|between|or|and|every|each|is|are|was|were|be|for|of|than|not|starting)$/iu;
/** "Tell Anna that the train leaves at six" */
const TELLS = /^(?:tell|remind|inform|warn|let)\s.*\s(?:that|we|they|he|she|it)\s+\S/iu;
/** "Book the van for Saturday", where a time of the day stood behind it. */
const FOR_A_DAY = /.*\sfor (.+)$/iu;

/** "Hold the rooms till Wednesday, then let them": without the time, these words would lead to something else. */
const LEADS = /(?<!\S)(?:by|until|till|before|after|since|on|at|in|to|from|for|of|and|or|every|is) \S+/giu;
const leavesHole = (said: string, rest: string) => (rest.match(LEADS) ?? []).some((words) => !said.includes(words));

/** "Write to them today that they have to sign by Friday", "ask Ben if he can come at nine": the last time isn't for the task. */
const OF_OTHERS =
  /,? (?:that|if|whether|because|in case|so|otherwise|to (?:tell|say|ask|let)|(?:or|before) (?:i|you|he|she|it|we|they|some(?:body|one))(?!\p{L})) .*$/iu;

/** What is to be done, and until when where that is still to come. A time that belongs to the thing itself stays with it. */
function splitDeadline({ started_at, time_zone }: Session, whole: string, startMs: number) {
  const [task, explanation] = splitExplanation(whole);
  const ofOthers = OF_OTHERS.exec(task)?.[0] ?? '';
  const said = task.slice(0, task.length - ofOthers.length);
  const when = readWhen(said, started_at + Math.floor(startMs / 1000), time_zone);
  const isOfThing =
    when &&
    (LACKS_ITS_END.test(when.rest) ||
      leavesHole(said, when.rest) ||
      TELLS.test(when.rest) ||
      (when.hasClock && saysOnlyWhen(FOR_A_DAY.exec(when.rest)?.[1] ?? '')));
  if (!when || isOfThing) return { task: whole, deadline_at: null };
  const own = when.rest
    .replace(/\s+(?:by|until|till|before|on|at)$/u, '')
    .replace(/ (?=,)/g, '')
    .trim();
  return { task: (own || said) + ofOthers + explanation, deadline_at: when.at > Date.now() / 1000 ? when.at : null };
}

/** "Ben, can you …" */
const CALLED = /(?<!\S)(\S+) (?:(?:can|could|will|would) you|please)(?!\S)/iu;

/** "Send it to you", but not "when you are back", which stays as it was said. */
const SPEAKERS =
  /(?<!\p{L})(?:(?<everybody>you (?:all|guys|both)(?!\p{L})|all of you)|(?<whose>my|your)|(?<whom>me|(?:(?<=^\p{L}+ |(?<!\p{L})(?:and|to) \p{L}+ |(?<!\p{L})(?:to|for|with|from|at|about|by) )you)))(?!\p{L})/giu;

/** The task as the user reads it: "Speaker 2: send the first draft", or "Send Anna the first draft". */
function contentOf(
  { task, kind, speaker, partner }: Omit<Row, 'todo' | 'content' | 'deadline_at' | 'unanswered_ms'>,
  names: SpeakerNames,
): string {
  const owner = kind === 'promise' ? speaker : kind === 'request' ? partner : 0;
  // "Take Craig out for lunch" is for somebody else than Craig.
  const called = speakerName(names, owner)?.split(' ', 1)[0];
  if (!owner || (called && task.split(/[^\p{L}]+/u).includes(called))) return withCapitals(task);
  const nameOf = (number: number) => speakerInWords(names, number);
  // The first one sits at the microphone.
  const user = [...names.bySpeaker].find(([, { is_self }]) => is_self)?.[0] ?? speakerLabel(1);
  const isUser = (number: number) => speakerLabel(number) === user;
  // "My" was said by whoever spoke, and the user reads it.
  const [own, explanation] = splitExplanation(task);
  const told = own.replace(SPEAKERS, (word: string, ...rest) => {
    const { everybody, whose } = rest.at(-1) as Readonly<Record<string, string | undefined>>;
    if (everybody) return 'everybody';
    const meant = /^m/i.test(word) ? speaker : partner;
    if (!meant) return word;
    if (isUser(meant)) return whose ? 'my' : 'me';
    if (meant === owner) return whose ? 'their' : 'them';
    return whose ? `${nameOf(meant)}’s` : nameOf(meant);
  });
  // A language model calls them by their numbers.
  const content = told.replace(/\bSpeaker (\d+)(['’]s)?(?!\p{L})/gu, (_, number, whose = '') =>
    isUser(Number(number)) ? (whose ? 'my' : 'me') : nameOf(Number(number)) + whose,
  );
  return (isUser(owner) ? withCapitals(content) : `${nameOf(owner)}: ${withNamesInCapitals(content)}`) + explanation;
}
