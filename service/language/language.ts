import { MONTH, WEEKDAY } from './date-words.ts';
import { relatedTo } from './related-words.ts';
import { fold, stemOf } from './stem.ts';

/** What can be told of a text by its words alone, in English and German. */

/** The end of a sentence that isn't one: "12. Mai", "Dr. Silva". A time can end one: "at 3.", "on May 3." */
const UNFINISHED = new RegExp(
  `(?:^|\\s)(?:(?<!\\b(?:at|by|around|um|gegen|level|number|room|${MONTH})\\s)\\d{1,2}|dr|mrs?|ms|prof|st|no|nr|e\\.g|i\\.e|z\\.b)\\.\\s+$`,
  'i',
);
const LONGEST_UNFINISHED = 30;
/** What stands in quotation marks is a part of its sentence, up to the stop at its own end. What measures inches is none. */
const QUOTED = /(?<=(?:^|[\s(])["“„«])[^"“”„«»\n]{0,200}[^"“”„«»\s.!?…](?=[.!?…]*["”“»])/;
const ENDS = new RegExp(`(?<quoted>${QUOTED.source})|\\n+|(?<![.!?…])[.!?…]+["”’»)]*\\s+`, 'g');

export function sentencesOf(text: string): string[] {
  const sentences: string[] = [];
  let start = 0;
  for (const { 0: end, index, groups } of text.matchAll(ENDS)) {
    if (groups?.quoted) continue;
    const next = index + end.length;
    const goesOn =
      UNFINISHED.test(text.slice(Math.max(start, next - LONGEST_UNFINISHED), next)) ||
      (!/^[!?]+\s/.test(end) && /\p{Ll}/u.test(text.charAt(next)) && !/\p{Ll}/u.test(text.charAt(start)));
    if (goesOn && !end.includes('\n')) continue;
    sentences.push(text.slice(start, next));
    start = next;
  }
  return [...sentences, text.slice(start)].map((sentence) => sentence.trim()).filter(Boolean);
}

const HELPERS =
  'am|are|is|was|were|do|does|did|has|have|had|can|could|will|would|shall|should|must|may|might|bin|bist|ist|sind|war|waren|habe|hast|hat|haben|kann|können|muss|müssen|soll|sollen|wird|werden';
const PERSONS =
  'i|we|you|he|she|it|they|there|the|a|an|any|my|our|your|his|her|their|this|that|these|those|ich|wir|du|er|sie|es|der|die|das|ein|eine|mein|meine|unser|unsere';
const QUESTION_WORDS = 'what|when|where|who|whom|whose|which|how|why|was|wann|wo|wohin|wer|wem|wen|wie|warum|welche[rsn]?';
/** What tells something must never pass for a question: it could not be found again. */
const QUESTIONS = [
  /[?？؟]["”’»)\s\p{Extended_Pictographic}]*$/u,
  // "When is the flight"; but "When Anna is here, we eat" tells something.
  new RegExp(`^(?:and |but |so |und )?(?:${QUESTION_WORDS})(?:['’]s| (?:${HELPERS}))(?!\\p{L})`, 'iu'),
  // "What time does the train leave"
  new RegExp(`^(?:what|which|whose|how|welche[rsn]?|wie) (?:[\\p{L}\\p{N}]+ ){1,2}(?:${HELPERS}) [^,]+$`, 'iu'),
  // "Who brings the camera"; but "What I said was wrong" tells something.
  /^(?:who(?:m|se)?|which|why|how)(?! (?:i|we|you|he|she|they|it)\b)(?= \p{L}{2})/iu,
  // "What happens if it rains", "What changed since Monday"; but "What changed my mind was the price" tells something.
  /^what (?:\p{L}+[^s\s]s|happened|came|went|made|else|changed(?! (?:my|our|his|her|their)\b))(?!\p{L})/iu,
  // "Until when can I reach her"
  /^(?:at|on|in|for|from|since|until|till|by|to|with|about|of) (?:wh(?:at|en|om|ich|ose|ere)|how)(?!\p{L})/iu,
  /^(?:wann|wo|wohin|wer|wem|wen|warum) [^,]+$/iu,
  new RegExp(`^(?:(?!ha(?:ve|d) an? )(?:${HELPERS})|(?:${HELPERS})n['’]t|don['’]t|can['’]t|won['’]t) (?:${PERSONS})(?!\\p{L})`, 'iu'),
  // "Has Ben still got my drill"
  /^(?:did|does|has|is|are|was|were|can|could|would|will|should|do(?= \p{L}+s ))(?:n['’]t)? (?!(?:be|been|being|not|done|gone|very|so|too|really|just|all|fine|ok|okay|good|great|nice)(?!\p{L}))\p{L}+ \p{L}/iu,
  /^(?:please |bitte )?(?:tell me|show me|remind me (?:of )?(?:what|when|where|who|why|which|how)|find|search|look for|look up|list (?:all|my)|zeige? mir|suche?|finde)(?!\p{L})/iu,
];

/** "And in June?" goes on with the question before. */
const FOLLOW_UP = [
  /^(?:and|und)(?:\s+\S+){0,4}\s*[?？]+$/iu,
  new RegExp(
    `^(?:and|und) (?:(?:in|on|for|to|from|with|at|im|am|nach|für|mit) \\S+|today|tomorrow|heute|morgen|${WEEKDAY}|\\p{L}+['’]s)$`,
    'iu',
  ),
  /^(?:(?:and )?(?:what|how) about|(?:und )?was ist mit)(?:\s+\S+){1,5}$/iu,
];

export const isFollowUp = (text: string): boolean =>
  FOLLOW_UP.some((pattern) =>
    pattern.test(
      text.trim().replace(/^(?:(?:ok(?:ay)?|right|thanks|good|great|cool|nice|perfect|oh|ah)[,.!]* )+(?=and\b|(?:what|how) about\b)/i, ''),
    ),
  ) ||
  (isQuestion(text) && /^\s*\p{L}+\s*[?？]+\s*$/u.test(text));

/** Whether a text ends with a question. */
export const isAsking = (text: string): boolean => /[?？؟]["”’»)\s]*$/u.test(text);

export const isQuestion = (sentence: string): boolean => [...FOLLOW_UP, ...QUESTIONS].some((pattern) => pattern.test(sentence));

/** Words that say nothing of what a question is about. */
const COMMON = new Set(
  `a about after again all also am an and any anybody anyone anything are as at be because been before being but by can could did do does doing
  done for from get give go going got had has have having he her here hers him his how i if in into is it its just know let like look many may me
  mine more most much must my need no not of off on one or our ours out over please said say says search she should show so some somebody someone
  something tell than thank thanks that the their them then there these they thing things this those time to today told tomorrow too up us very was we were what
  when where which who whom whose why will with would write wrote yesterday you your yours zelu find file files document attachment to-do to-dos todo todos
  aber alle als am an auch auf aus bei bin bis bist bitte da das dass dein dem den der des die dies diese dir doch du ein eine einem einen einer
  er es euch für gestern heute morgen geht habe haben hast hat ich ihm ihn ihr im in ist ja kann können mal mein meine mich mir mit muss müssen nach nicht noch nur ob
  oder sag sich sie sind so soll sollen über um und uns unser vom von vor wann war waren was wem wen wenn wer werden wie wir wird wo wohin
  wurde zeig zu zum zur datei dokument`.split(/\s+/),
);

const WORD = /[\p{L}\p{N}]+(?:[.:-][\p{L}\p{N}]+)*/gu;

/** "isn't" as a whole, and the ending of "it's". */
const SHORTENED = /(?<!\p{L})\p{L}+n['’]t(?!\p{L})|['’](?:s|re|m|ll|ve|d|t)(?!\p{L})/giu;

/** The words that a search can go by, as they are written, each once. */
export function wordsOf(text: string): string[] {
  const words = new Map<string, string>();
  for (const { 0: word, index } of text.replace(SHORTENED, '').matchAll(WORD)) {
    const key = word.toLowerCase();
    const isMonth = word === 'May' && index > 0;
    const isCommon = COMMON.has(key) || (key.length === 1 && !/\d/.test(key));
    if ((!isCommon || isMonth) && !words.has(key)) words.set(key, word);
  }
  return [...words.values()];
}

/** Words written large that don't begin a sentence: what a question can't do without. */
export function namesIn(words: readonly string[], text: string): string[] {
  const starts = new Set(sentencesOf(text).map((sentence) => sentence.match(WORD)?.[0]));
  return words.filter((word) => /^\p{Lu}/u.test(word) && !starts.has(word));
}

/** The words, each followed by those that a text could use in its place. */
export const withRelated = (words: readonly string[]): string[] => words.flatMap((word) => [word, ...relatedTo(word)]);

const LONGEST_ENDING = 3;
const SHORTEST_START = 5;
/** Whether two words are forms of one that isn't regular: "decide" and "decision", but not "seven" and "seventy". */
function isAlike(one: string, other: string): boolean {
  let shared = 0;
  while (shared < one.length && one[shared] === other[shared]) shared++;
  if (shared < SHORTEST_START || Math.max(one.length, other.length) - shared > LONGEST_ENDING) return false;
  const isNumber = /^t(?:y|een)/.test(one.slice(shared)) || /^t(?:y|een)/.test(other.slice(shared));
  return !isNumber && !/\d/.test(one + other);
}

interface Held {
  readonly words: readonly string[];
  readonly stems: ReadonlySet<string>;
}

/** A question is held against each text many times. */
const read = new Map<string, Held>();
const MOST_READ = 500;

function holdingsOf(text: string): Held {
  const known = read.get(text);
  if (known) return known;
  const words = (fold(text).match(WORD) ?? []).flatMap((word) => [word, ...word.split(/[.:-]/)]);
  const held = { words, stems: new Set(words.map(stemOf)) };
  if (read.size >= MOST_READ) read.clear();
  read.set(text, held);
  return held;
}

/** Those of the words that a text holds, in any of their forms; or other words for them, unless these don't count. */
export function wordsIn(text: string, words: readonly string[], others = true): string[] {
  const { words: held, stems } = holdingsOf(text);
  const isFormHeld = (folded: string) => held.some((each) => isAlike(folded, each));
  const isHeld = (word: string) => stems.has(stemOf(word)) || isFormHeld(fold(word));
  return words.filter((word) => isHeld(word) || (others && relatedTo(word).some((other) => stems.has(stemOf(other)))));
}

/** Those of the words that a text holds in any way, also where only the beginning of one was typed. */
export function wordsBegunIn(text: string, words: readonly string[]): string[] {
  const { words: held } = holdingsOf(text);
  const isBegun = (folded: string) => held.some((each) => each.startsWith(folded));
  return words.filter((word) => isBegun(fold(word)) || wordsIn(text, [word]).length > 0);
}
