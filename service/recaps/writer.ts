import { setImmediate as nextTurn } from 'node:timers/promises';
import { SerialQueues } from '../../common/concurrency/serial-queue.ts';
import { isEqual } from '../../common/equal.ts';
import { createLogger } from '../../common/logger.ts';
import { meetingOf } from '../calendar/held-meetings.ts';
import type { Chat, Chats } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import { isWithin, type Stretch, WHOLE_SESSION } from '../listening/stretch.ts';
import { type Speech, sayingsIn } from '../listening/transcripts.ts';
import { now } from '../store.ts';
import { replaceChapters } from '../timeline/chapters.ts';
import type { Listening } from '../timeline/timelines.ts';
import { nameAsMeeting } from './meeting-names.ts';
import { NoteTaker } from './note-taker.ts';
import { chaptersOf, type NamesOfSpeakers, type Notes, tasksOf, textOf } from './notes.ts';
import { withDaysOf } from './notes-days.ts';
import { sentencesOf } from './read-notes.ts';
import type { SaidTask } from './recap-todos.ts';
import type { Recap, RecapName } from './recaps.ts';
import { openQuestions, understoodIn, withSpeakers } from './speech.ts';
import type { SpokenSentence } from './statements.ts';
import { episodesIn, SILENCE_MS, stretchOf } from './stretches.ts';
import { countWords, FEWEST_WORDS, type RecapText, type SpokenChapter, writeRecap } from './text.ts';

const logger = createLogger('service');

/** The message that shows a session's recap has one card of this name. */
const CARD = 'recap';

/** Who needs the recap of a session no more needs its chat no more either, where nothing came after the recap. */
export function markChatRead(chats: Chats, chat: Chat): void {
  const [last] = chat.is_unread ? chats.messages.recent(chat, 1) : [];
  if (last?.cardsJson.some((card) => JSON.parse(card).cardId === CARD)) chats.change(chat, { is_unread: 0 });
}

export type Sources = Pick<
  ServiceContext,
  | 'broker'
  | 'calendar'
  | 'chats'
  | 'conversations'
  | 'languages'
  | 'listenings'
  | 'timelines'
  | 'transcripts'
  | 'model'
  | 'store'
  | 'recaps'
  | 'recapTodos'
  | 'speakers'
> & {
  /** Whether the next recap is to fail. */
  readonly takeFailure: () => boolean;
  /** Settles when recaps may be written. */
  readonly release?: () => Promise<void>;
};

/** Why a recap isn't written now, in a word and as a sentence. */
export interface Refusal {
  readonly reason: 'ended' | 'too_short';
  readonly error: string;
}

type WholeText = RecapText & Pick<Recap, 'next_steps'>;

/** After a failure that could not even be stored, as on a full disk. */
const PAUSE_MS = 10_000;

/**
 * Writes recaps: of each session when it has ended, of its parts between long silences, and when a user asks for one.
 * What is to be written is stored first, so that it gets done whatever happens to the service.
 */
export class RecapWriter {
  readonly #sources: Sources;
  readonly #writing = new SerialQueues<number>();
  /** The recaps that wait for their turn. */
  readonly #due = new Set<number>();
  readonly #silences = new Map<number, NodeJS.Timeout>();
  readonly #notes: NoteTaker;

  constructor(sources: Sources) {
    const { broker, chats, listenings, transcripts, recaps, speakers } = sources;
    this.#sources = sources;
    this.#notes = new NoteTaker(sources, (recap) => this.#write(recap));
    chats.closeAlso((chat) => this.#end(chat));
    chats.onChange((chat) => this.#moveEnd(chat));
    chats.onChange((chat) => this.#takeName(chat));
    transcripts.onSaid((listening) => this.#hear(listening));
    speakers.onNamed((session) => broker.afterCommit(() => this.#writeAgain(session)));
    for (const session of recaps.endedWithout()) this.#begin(session);
    for (const recap of recaps.unwritten()) this.#write(recap);
    for (const recap of recaps.unnoted()) {
      if (sources.model && !recap.is_edited) this.#write(recap);
      else this.#suggestAlone(recap);
    }
    for (const session of listenings.allOpen()) this.#hear(session);
  }

  /** Begins a recap of what was said since the last one that was asked for, or names the one that is being written. */
  writeNow(session: Session): Recap | Refusal {
    const { transcripts, recaps } = this.#sources;
    if (session.end_at) return { reason: 'ended', error: 'The session has ended.' };
    const asked = recaps.list(session.account, session.chat).filter(({ kind }) => kind === 'manual');
    const running = asked.find(({ status }) => status === 'processing');
    if (running) return running;
    const started_at = asked.findLast(({ status }) => status === 'ready')?.end_at ?? session.started_at;
    const stretch = { id: `manual-${Date.now()}`, started_at, end_at: now() };
    const speech = transcripts.of(session.account, session.id).filter(({ startMs }) => isWithin(stretchOf(session, stretch), startMs));
    if (countWords(speech.map(({ words }) => words)) < FEWEST_WORDS) {
      return { reason: 'too_short', error: 'Too little was said for a recap.' };
    }
    const recap = recaps.begin(session, { ...stretch, kind: 'manual' });
    this.#write(recap);
    return recap;
  }

  /** Writes a recap that has failed. Any other one stays as it is. */
  retry(account: number, name: RecapName): Recap | undefined {
    const { recaps } = this.#sources;
    const recap = recaps.find(account, name);
    if (recap?.status !== 'failed') return recap;
    const begun = recaps.change(recap, { status: 'processing', failure_reason: '' });
    this.#write(begun);
    return begun;
  }

  /** The chat of a session gets one message, whose card shows the recap from now on. */
  #end(chat: Chat): void {
    const { broker, chats, conversations, listenings, recaps } = this.#sources;
    const session = listenings.find(chat.account, { chatId: chat.id });
    if (!session) return;
    const { end_at } = session;
    const known = recaps.find(chat.account, { chat: chat.id });
    const recap = known ? recaps.change(known, { end_at, ...(!known.is_edited && { status: 'processing' }) }) : this.#begin(session);
    if (!chats.messages.findCard(chat, CARD)) {
      const card = { cardId: CARD, type: 'ListeningRecapCard', dataSource: { listening_chat_id: chat.id } };
      const message = chats.messages.say(chat, { cardsJson: [JSON.stringify(card)], listening: listenings.referTo(chat) });
      broker.afterCommit(() => conversations.show(chat, message));
    }
    broker.afterCommit(() => {
      this.#write(recap);
      nameAsMeeting(session, this.#sources);
    });
  }

  #begin(session: Session): Recap {
    const { started_at, end_at } = session;
    return this.#sources.recaps.begin(session, { id: '', kind: 'session_full', started_at, end_at });
  }

  /** A session that had ended goes on when its device is back, or ends later when that brings more of it. */
  #moveEnd({ account, id, type, end_at }: Chat): void {
    const { recaps } = this.#sources;
    const recap = type === 'listening_chat' ? recaps.find(account, { chat: id }) : undefined;
    if (!recap?.end_at || recap.end_at === end_at || recap.is_edited) return;
    // What was noted would lack all that comes now.
    recaps.change(recap, { end_at, notes: '', ...(end_at === 0 && { status: 'processing' }) });
  }

  /** A session that its user has named has one name everywhere. */
  #takeName({ account, id, type, title, named_by }: Chat): void {
    if (type !== 'listening_chat' || named_by !== 'user') return;
    const { recaps } = this.#sources;
    const recap = recaps.find(account, { chat: id });
    if (recap?.status === 'ready' && recap.title !== title) recaps.rename(recap, title);
  }

  #hear({ id, account }: Listening): void {
    const session = this.#sources.listenings.find(account, { listeningId: id });
    clearTimeout(this.#silences.get(id));
    this.#silences.delete(id);
    if (session?.end_at === 0) {
      this.#silences.set(id, setTimeout(() => this.#pause(session), SILENCE_MS).unref());
    }
    // A device may deliver after the end what it has recorded before.
    if (session?.end_at) this.#writeAgain(session);
  }

  /** What was said, or who said it, is known better now. */
  #writeAgain({ account, chat }: Session): void {
    for (const recap of this.#sources.recaps.list(account, chat)) if (recap.status !== 'failed') this.#write(recap);
  }

  #pause(session: Session): void {
    this.#silences.delete(session.id);
    this.#run(session.account, session.id, async () => {
      const { listenings, transcripts } = this.#sources;
      // It isn't silent, but over.
      if (listenings.find(session.account, { listeningId: session.id })?.end_at !== 0) return;
      const nowMs = Date.now() - session.started_at * 1000;
      await transcripts.heardUntil(session.id, nowMs);
      const episodes = episodesIn(transcripts.of(session.account, session.id), nowMs);
      for (const episode of this.#episodesOf(session, episodes)) this.#write(episode);
    });
  }

  /** Begins the recaps of those stretches that have none yet, and answers these. */
  #episodesOf(session: Session, stretches: readonly Stretch[]): Recap[] {
    const { recaps } = this.#sources;
    return stretches.flatMap(({ startMs, endMs }) => {
      const id = `episode-${startMs}`;
      if (recaps.find(session.account, { chat: session.chat, id })) return [];
      const started_at = session.started_at + Math.floor(startMs / 1000);
      const end_at = session.started_at + Math.ceil(endMs / 1000);
      return recaps.begin(session, { id, kind: 'episode', started_at, end_at });
    });
  }

  #write(recap: Recap): void {
    if (this.#due.has(recap.key)) return;
    this.#due.add(recap.key);
    this.#run(recap.account, recap.listening, async () => {
      const { listenings, transcripts, recaps } = this.#sources;
      const find = () => listenings.find(recap.account, { listeningId: recap.listening });
      await this.#sources.release?.();
      const begun = find();
      if (begun) await transcripts.heardUntil(begun.id, stretchOf(begun, recap).endMs);
      this.#due.delete(recap.key);
      const session = find();
      const current = recaps.find(recap.account, recap);
      // Its chat may have been deleted meanwhile, or the session goes on.
      if (!session || !current?.end_at || current.is_edited) return;
      try {
        await this.#make(session, current);
      } catch (failure) {
        this.#fail(recap, failure);
      }
    });
  }

  #fail(recap: Recap, failure: unknown): void {
    const { recaps } = this.#sources;
    const current = recaps.find(recap.account, recap);
    // Its chat may have been deleted meanwhile, or the text is the user's now.
    if (!current || current.is_edited) return;
    logger.error('A recap could not be written:', failure);
    try {
      recaps.change(current, { status: 'failed', failure_reason: 'internal' });
    } catch {
      setTimeout(() => this.#write(recap), PAUSE_MS).unref();
    }
  }

  #run(account: number, listening: number, task: () => Promise<void>): void {
    const write = () => this.#sources.languages.speakTo(account, task);
    this.#writing.run(listening, write).catch((failure) => logger.error('A recap was left as it was:', failure));
  }

  async #make(session: Session, recap: Recap): Promise<void> {
    const { transcripts, recaps, recapTodos, model, takeFailure } = this.#sources;
    const { account } = session;
    if (takeFailure()) return void recaps.change(recap, { status: 'failed', failure_reason: 'refused' });
    const all = transcripts.of(account, session.id);
    if (recap.id === '') {
      const stretches = episodesIn(all, WHOLE_SESSION.endMs);
      const episodes = recaps.list(account, session.chat).filter(({ kind }) => kind === 'episode');
      if (stretches.length > 1 || episodes.length > 0) {
        for (const episode of this.#episodesOf(session, stretches)) await this.#make(session, episode);
      }
    }
    // After hours of talk, each of these steps takes a while, and others get their turn between them.
    await nextTurn();
    const stretch = stretchOf(session, recap);
    const speech = all.filter(({ startMs }) => isWithin(stretch, startMs));
    const clear = understoodIn(speech);
    await nextTurn();
    const notes: Notes | undefined = recap.notes ? JSON.parse(recap.notes) : undefined;
    const sentences = sentencesOf(clear);
    const isNoted = notes?.sentences === sentences.length;
    const tasks = isNoted ? [] : await recapTodos.find(session, clear);
    await nextTurn();
    const text = notes ? await this.#tell(session, recap, notes, speech) : await this.#quote(session, speech, clear, all, tasks);
    await nextTurn();
    // A language model knows better what there is to be done, and tells it within minutes.
    const isAsked = model !== undefined && !isNoted && text.content_state === 'substantive';
    if (!isAsked) await recapTodos.suggestNew(session, tasks);
    this.#keep(session, recap, text);
    if (isAsked) this.#notes.begin(recap, sentences, () => this.#suggestAlone(recap));
  }

  /** Suggests what there is to be done by the rules of the service, where a language model was asked for it in vain. */
  #suggestAlone(recap: Recap): void {
    this.#run(recap.account, recap.listening, async () => {
      const { listenings, transcripts, recaps, recapTodos } = this.#sources;
      const session = listenings.find(recap.account, { listeningId: recap.listening });
      if (!session || !recaps.find(recap.account, recap)) return;
      const stretch = stretchOf(session, recap);
      const speech = transcripts.of(recap.account, session.id).filter(({ startMs }) => isWithin(stretch, startMs));
      await recapTodos.suggestNew(session, await recapTodos.find(session, understoodIn(speech)));
      recaps.note(recap, { is_noted: 1 });
    });
  }

  /** What Zelu writes by itself. */
  async #quote(
    session: Session,
    speech: readonly Speech[],
    clear: readonly Speech[],
    all: readonly Speech[],
    tasks: readonly SaidTask[],
  ): Promise<WholeText> {
    const chapters = this.#chaptersOf(session, speech);
    await nextTurn();
    const text = await writeRecap(chapters, this.#sources.recapTodos.tasksOf(session, tasks));
    await nextTurn();
    return { ...text, next_steps: text.content_state === 'substantive' ? await openQuestions(clear, all) : [] };
  }

  /** The same of what a language model has noted, with the names that speakers have now. */
  async #tell(session: Session, recap: Recap, notes: Notes, speech: readonly Speech[]): Promise<WholeText> {
    const { recapTodos, timelines } = this.#sources;
    const names = this.#namesIn(session, speech);
    await recapTodos.suggestNew(session, tasksOf(notes, speech));
    if (recap.id === '') replaceChapters(timelines, session, chaptersOf(notes, names));
    return textOf(withDaysOf(session, notes), names);
  }

  #namesIn(session: Session, speech: readonly Speech[]): NamesOfSpeakers {
    const names = withSpeakers(session, speech, this.#sources).map(({ speaker }) => speaker);
    return new Map(sayingsIn(speech).flatMap(({ speaker }, at) => (speaker ? [[speaker, names[at] ?? '']] : [])));
  }

  /** Stores what was written, unless the text is the user's by now. */
  #keep(session: Session, recap: Recap, text: WholeText): void {
    const { account, chat: id } = session;
    const { chats, recaps } = this.#sources;
    const current = recaps.find(account, recap);
    if (!current || current.is_edited) return;
    const isWhole = recap.id === '';
    const hasEpisodes = isWhole && recaps.list(account, id).some(({ kind }) => kind === 'episode');
    const kind = hasEpisodes ? 'session_rollup' : recap.kind;
    const chat = isWhole ? chats.find(account, id) : undefined;
    const planned = isWhole ? meetingOf(session, this.#sources)?.title : undefined;
    const title = chat?.named_by === 'user' ? chat.title : planned || text.title || current.title;
    const written = { ...text, title, status: 'ready', kind } as const;
    if (!isEqual({ ...current, ...written }, current)) recaps.rewrite(current, written);
    // What nobody has named, no calendar either, is called after what was talked about.
    if (title && chat?.named_by === 'zelu' && chat.title !== title) chats.rename(chat, title, true);
    // Where nobody spoke, there is nothing to read.
    if (chat && text.content_state === 'no_signal') markChatRead(chats, chat);
  }

  /** What was said, divided as the timeline shows it. */
  #chaptersOf(session: Session, speech: readonly Speech[]): SpokenChapter[] {
    const rows = this.#sources.timelines.rows(session, { objectType: 'chapter' });
    const chapters = rows.flatMap(({ detail }) => (detail?.$case === 'chapter' ? detail.chapter : []));
    const starts = chapters.toSorted((a, b) => a.startMs - b.startMs);
    const parts = starts.map(({ title }) => ({ title, sentences: [] as SpokenSentence[] }));
    const sentences = withSpeakers(session, speech, this.#sources);
    // Each sentence is in the chapter of the one before, or beside it.
    let place = 0;
    for (const said of sentences) {
      while ((starts[place + 1]?.startMs ?? Infinity) <= said.startMs) place++;
      while (place > 0 && (starts[place]?.startMs ?? 0) > said.startMs) place--;
      parts[place]?.sentences.push(said);
    }
    const spoken = parts.filter(({ sentences }) => sentences.length > 0);
    return spoken.length > 1 ? spoken : [{ title: '', sentences }];
  }
}
