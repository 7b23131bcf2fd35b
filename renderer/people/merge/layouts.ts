/** How the two cards of a question lie on the table. */

export interface RestPose {
  /** In px. */
  readonly x: number;
  readonly y: number;
  /** In degrees. */
  readonly turn: number;
  readonly scale: number;
}

export const PEOPLE_MERGE_LAYOUTS = {
  /** Just dealt: only the corners touch. */
  fan: { left: { x: 3, y: 2, turn: -4, scale: 1 }, right: { x: -3, y: -6, turn: 4.5, scale: 1 } },
  stagger: { left: { x: 0, y: -9, turn: -1.5, scale: 1 }, right: { x: 0, y: 9, turn: 1.5, scale: 0.97 } },
} satisfies Record<string, Record<'left' | 'right', RestPose>>;

export type PeopleMergeLayout = keyof typeof PEOPLE_MERGE_LAYOUTS;

export function pickPeopleMergeLayout(previous: PeopleMergeLayout | undefined): PeopleMergeLayout {
  const others = (Object.keys(PEOPLE_MERGE_LAYOUTS) as PeopleMergeLayout[]).filter((layout) => layout !== previous);
  return others[Math.floor(Math.random() * others.length)] ?? 'fan';
}

/** Each question keeps its layout, and no two in a row have the same. */
export class DealtLayouts {
  readonly #layouts = new Map<string, PeopleMergeLayout>();
  #last: PeopleMergeLayout | undefined;

  of(question: string): PeopleMergeLayout {
    const known = this.#layouts.get(question);
    if (known) return known;
    this.#last = pickPeopleMergeLayout(this.#last);
    this.#layouts.set(question, this.#last);
    return this.#last;
  }
}
