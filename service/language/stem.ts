/** What the forms of a word have in common. */

/** Without accents and capitals. */
export const fold = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

const SHORTEST = 3;
/** Without its last letter, each would be another word: "car", "win", and Mr Vane would be a van. */
const WITH_E =
  /^(?:bar|bit|car|cod|cub|cut|fin|fir|hat|her|hop|kit|mad|mat|not|pin|plan|rat|rid|rob|sit|star|tap|ton|tub|us|van|wal|win)e(?=s?$)/;

/** "Plan" for "planned", "citi" for "cities": what all regular forms of an English word share, and often no word itself. */
export function stemOf(word: string): string {
  // "The 19th" is "January 19".
  const whole = fold(word).replace(/(?<=^\d+)(?:st|nd|rd|th)$/, '');
  const short = WITH_E.exec(whole)?.[0];
  if (short) return short;
  const bare = whole
    .replace(/(?<=\p{L}{2})(?:ies|ied)$/u, 'y')
    .replace(/(?<=(?:[sxz]|[cs]h))es$|(?<=\p{L}{2}[^su\d])s$/u, '')
    // "Evening" is no form of "even".
    .replace(/(?<=[aeiouy]\p{L}*[^e\d])(?<!^even)(?:ed|ing)$/u, '');
  return (bare.length < SHORTEST ? whole : bare).replace(/(?<=\p{L}{3})e$|(\p{L})(?=\1$)/u, '').replace(/y$/, 'i');
}
