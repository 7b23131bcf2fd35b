import { describeRequestFailure } from '../server/describe-failure.ts';

/** Numbers that only say something to who has written the service. */
const MEANINGLESS = /^status \d+$/i;

/** What a failure says to users, if it says anything to them. */
export function fileActionErrorMessage(failure: unknown): string | undefined {
  const message = describeRequestFailure(failure);
  return message && !MEANINGLESS.test(message) ? message : undefined;
}
