import { shares, type Weights } from '../language/regression.ts';
import { rangeOf } from '../language/talk/likely.ts';
import { featuresOf, TALK_KINDS } from '../language/talk/read-talk.ts';
import { Contexts } from './context.ts';
import type { Statement } from './statements.ts';
import learnt from './worth.json' with { type: 'json' };

/** Whether a line tells what somebody who was away wants to know, learned from talks of which colleagues have noted what mattered. */

/** What a line can tell, in the order of the weights. */
export const WORTH_KINDS = ['nothing', 'decided', 'promised', 'open', 'named'] as const;
export type Worth = Readonly<Record<(typeof WORTH_KINDS)[number], number>>;

/** A statement with what is read around it. */
export interface Excerpt {
  readonly place: number;
  readonly from: readonly Statement[];
}

const LIKELY = [0.05, 0.15, 0.3, 0.5, 0.75];
const lengthOf = ({ words }: Statement) => words.split(' ').length;

/** What counts of a statement, whatever its words are. */
const marksOf = (said: Statement): string[] => [
  ...TALK_KINDS.map((kind) => `${kind}${rangeOf(said.reading[kind], LIKELY)}`),
  `length${rangeOf(lengthOf(said), [3, 5, 8, 12, 18])}`,
  ...new Set(said.figures.map(({ kind }) => `figure ${kind}`)),
  `figures${Math.min(3, said.figures.length)}`,
  ...(said.isQuestion ? ['asks'] : []),
];

/** So near people still talk about the same thing, and so far away they come back to it. */
const NEAR = 15;
const FAR = 40;
/** Whoever speaks so soon before or after it may explain or answer it. */
const NEIGHBORS = [-2, -1, 1, 2];
/** So many statements before and after can be the reply. */
const REPLY_REACH = 3;

export class WorthReader {
  readonly #all: readonly Statement[];
  readonly #weights: Weights;
  readonly #places = new Map<string, number[]>();
  readonly #placeOf: ReadonlyMap<Statement, number>;
  readonly #contexts: Contexts;
  /** What speaks for each kind in one statement is the same in all lines with it. */
  readonly #sums = new Map<string, readonly number[]>();

  constructor(all: readonly Statement[], weights: Weights = learnt) {
    this.#all = all;
    this.#weights = weights;
    this.#contexts = new Contexts(all);
    this.#placeOf = new Map(all.map((said, place) => [said, place]));
    for (const [place, { stems }] of all.entries()) {
      for (const stem of stems) {
        const places = this.#places.get(stem);
        if (places) places.push(place);
        else this.#places.set(stem, [place]);
      }
    }
  }

  /** The statement alone, with what explains it, with the reply to it, or with what its speaker says next. */
  around(place: number): Excerpt[] {
    const said = this.#all[place];
    if (!said) return [];
    const before = this.#contexts.of(place);
    const reply = this.#all.slice(place + 1, place + 1 + REPLY_REACH).find(({ speaker }) => speaker !== said.speaker);
    const next = this.#all[place + 1];
    return [
      [said],
      ...(before.length > 0 ? [[...before, said]] : []),
      ...(reply ? [[said, reply]] : []),
      ...(reply && before.length > 0 ? [[...before, said, reply]] : []),
      ...(next?.speaker === said.speaker ? [[said, next]] : []),
    ].map((from) => ({ place, from }));
  }

  read(excerpt: Excerpt): Worth {
    const sums = this.#parts(excerpt).reduce<readonly number[]>(
      (all, [name, features]) => {
        const own = (name && this.#sums.get(name)) || this.#sum(features());
        if (name) this.#sums.set(name, own);
        return all.map((sum, kind) => sum + (own[kind] ?? 0));
      },
      this.#sum(['']),
    );
    const likely = shares(sums.map((sum) => sum / 100));
    return Object.fromEntries(WORTH_KINDS.map((kind, at) => [kind, likely[at] ?? 0])) as Worth;
  }

  featuresOf(excerpt: Excerpt): string[] {
    return this.#parts(excerpt).flatMap(([, features]) => [...new Set(features())]);
  }

  #sum(features: readonly string[]): readonly number[] {
    const rows = [...new Set(features)].flatMap((feature) => (Object.hasOwn(this.#weights, feature) ? [this.#weights[feature] ?? []] : []));
    return WORTH_KINDS.map((_, kind) => rows.reduce((sum, row) => sum + (row[kind] ?? 0), 0));
  }

  /** What is known of it, with a name for what other lines share. */
  #parts({ place, from }: Excerpt): (readonly [name: string, features: () => string[]])[] {
    const others = from.flatMap((said) => {
      const at = this.#placeOf.get(said) ?? place;
      const role = at < place ? 'before' : 'after';
      return at === place ? [] : [[`${role} ${at}`, () => this.#ofOther(said, role)] as const];
    });
    return [[`${place}`, () => this.#ofStatement(place)], ...others, ['', () => this.#ofLine(place, from)]];
  }

  #ofOther(said: Statement, role: string): string[] {
    const words = featuresOf(said.words, said.isQuestion).filter((feature) => !feature.includes(' '));
    return [...marksOf(said).map((mark) => `(${role}) ${mark}`), ...words.map((word) => `(${role}) "${word}"`)];
  }

  #ofStatement(place: number): string[] {
    const said = this.#all[place] as Statement;
    const count = (isThere: (away: number) => boolean) =>
      [...said.stems].filter((stem) => this.#places.get(stem)?.some((other) => isThere(other - place))).length;
    const near = count((away) => away !== 0 && Math.abs(away) <= NEAR);
    const far = count((away) => Math.abs(away) > FAR);
    const later = count((away) => away > NEAR);
    const neighbors = NEIGHBORS.flatMap((away) => {
      const other = this.#all[place + away];
      if (!other) return [`(${away}) none`];
      const shared = [...said.stems].filter((stem) => other.stems.has(stem)).length;
      const [first = ''] = other.words.toLowerCase().split(' ', 1);
      const whose = other.speaker === said.speaker ? 'same speaker' : 'other speaker';
      return [...marksOf(other), whose, `"${first}"`, `shared${Math.min(2, shared)}`].map((mark) => `(${away}) ${mark}`);
    });
    return [
      ...featuresOf(said.words, said.isQuestion).map((feature) => `"${feature}"`),
      ...marksOf(said),
      ...[`near${Math.min(4, near)}`, `far${Math.min(3, far)}`, `later${Math.min(3, later)}`],
      ...[`stems${rangeOf(said.stems.size, [1, 2, 3, 5, 8])}`, `things${Math.min(3, said.things.length)}`],
      said.points ? 'points' : 'names',
      `part${Math.floor((5 * place) / this.#all.length)}`,
      ...neighbors,
    ];
  }

  #ofLine(place: number, from: readonly Statement[]): string[] {
    const stems = new Set(from.flatMap((said) => [...said.stems]));
    const figures = new Set(from.flatMap((said) => said.figures.map(({ value }) => value)));
    const words = from.reduce((sum, said) => sum + lengthOf(said), 0);
    const recurring = [...stems].filter((stem) => (this.#places.get(stem)?.length ?? 0) >= 3).length;
    const places = from.map((said) => this.#placeOf.get(said) ?? place);
    return [
      `line ${places.some((at) => at < place) ? 'explained ' : ''}${places.some((at) => at > place) ? 'answered' : ''}`,
      `line words${rangeOf(words, [5, 8, 12, 18, 25, 35, 50])}`,
      `line stems${rangeOf(stems.size, [1, 2, 3, 4, 6, 8, 11])}`,
      `line figures${Math.min(4, figures.size)}`,
      `line statements${from.length}`,
      `line density${rangeOf(stems.size / words, [0.1, 0.15, 0.2, 0.25, 0.3, 0.4])}`,
      `line recurring${rangeOf(recurring, [1, 2, 3, 4, 6, 8])}`,
    ];
  }
}
