/** Written text as it is said: in small letters and without marks, for all that reads words. */
export const plainWords = (written: string): string =>
  written
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}'’\s-]/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim();
