import type { ServiceContext } from '../context.ts';
import { wordsIn } from '../language/language.ts';
import { closed } from '../language/wording.ts';
import { isDoubtedByNow } from './doubtful.ts';
import { headOf } from './matters.ts';
import { insteadByNow, saidSince } from './outdated.ts';
import { putRight } from './put-right.ts';
import { readSource, type SourceStores } from './sources.ts';
import { correctionsOf } from './taken-back.ts';
import { type DayOfYear, daySaidOf, isSameDay } from './topic-days.ts';
import { denies, isOfTrouble, settledIn, wellAgainIn } from './topic-repairs.ts';
import type { Moment, Topic } from './topics.ts';
import { lastingIn } from './understood-later.ts';

type Stores = SourceStores & Pick<ServiceContext, 'topics'>;

/** What was said of a topic longer ago isn't what is new of it. */
const MOST_READ = 20;
/** What so many meetings were about is worth finding again, whatever was said there. */
const FEWEST_MEETINGS = 2;

type SaidDay = DayOfYear & Pick<Moment, 'source' | 'made_at'>;

/** What of all that was said of a topic is still true, and understood by itself. */
export class TopicQuotes {
  readonly #stores: Stores;
  readonly #topic: Pick<Topic, 'id' | 'account'>;
  readonly #known = new Map<number, readonly string[]>();
  /** The naming one first */
  readonly #words: readonly string[];
  /** The newest first */
  readonly #said: readonly Moment[];
  #days: readonly SaidDay[] | undefined;

  constructor(topic: Pick<Topic, 'id' | 'account'>, stores: Stores) {
    this.#stores = stores;
    this.#topic = topic;
    this.#words = stores.topics.wordsOf(topic);
    this.#said = stores.topics.moments(topic, 'said', MOST_READ);
  }

  /** The newest moment that tells something of the topic, else the last one that leads to a meeting or a file; a task doesn't. */
  newest(): Moment | undefined {
    return (
      this.#said.find((moment) => this.of(moment).length > 0) ??
      this.#said.find(({ kind }) => kind !== 'note') ??
      this.#said[0] ??
      this.#stores.topics.moments(this.#topic, 'told', 1)[0]
    );
  }

  /** Whether its page tells anything, or leads to several meetings, or to one or a file that is called so. */
  isTelling(): boolean {
    if (this.#said.filter(({ kind }) => kind === 'session').length >= FEWEST_MEETINGS) return true;
    const isCalledSo = (moment: Moment) => wordsIn(readSource(moment, this.#stores)?.title ?? '', this.#words.slice(0, 1)).length > 0;
    return this.#said.some((moment) => this.of(moment).length > 0) || this.#said.some(isCalledSo);
  }

  /** What a moment says of it. A task is its title. */
  of(moment: Moment): readonly string[] {
    const known = this.#known.get(moment.source) ?? (moment.kind === 'task' ? [moment.passage] : this.#read(moment));
    this.#known.set(moment.source, known);
    return known;
  }

  #read(moment: Moment): readonly string[] {
    const { kind, ref, passage, made_at } = moment;
    const { account } = this.#topic;
    const { messages } = this.#stores.chats;
    const words = this.#words.map(headOf);
    const later = this.#said.filter((each) => each.kind === 'note' && each.made_at > made_at).map((each) => each.passage);
    const isWell = later.some((note) => wellAgainIn(note, words) !== undefined);
    // A file says how things are to be, and the last word on something stands.
    const isLast = kind === 'file' || (this.#said[0]?.made_at ?? 0) <= made_at;
    const lasting = lastingIn(passage, words, { isOwn: kind === 'note' });
    const wellAgain = kind === 'note' && lasting.length === 0 ? wellAgainIn(passage, words) : undefined;
    const known = [...lasting, ...(wellAgain ? [wellAgain] : [])].flatMap((said) => {
      const text = isLast ? said : settledIn(said);
      if (!text || this.#isOnOldDay(moment, text)) return [];
      if ((isWell && isOfTrouble(text) && text !== wellAgain) || later.some((note) => denies(note, text))) return [];
      const since = saidSince(account, text, made_at, messages);
      const now = insteadByNow(text, since);
      if (now === undefined && isDoubtedByNow(text, since)) return [];
      // It may stand there by itself, and no meeting has said it.
      const isToldHere = kind === 'note' && now && lastingIn(now, words, { isOwn: true }).length === 0;
      return now === undefined ? text : isToldHere ? now : [];
    });
    if (kind !== 'note' || known.length === 0) return known;
    const corrections = correctionsOf(account, { id: ref, text: passage, createAt: made_at }, messages);
    if (corrections.length === 0) return known;
    const right = corrections.reduce<readonly string[] | undefined>((lines, said) => lines && putRight(lines, said), known);
    return right ?? [...known, ...corrections].map(closed);
  }

  /** Whether a sentence gives the topic a day that it no longer has. An old plan may be added after the day was moved. */
  #isOnOldDay({ source, made_at }: Moment, text: string): boolean {
    const day = daySaidOf(this.#words[0] ?? '', text);
    if (!day) return false;
    this.#days ??= this.#said.filter(({ kind }) => kind !== 'file').flatMap((moment) => this.#daysIn(moment));
    const [last] = this.#days;
    const isOlder = last !== undefined && (last.made_at > made_at || last.source === source);
    return last !== undefined && !isSameDay(last, day) && (isOlder || this.#days.some((other) => isSameDay(other, day)));
  }

  /** On which days a talk or a note puts it, the last one first. */
  #daysIn(moment: Moment): SaidDay[] {
    const { source, made_at } = moment;
    const { passages = [] } = readSource(moment, this.#stores) ?? {};
    const days = passages.flatMap((passage) => daySaidOf(this.#words[0] ?? '', passage) ?? []);
    return days.map((day) => ({ ...day, source, made_at })).toReversed();
  }
}
