/** The short code that an agent shows when it has begun to sign in by itself. */

/** No vowels, so that they never spell a word. */
export const CODE_LETTERS = 'BCDFGHJKLMNPQRSTVWXZ';
export const CODE_LENGTH = 8;
export const CODE_GROUP = 4;
export const CODE_PLACEHOLDER = 'XXXX-XXXX';

/** What of a typed text belongs to a code, in two groups: "BCDF-GHJK". */
export function formatAgentCode(typed: string): string {
  const letters = [...typed.toUpperCase()].filter((letter) => CODE_LETTERS.includes(letter)).slice(0, CODE_LENGTH);
  if (letters.length > CODE_GROUP) letters.splice(CODE_GROUP, 0, '-');
  return letters.join('');
}

export const isCompleteAgentCode = (code: string): boolean => code.length === CODE_LENGTH + 1;
