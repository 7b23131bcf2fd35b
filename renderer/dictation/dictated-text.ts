import type { DictationTranscript } from '../../common/dictation.ts';

export const dictatedText = ({ committedText, partialText }: DictationTranscript): string =>
  [committedText.trim(), partialText.trim()].filter(Boolean).join(' ');

/** Where a sentence has ended, also within quotation marks or brackets, or a line. The command of a skill belongs to none. */
const BEFORE_SENTENCE = /(?:^(?:\/\S+\s*)?|[.!?…。！？]["”'’»)\]]*\s*|\n\s*)$/u;

/** They have their capital everywhere: "I’m", "Friday", "iPhone", "NATO". */
const ALWAYS_CAPITAL =
  /^(?:I(?!\p{L})|\p{L}+[\p{Lu}\p{N}]|(?:Mon|Tues|Wednes|Thurs|Fri|Satur|Sun)days?(?!\p{L})|(?:January|February|April|June|July|August|September|October|November|December)(?!\p{L}))/u;
/** Somebody's name often follows: "Ask Anna", "with Anna". */
const BEFORE_NAME =
  /(?:^|\s)(?:ask|tell|call|email|text|message|invite|thank|meet|remind|join|with|to|from|for|by|and|or|dear|hi|hello|hey|mrs?\.?|ms\.?|dr\.?)\s*$/iu;
const NO_NAME =
  /^(?:an?|the|th(?:is|at|ese|ose|ey|ere|en)|my|your|our|their|his|her|its|it|some|any|every|all|both|each|we|you|he|she|here|and|or|but|so|because|if|when|while|where|who|what|which|how|why|to|of|for|from|with|in|on|at|by|about|after|before|until|is|are|was|were|be|do|does|did|have|has|had|can|could|will|would|should|not|no|yes|please|maybe|just|only|more|let|make|get|go|come|send|see|say|tell|ask|call|bring|take|give|buy|write|read|look|find|check|meet|today|tomorrow|tonight)(?!\p{L})/iu;

const beginsWith = (text: string, term: string) => text.startsWith(term) && !/^\p{L}/u.test(text.slice(term.length));

const keepsCapital = (draft: string, dictated: string, terms: readonly string[]) =>
  ALWAYS_CAPITAL.test(dictated) || (BEFORE_NAME.test(draft) && !NO_NAME.test(dictated)) || terms.some((term) => beginsWith(dictated, term));

/** What was said as a sentence, but goes on with one: its capital doesn't belong there, nor the full stop, as the user hasn't ended theirs. */
function asPart(draft: string, dictated: string, terms: readonly string[]): string {
  const begin = keepsCapital(draft, dictated, terms) ? dictated.charAt(0) : dictated.charAt(0).toLowerCase();
  const text = begin + dictated.slice(1);
  return /[.?!…]\s/u.test(text) ? text : text.replace(/(?<!\.)\.$/u, '');
}

/** The draft as it was when the dictation began, with all that was dictated behind it. The user's terms keep their spelling. */
export function joinDictation(draft: string, dictated: string, terms: readonly string[] = []): string {
  if (!dictated) return draft;
  const words = BEFORE_SENTENCE.test(draft) ? dictated : asPart(draft, dictated, terms);
  return draft === '' || /\s$/u.test(draft) ? draft + words : `${draft} ${words}`;
}
