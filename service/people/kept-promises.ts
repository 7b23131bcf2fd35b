import { DAY_SECONDS } from '../../common/wall-clock.ts';
import { TOMORROW } from '../language/date-words.ts';
import { isAsking, isQuestion, sentencesOf } from '../language/language.ts';
import { isDateWord } from '../language/when.ts';
import { stemsIn } from '../memory/taken-back.ts';

/** Tells which promises nobody waits for any more. */

/** "The office has been called", "I asked the brewery" */
const DONE =
  /(?<!\p{L})(?:(?:has|have|had|is|are|was|were|got)(?!\p{L})|['’](?:s|ve|re)(?!\p{L})|done|did|\p{L}{2,}(?:ed|ught|nt)(?!\p{L}))/iu;
const NOT_YET =
  /(?<!\p{L})(?:not|never|nobody|yet|will|would|should|must|need|going to|have to|has to|if|when|until|\p{L}+n['’]t)(?!\p{L})|['’]ll(?!\p{L})/iu;
/** So much of a promise comes up again where somebody says that it was kept. */
const SHARE = 2 / 3;
const FEWEST_SHARED = 2;

const RELATIVE_DAY = new RegExp(`(?<!\\p{L})(?:(?<today>today|tonight|this (?:morning|afternoon|evening))|${TOMORROW})(?!\\p{L})`, 'iu');

/** What people do for each other. Who says that they'll carry, marry or eat somebody jokes. */
const FOR_SOMEBODY =
  'accompany|add|ask|back|book|bring|buy|call|cc|collect|connect|copy|cover|drive|drop|e-?mail|fetch|find|get|give|help|inform|introduce|invite|join|keep|lend|let|mail|make|meet|message|owe|pay|phone|pick|ping|put|remind|ring|send|show|sign|support|take|teach|tell|text|update|visit|wait|walk|write';
const IN_JEST = new RegExp(
  `(?<!\\p{L})(?:i['’]?ll|i will|i['’]?m going to) (?!(?:${FOR_SOMEBODY})(?!\\p{L}))\\p{Ll}+ (?:you|him|her|them|myself)(?!\\p{L})(?! (?:an?|the|my|your|some|that|those|these|\\d+)(?!\\p{L}))`,
  'iu',
);

export const isInJest = (promise: string): boolean => IN_JEST.test(promise);

/** Whether the day is over for which somebody has promised it. Nobody could tell any more which one "tomorrow" was. */
export function isOver(promise: string, saidAt: number, now: number): boolean {
  const { groups } = RELATIVE_DAY.exec(promise) ?? {};
  const end = new Date(saidAt * 1000).setHours(24, 0, 0, 0) / 1000 + (groups?.today ? 0 : DAY_SECONDS);
  return groups !== undefined && now >= end;
}

/** The words by which to look for what came of a promise. */
export const wordsOfPromise = (promise: string): string[] =>
  (promise.match(/\p{L}+/gu) ?? []).filter((word) => stemsIn(word).length > 0 && !isDateWord(word) && !RELATIVE_DAY.test(word));

/** Whether something that was said later tells that a promise was kept. */
export function isKeptBy(promise: string, later: string): boolean {
  const stems = [...new Set(wordsOfPromise(promise).flatMap(stemsIn))].filter((stem) => stem !== 'll');
  return sentencesOf(later).some((sentence) => {
    const said = new Set(stemsIn(sentence));
    const shared = stems.filter((stem) => said.has(stem)).length;
    const isDone = DONE.test(sentence) && !NOT_YET.test(sentence) && !isAsking(sentence) && !isQuestion(sentence);
    return isDone && shared >= FEWEST_SHARED && shared >= stems.length * SHARE;
  });
}
