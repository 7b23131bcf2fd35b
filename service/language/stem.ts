/** What the forms of a word have in common. */

/** Without accents and capitals. */
export const fold = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

const SHORTEST = 3;

/** "Plan" for "planned", "citi" for "cities": what all regular forms of an English word share, and often no word itself. */
export function stemOf(word: string): string {
  const whole = fold(word);
  const bare = whole
    .replace(/(?<=\p{L}{2})(?:ies|ied)$/u, 'y')
    .replace(/(?<=(?:[sxz]|[cs]h))es$|(?<=\p{L}{2}[^su\d])s$/u, '')
    .replace(/(?<=[aeiouy]\p{L}*[^e\d])(?:ed|ing)$/u, '');
  return (bare.length < SHORTEST ? whole : bare).replace(/(?<=\p{L}{3})e$|(\p{L})(?=\1$)/u, '').replace(/y$/, 'i');
}
