import { revalidateUntilApplied } from './revalidation.ts';

export interface ConvergingMutation<T, Answer> {
  readonly mutation: () => Promise<Answer>;
  /** Puts the effect of the write into the page's cached data. */
  readonly applyLocalProjection: (answer: Answer) => void;
  readonly revalidate: () => Promise<T | undefined>;
  readonly isApplied: (data: T) => boolean;
}

/**
 * Writes to the server, shows the effect at once, and reads again until the server's lists show it too. Answers whether they did.
 * Only the write itself can fail; what the page shows stays in any case.
 */
export async function runConvergingMutation<T, Answer>({
  mutation,
  applyLocalProjection,
  revalidate,
  isApplied,
}: ConvergingMutation<T, Answer>): Promise<boolean> {
  applyLocalProjection(await mutation());
  return revalidateUntilApplied(revalidate, isApplied);
}
