/** What is learned from talks that people have divided and named: how much each clue speaks for something. */

/** What is there to be seen, each with how much of it. */
export type Clues = readonly (readonly [name: string, amount: number])[];

/** What one of each clue speaks for, in hundredths. The one without a name always counts. */
export type ClueWeights = Readonly<Record<string, number>>;

/** Above 0 where more speaks for it than against it. */
export const weigh = (weights: ClueWeights, clues: Clues): number =>
  clues.reduce((sum, [name, amount]) => sum + (Object.hasOwn(weights, name) ? (weights[name] ?? 0) : 0) * amount, weights[''] ?? 0) / 100;
