import { setImmediate as nextTurn } from 'node:timers/promises';
import type { KnownMeeting } from '../calendar/calendars.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';
import { thingsIn } from '../language/things.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { isAnsweredLater } from '../recaps/answered-later.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import type { Position } from '../store.ts';
import { beginningOf } from '../timeline/topics.ts';
import { CURRENT_SECONDS, type Insight, type InsightBasis, type NewInsight } from './insights.ts';
import type { Mark } from './marks.ts';
import { changes, type MarkedMatter, type Matters } from './matters.ts';
import { isSameMatter, stemsOf } from './read-session.ts';
import { type Evidence, type Moment, nameOfMatter, writeChange, writeOpen, writeSignals } from './wording.ts';

/** Finds what may be worth noticing across meetings, by plain rules. */

type Sources = Pick<ServiceContext, 'calendar' | 'chats' | 'listenings' | 'reader' | 'recaps' | 'store' | 'todos' | 'transcripts'>;

const FEWEST_SESSIONS = 3;
/** Of each kind, so many are looked at: they are news for days anyway. */
const MOST = 20;
/** For so long a question may stay open. */
const OPEN_SECONDS = 7 * DAY_SECONDS;
const SOON_SECONDS = 7 * DAY_SECONDS;
/** Recaps that are read before others get their turn. */
const SLICE = 20;

const toBases = (evidence: readonly Evidence[]): InsightBasis[] =>
  evidence.map(({ recap }) => ({ kind: 'recap', ref: String(recap.chat) }));

/** What a matter's marks are about now: the last two that differ, unless the last session has only confirmed the one before. */
function changeIn(matters: readonly MarkedMatter[], marks: readonly Mark[]) {
  const kinds = new Set(marks.map(({ kind }) => kind));
  // Of a session, what was said last holds.
  const bySession = new Map(matters.filter((each) => each.marks.some(({ kind }) => kinds.has(kind))).map((each) => [each.chat, each]));
  const all = [...bySession.values()];
  const [before, after] = all.slice(-2);
  const [change] = before && after ? changes(before, after) : [];
  return before && after && change ? { all, before, after, change } : undefined;
}

/** A question, or a to-do of the user's. */
interface OpenMatter extends Evidence {
  readonly isQuestion: boolean;
  readonly todo?: string;
  readonly stems: readonly string[];
  readonly meeting: KnownMeeting | undefined;
}

export class InsightFinder {
  readonly #account: number;
  readonly #moment: Moment;
  readonly #sources: Sources;
  readonly #matters: Matters;
  readonly #coming: readonly { readonly meeting: KnownMeeting; readonly title: string; readonly stems: readonly string[] }[];

  constructor(account: number, moment: Moment, sources: Sources, matters: Matters) {
    this.#account = account;
    this.#moment = moment;
    this.#sources = sources;
    this.#matters = matters;
    const coming = sources.calendar.between(account, moment.now, moment.now + SOON_SECONDS);
    this.#coming = coming
      .filter(({ startsAt }) => startsAt > moment.now)
      .map((meeting) => ({ meeting, title: fold(meeting.title), stems: stemsOf(meeting.title) }));
  }

  /** What tells most comes first. */
  async *find(): AsyncGenerator<NewInsight> {
    const since = this.#moment.now - CURRENT_SECONDS;
    for (const matter of this.#matters.changed(this.#account, since, MOST)) {
      await nextTurn();
      const found = this.#toChange(matter);
      if (found) yield found;
    }
    yield* this.#findOpen(since);
    await nextTurn();
    for (const { subject: words, sessions } of this.#matters.recurring(this.#account, since, FEWEST_SESSIONS, MOST)) {
      await nextTurn();
      const named = this.#matters.saidOf(this.#account, words);
      const evidence = this.#evidenceOf(named);
      const last = named.at(-1);
      if (!last || evidence.length < FEWEST_SESSIONS) continue;
      const subject = words.split(' ');
      yield {
        ...{ type: 'signals', subject, news_at: last.said_at, bases: toBases(evidence) },
        texts: writeSignals(last.name, sessions, evidence, this.#meetingAbout(subject, evidence), this.#moment),
      };
    }
  }

  /** Whether nothing is left to ask about an insight. */
  isSettled({ type, subject }: Insight, bases: readonly InsightBasis[]): boolean {
    if (type === 'signals') return false;
    if (type === 'deep_think') {
      const matters = this.#matters.sameMatter(this.#account, { stems: subject, dated: subject.length === 1 ? (subject[0] ?? '') : '' });
      return changeIn(matters, matters.at(-1)?.marks ?? []) === undefined;
    }
    const todo = bases.find(({ kind }) => kind === 'todo');
    if (todo) return this.#sources.todos.some(this.#account, [todo.ref]).every(({ completed }) => completed);
    const [asked] = bases;
    const recap = asked && this.#sources.recaps.find(this.#account, { chat: Number(asked.ref) });
    const question = recap?.next_steps.find((each) => isSameMatter(stemsOf(each), subject));
    return !recap || !question || isAnsweredLater(question, recap, this.#sources);
  }

  #toChange(matter: MarkedMatter): NewInsight | undefined {
    const found = changeIn(this.#matters.sameMatter(this.#account, matter), matter.marks);
    if (!found) return undefined;
    const { all, before, after, change } = found;
    const evidence = this.#evidenceOf(all);
    const shared = after.stems.filter((stem) => before.stems.includes(stem));
    const things = after.things.filter((thing) => before.text.toLowerCase().includes(thing));
    const name = nameOfMatter(after.text, (word) => shared.includes(beginningOf(word)), things);
    return {
      ...{ type: 'deep_think', subject: shared, news_at: after.said_at, bases: toBases(evidence) },
      texts: writeChange(name, change, evidence, this.#meetingAbout(shared, evidence), this.#moment),
    };
  }

  /** Questions and to-dos of sessions that are a week ago, first those that a meeting in the next days is about. */
  async *#findOpen(since: number): AsyncGenerator<NewInsight> {
    const { recaps, todos } = this.#sources;
    const open: OpenMatter[] = [];
    let last: Position | undefined = { time: this.#moment.now - OPEN_SECONDS, id: 0 };
    while (last) {
      const page: Recap[] = recaps.ofSessions(this.#account, last, SLICE);
      for (const recap of page.filter(({ end_at }) => end_at > since)) {
        const own = todos.some(this.#account, this.#todosOf(recap)).filter(({ completed, stage }) => !completed && stage === 'formal');
        const texts = [
          ...recap.next_steps.map((text) => ({ text, isQuestion: true })),
          ...own.map(({ id_str: todo, content: text }) => ({ text, isQuestion: false, todo })),
        ];
        for (const each of texts) {
          const stems = stemsOf(each.text);
          if (stems.length > 1) open.push({ ...each, recap, stems, meeting: this.#meetingAbout(stems, [{ ...each, recap }]) });
        }
      }
      const end = page.at(-1);
      last = page.length === SLICE && end && end.end_at > since ? { time: end.end_at, id: end.key } : undefined;
      await nextTurn();
    }
    const ranked = open.toSorted((one, other) => Number(Boolean(other.meeting)) - Number(Boolean(one.meeting)));
    for (const { meeting, stems: subject, todo, ...each } of ranked.slice(0, MOST)) {
      await nextTurn();
      if (each.isQuestion && isAnsweredLater(each.text, each.recap, this.#sources)) continue;
      const name = await this.#nameIn(each.text);
      yield {
        ...{ type: 'next_direction', subject, news_at: each.recap.started_at },
        bases: [...toBases([each]), ...(todo ? [{ kind: 'todo', ref: todo } as const] : [])],
        texts: writeOpen(each, name, meeting, this.#moment),
      };
    }
  }

  async #nameIn(text: string): Promise<string> {
    const [read = []] = await this.#sources.reader.read([text]);
    const things = thingsIn(read).map((thing) => thing.toLowerCase());
    const words = new Set(things.flatMap((thing) => thing.split(' ')));
    return nameOfMatter(text, (word) => words.has(word), things) || text;
  }

  /** The to-dos that were made of what was said in a session. */
  #todosOf({ listening }: Recap): string[] {
    return this.#sources.store
      .prepare<[number], string>('SELECT CAST(todo AS TEXT) FROM spoken_todo WHERE listening = ?')
      .pluck()
      .all(listening);
  }

  /** A meeting whose title names the matter, or that is held again. */
  #meetingAbout(stems: readonly string[], evidence: readonly Evidence[]): KnownMeeting | undefined {
    const titles = new Set(evidence.map(({ recap }) => fold(this.#titleOf(recap))));
    const isAbout = (named: readonly string[]) => named.length > 0 && named.every((stem) => stems.includes(stem));
    return this.#coming.find((each) => titles.has(each.title) || isAbout(each.stems) || isSameMatter(each.stems, stems))?.meeting;
  }

  #titleOf({ account, chat, title }: Recap): string {
    return this.#sources.chats.find(account, chat)?.title || titleOf({ title });
  }

  #evidenceOf(said: readonly { readonly chat: number; readonly text: string }[]): Evidence[] {
    return said.flatMap(({ chat, text }) => {
      const recap = this.#sources.recaps.find(this.#account, { chat });
      return recap ? { recap: { ...recap, title: this.#titleOf(recap) }, text } : [];
    });
  }
}
