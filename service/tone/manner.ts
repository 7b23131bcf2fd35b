/** The two things that the assistant finds in a tone: whether answers are to be short, and what to call the user. */
export interface Manner {
  readonly isShort: boolean;
  /** Empty where the tone names none. */
  readonly name: string;
}

const NOT = /\b(?:not|never|no|avoid|without|less|\w+n['’]t)\b/i;
const SHORT = /\b(?:short(?:er)?|brief(?:ly)?|concise(?:ly)?|succinct(?:ly)?|terse(?:ly)?|to the point|few words)\b/i;
const LONG = /\b(?:long(?:er)?|lengthy|detailed|in detail|verbose|wordy)\b/i;

/** What a part of a sentence says of the length of answers, if anything. */
function wantsShort(clause: string): boolean | undefined {
  const isShort = SHORT.test(clause);
  if (!isShort && !LONG.test(clause)) return undefined;
  return NOT.test(clause) !== isShort;
}

const WORD = String.raw`(?:(?:dr|mrs?|ms|prof)\. ?)?[\p{L}\p{N}][\p{L}\p{M}\p{N}'’-]*`;
/** They go on with the sentence, and belong to no name. */
const OTHER_WORDS = [
  'and|but|or|when|whenever|while|until|unless|if|because|since|as|like|by|in|at|on|for|from|to|with|during',
  'please|instead|rather|not|back|later|now|again|too|always|sometimes|only|every|each|all|my|anything|anytime|whatever',
].join('|');
const OTHER = String.raw`(?!(?:${OTHER_WORDS})\b)`;
const CALL = new RegExp(String.raw`\b(?:call|address) me (?:as )?["“'‘]?(?<name>${OTHER}${WORD}(?: ${OTHER}${WORD}){0,3})`, 'giu');

/** Whether the part of a sentence that leads there says no: "I don't want you to call me …". */
const isRefused = (before: string) => NOT.test(before.split(/[,.;:!?\n]|\b(?:but|and)\b/i).at(-1) ?? '');

export function readManner(tone: string): Manner {
  const lengths = tone.split(/[,.;:!?\n]|\bbut\b/i).flatMap((clause) => wantsShort(clause) ?? []);
  const names = [...tone.matchAll(CALL)].flatMap(({ groups, index }) => (isRefused(tone.slice(0, index)) ? [] : (groups?.name ?? [])));
  return { isShort: lengths.at(-1) === true, name: names.at(-1)?.replace(/['’]$/, '') ?? '' };
}
