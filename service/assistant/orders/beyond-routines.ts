import { begins, holds } from '../../language/phrases.ts';
import type { WorkRead } from '../../routines/read-work.ts';
import { isInPlaceOfUser, isServed, whatCannot } from './beyond.ts';

/** What somebody may want done again and again that nobody here can do: "Text tomorrow's patients every evening". */

/** Said to Zelu, a chore is one for Zelu: "Can you water the plants?" */
const TO_ZELU = holds('can you, could you, will you, would you, for me');
const PLEASE = begins('please');
/** "Turn off the lights", while whoever turns a mattress does it by hand. */
const BY_MACHINE = /^(?:(?:turn|switch)\b.* (?:on|off|up|down)|(?:start|run|stop) .*(?:machine|dishwasher|dryer|heating|music|vacuum))\b/i;

/** What can't be done, as a sentence goes on after "I can't". */
export function whatCannotRepeat(text: string, { words = '', isBare }: WorkRead): string | undefined {
  if (!isBare) return undefined;
  const cannot = whatCannot(words);
  const isWanted =
    TO_ZELU.test(text) || (PLEASE.test(text) && cannot) || isServed(words) || isInPlaceOfUser(words) || BY_MACHINE.test(words);
  return isWanted ? (cannot ?? 'do that for you') : undefined;
}
