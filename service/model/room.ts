/** Some servers silently cut all that is longer than 4,096 tokens, the answer included. */
const CONTEXT_TOKENS = 4096;
const ANSWER_TOKENS = 1100;
/** What stands around each message. */
const FRAME_TOKENS = 20;

/** How many tokens a sign takes at most with usual models. Digits, points and signs like those of Japanese take one each. */
const LATIN = /[\p{Script=Latin}\s]/gu;
const LATIN_TOKENS = 0.3;
const OTHER_LETTERS = /[\p{Script=Cyrillic}\p{Script=Greek}\p{Script=Arabic}\p{Script=Hebrew}]/gu;
const OTHER_LETTER_TOKENS = 0.5;

/** About as many tokens as a text takes, and seldom fewer. */
export function tokensIn(text: string): number {
  const latin = text.match(LATIN)?.length ?? 0;
  const others = text.match(OTHER_LETTERS)?.length ?? 0;
  return Math.ceil(latin * LATIN_TOKENS + others * OTHER_LETTER_TOKENS + (text.length - latin - others));
}

/**
 * What a request can hold beside `always`, which stands in it in any case. `parts` come with the most fitting first: those
 * at the end are left out first, and one that is too long by itself makes room for others. They keep their order.
 */
export function whatFits<T>(always: readonly string[], parts: readonly T[], textOf: (part: T) => string): T[] {
  const sizeOf = (text: string) => tokensIn(text) + FRAME_TOKENS;
  let room = always.reduce((left, text) => left - sizeOf(text), CONTEXT_TOKENS - ANSWER_TOKENS);
  return parts.filter((part) => {
    const size = sizeOf(textOf(part));
    if (size > room) return false;
    room -= size;
    return true;
  });
}
