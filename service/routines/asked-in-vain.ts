import { isSpokenQuestion } from '../language/talk/spoken-questions.ts';
import { written, writtenAsked } from '../language/talk/spoken-sentences.ts';
import type { sayingsIn } from '../listening/transcripts.ts';
import { isFirstName } from '../people/first-names.ts';

/** Finds who is still looked for: "Who has the key to the gate?" is answered by whoever has it, or by a name, and not by "Which gate?". */

type Saying = ReturnType<typeof sayingsIn>[number];

const ASKS_WHO =
  /(?:^|\b(?:and|so|but|know|tell me|wonder)\s)who(?:['’](?:s|ll|d)|\s(?!(?:are|were|did|do)\s(?:you|we|they)\b|knows\b|cares\b))/iu;
/** Nobody who asks that waits longer. */
const ANSWER_MS = 15_000;
/** After so many replies, people talk about something else. */
const MOST_REPLIES = 3;
/** "I’ll do it", "Me, till Wednesday", "the haulier does that" */
const TAKES_IT =
  /^(?:(?:oh|well|yes|yeah|okay|um|er),? )*(?:me|us|you|that['’]s (?:me|mine|us|you))\b|\b(?:i|we|you|he|she|they)(?:['’](?:ll|ve|m doing)| (?:will|can|do|have|should|could|am|are)\b)(?! n['’]?t| not)|\b(?:does|will|can|has|is)\b(?! not)|\bleave (?:it|that) to\b/iu;
const REFUSES = /^(?:(?:oh|well|um),? )*(?:not|nobody|no one|no idea|good question|i don['’]t|i thought)\b/iu;

/** "Ken." and "Ask Tunde" */
const namesSomebody = (text: string) =>
  [...text.matchAll(/\p{Lu}\p{L}+/gu)].some(({ 0: word, index }) => !text.endsWith('!') && (isFirstName(word) || index > 0));

const answers = (said: Saying): boolean => {
  const text = written(said);
  return said.end === '.' && !REFUSES.test(text) && (TAKES_IT.test(text) || namesSomebody(text));
};

/** The questions for somebody that nobody answered, as they are written. */
export const askedInVain = (sayings: readonly Saying[]): string[] =>
  sayings.flatMap((asked, place) => {
    if (asked.end !== '?' || asked.things.length === 0 || !ASKS_WHO.test(asked.words) || !isSpokenQuestion(asked.words)) return [];
    const isOther = ({ speaker, source }: Saying) => speaker !== asked.speaker || source !== asked.source;
    const later = sayings.slice(place + 1).filter((said) => said.startMs <= asked.endMs + ANSWER_MS && isOther(said));
    const replies = later.slice(0, MOST_REPLIES);
    return replies.length > 0 && !replies.some(answers) ? writtenAsked(asked) : [];
  });
