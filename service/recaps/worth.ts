import { likelyKinds, type Weights } from '../language/regression.ts';
import { rangeOf } from '../language/talk/likely.ts';
import { featuresOf, TALK_KINDS } from '../language/talk/read-talk.ts';
import { lengthOf, type Statement } from './statements.ts';
import learnt from './worth.json' with { type: 'json' };

/** Whether a statement tells what somebody who was away wants to know, learned from talks of which colleagues have noted what mattered. */

/** What a statement can tell, in the order of the weights. */
export const WORTH_KINDS = ['nothing', 'decided', 'promised', 'open', 'named'] as const;
export type Worth = Readonly<Record<(typeof WORTH_KINDS)[number], number>>;

const LIKELY = [0.05, 0.15, 0.3, 0.5, 0.75];

/** What counts of a statement, whatever its words are. */
const marksOf = (said: Statement): string[] => [
  ...TALK_KINDS.map((kind) => `${kind}${rangeOf(said.reading[kind], LIKELY)}`),
  `length${rangeOf(lengthOf(said), [3, 5, 8, 12, 18])}`,
  ...new Set(said.figures.map(({ kind }) => `figure ${kind}`)),
  `figures${Math.min(3, said.figures.length)}`,
  `things${Math.min(3, said.things.length)}`,
  `stems${rangeOf(said.stems.size, [1, 2, 3, 5, 8])}`,
  said.isQuestion ? 'asks' : 'says',
  said.points ? 'points' : 'names',
];

/** So near people still talk about the same thing, and so far away they come back to it. */
const NEAR = 15;
const FAR = 40;
/** What is said so soon before or after it shows how others take it. */
const NEIGHBORS = [-3, -2, -1, 1, 2, 3];
const AGREES =
  /^(?:yes|yeah|yep|sure|of course|okay|ok|fine|agreed|deal|perfect|great|good|lovely|done|will do|brilliant|works for me)\b/iu;

export class WorthReader {
  readonly #all: readonly Statement[];
  readonly #weights: Weights;
  /** Where something with the same beginning is said first, and where last. */
  readonly #reach = new Map<string, { readonly first: number; last: number }>();
  /** What else with the same beginning is said near each statement. */
  readonly #near: ReadonlySet<string>[];
  /** How much each speaker says compared with the others: whoever leads a talk sums it up. */
  readonly #ranks: ReadonlyMap<string, number>;
  readonly #read: Worth[] = [];

  constructor(all: readonly Statement[], weights: Weights = learnt) {
    this.#all = all;
    this.#weights = weights;
    const times = new Map<string, number>();
    const near = all.map(() => new Set<string>());
    this.#near = near;
    for (const [place, { speaker, stems }] of all.entries()) {
      times.set(speaker, (times.get(speaker) ?? 0) + 1);
      for (const stem of stems) {
        const reach = this.#reach.get(stem);
        if (reach && place - reach.last <= NEAR) for (const at of [reach.last, place]) near[at]?.add(stem);
        if (reach) reach.last = place;
        else this.#reach.set(stem, { first: place, last: place });
      }
    }
    const speakers = [...times].toSorted((a, b) => b[1] - a[1]);
    this.#ranks = new Map(speakers.map(([speaker], rank) => [speaker, rank]));
  }

  at(place: number): Worth {
    const known = this.#read[place];
    if (known) return known;
    const likely = likelyKinds(this.featuresAt(place), this.#weights, WORTH_KINDS.length);
    const worth = Object.fromEntries(WORTH_KINDS.map((kind, at) => [kind, likely[at] ?? 0])) as Worth;
    this.#read[place] = worth;
    return worth;
  }

  featuresAt(place: number): string[] {
    const said = this.#all[place];
    if (!said) return [];
    const reaches = [...said.stems].flatMap((stem) => this.#reach.get(stem) ?? []);
    const near = this.#near[place]?.size ?? 0;
    const far = reaches.filter(({ first, last }) => place - first > FAR || last - place > FAR).length;
    const later = reaches.filter(({ last }) => last - place > NEAR).length;
    return [
      ...featuresOf(said.words, said.isQuestion).map((feature) => `"${feature}"`),
      ...marksOf(said),
      ...[`near${Math.min(4, near)}`, `far${Math.min(3, far)}`, `later${Math.min(3, later)}`],
      `part${Math.floor((10 * place) / this.#all.length)}`,
      `speaker${this.#ranks.get(said.speaker)}`,
      ...NEIGHBORS.flatMap((away) => this.#beside(said, this.#all[place + away]).map((mark) => `(${away}) ${mark}`)),
    ];
  }

  #beside(said: Statement, other: Statement | undefined): string[] {
    if (!other) return ['none'];
    const [first = ''] = other.words.toLowerCase().split(' ', 1);
    return [
      other.speaker === said.speaker ? 'same speaker' : 'other speaker',
      `"${first}"`,
      `shared${Math.min(2, [...said.stems].filter((stem) => other.stems.has(stem)).length)}`,
      other.isQuestion ? 'asks' : 'says',
      `length${rangeOf(lengthOf(other), [3, 6, 12])}`,
      ...(AGREES.test(other.text) ? ['agrees'] : []),
    ];
  }
}
