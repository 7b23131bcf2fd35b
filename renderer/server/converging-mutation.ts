import { revalidateUntilApplied } from './revalidation.ts';

export interface ConvergingMutation<T> {
  readonly mutation: () => Promise<unknown>;
  /** Puts the effect of the write into the page's cached data. */
  readonly applyLocalProjection: () => void;
  readonly revalidate: () => Promise<T | undefined>;
  readonly isApplied: (data: T) => boolean;
}

/**
 * Writes to the server, shows the effect at once, and reads again until the server's lists show it too. Answers whether they did.
 * Only the write itself can fail; what the page shows stays in any case.
 */
export async function runConvergingMutation<T>({
  mutation,
  applyLocalProjection,
  revalidate,
  isApplied,
}: ConvergingMutation<T>): Promise<boolean> {
  await mutation();
  applyLocalProjection();
  return revalidateUntilApplied(revalidate, isApplied);
}
