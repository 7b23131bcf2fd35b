import { readRepeat } from '../language/moments.ts';

/** "Let the rent come back every month", "The bins should come up every week" */
const AGAIN =
  /^(?:let (?<let>.+?)|(?<thing>.+?) (?:should|must|has to|have to|needs? to)) (?:come (?:back|up|round|again)|be repeated|repeat|recur)(?!\p{L})/iu;

/** What is to come again and again, as an order to repeat it. */
export function readComesAgain(sentence: string): string | undefined {
  const { let: named, thing = named } = AGAIN.exec(sentence)?.groups ?? {};
  const repeat = thing ? readRepeat(sentence) : undefined;
  return repeat?.recurrence ? `repeat ${thing} ${repeat.words}` : undefined;
}
