import { withoutLead } from '../language/clauses.ts';
import { NUMBER, WEEKDAY } from '../language/date-words.ts';
import { capitalized } from '../language/wording.ts';

/** Finds what is to be kept in an order to remember it: "Remember I don't drink coffee". */

const ORDER =
  /^(?:remember|(?:don['’]?t|do not) (?:ever )?forget|keep in mind|(?:make|take) a note|note)(?: this(?=:))?(?::|,| that(?!['’])|)\s+(?<told>\S.*)$/isu;
/** "Remember that I'm a vegetarian, ok?", "… and remind me to tell Anna" */
const END =
  /,? (?:(?:and|but|so)(?: please)? (?:don['’]t|do not|remind|tell|ask|add|put|set|make|let|call|buy)(?!\p{L}).*|ok(?:ay)?|please|thanks|thank you|will you|would you)[\s.!?]*$/isu;

const BE = "am|are|is|was|were|has|have|had|do|does|did|can|could|will|would|must|should|may|might|cannot|\\p{L}+n['’]t";
const OFTEN =
  'belong|close|come|cost|drink|eat|expire|get|go|hate|keep|know|like|live|love|mean|need|open|own|pay|play|prefer|run|sleep|speak|start|study|take|teach|want|wear|work';
/** "The drinks" are no one who drinks. */
const SUBJECT = '(?:(?:the|my|our|an?) |(?!(?:the|my|our|an?) ))(?:\\S+ ){1,5}?';
/** Somebody or something, and what they do: "Anna is left-handed". "The milk" is rather to be bought, and "that song" to be enjoyed. */
const STATEMENT = new RegExp(
  `^(?:(?:i|we|i['’]?m|(?:i|we)['’]\\p{L}+) \\p{L}|${SUBJECT}(?:(?:${BE})(?!\\p{L})|(?:${OFTEN})(?:e?s)? )|\\S+['’]s (?:an?|the|not|\\p{L}+ing|allergic|called|\\p{L}+ed)(?!\\p{L}))`,
  'iu',
);
/** Who "she" is, nobody could tell later, and "you" is Zelu. "What I said" and "to call Anna" are no statements. */
const POINTING =
  /(?<!\p{L})you(?!\p{L})|^(?:s?he|it|they|his|her|its|their|your|this|these|those|that|there|to|about|me|us|who|whom|whose|what|which|when|where|why|how|if|the (?:time|day|night|one|guy|thing|place|scene|song|movie|film|joke|story))(?!\p{L})/iu;

const DAY = `(?:${WEEKDAY}|week|weekend|month|year|morning|afternoon|evening|night|time)`;
/** What holds only for a while isn't true any more when somebody reads it. */
const FOR_NOW = new RegExp(
  `^(?!.*\\b(?:always|every|each|${WEEKDAY}s)\\b).*\\b(?:at (?:\\d|${NUMBER}|half|noon)|today|tonight|tomorrow|yesterday|right now|at the moment|soon|later|(?:this|next|last|coming) ${DAY}|in (?:\\S+ )?(?:minutes?|hours?|days|weeks|months)|${WEEKDAY})\\b`,
  'i',
);
/** "I have to call Anna" is done one day, unless it is to be done again and again. */
const TO_DO =
  /^(?:i|we)(?:['’]ve| have)? (?:still |also )?(?:have to|got to|need to|must|should|want to|ought to)\b(?!.* (?:always|never|every|each)\b)/i;

/** What a sentence wants remembered, as a line that can stand by itself. */
export function toRemember(sentence: string): string | undefined {
  const { told = '' } = ORDER.exec(withoutLead(sentence))?.groups ?? {};
  const text = told.replace(END, '').trim();
  const isAsked = /\?$/.test(text) && !/^(?:please )?(?:can|could|would|will) you\b/i.test(sentence);
  const isLasting = STATEMENT.test(text) && !POINTING.test(text) && !FOR_NOW.test(text) && !TO_DO.test(text);
  return isLasting && !isAsked ? capitalized(text.replace(/\?+$/, '.')) : undefined;
}
