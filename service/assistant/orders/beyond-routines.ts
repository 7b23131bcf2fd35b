import type { WorkRead } from '../../routines/read-work.ts';
import { isForMachine, isInPlaceOfUser, whatCannot } from './beyond.ts';

/** What somebody may want done again and again that nobody here can do: "Text tomorrow's patients every evening". */

/** Said to Zelu, a chore is one for Zelu: "Can you water the plants?" */
const TO_ZELU = /\b(?:can|could|will|would) (?:you|u)\b|\bfor me\b/i;
/** Programs do this for people who have them; all other chores are the user's own. */
const BY_PROGRAMS =
  /^(?:text|e-?mail|message|send|write|reply|answer|forward|tell|ask|inform|notify|invite|order|book|reserve|pay|translate|draft|compose|(?:turn|switch)(?=.* (?:on|off|up|down)\b)|(?:start|run|stop)(?= (?:the|my|our) (?:\p{L}+ )?(?:dishwasher|washing machine|dryer|oven|kettle|heating|sprinklers?|pump|fan|robot|vacuum|music|machine)\b)|play|dim|print|post|tweet|share|upload|transfer|delete|erase)\b/iu;

/** What can't be done, as a sentence goes on after "I can't". */
export function whatCannotRepeat(text: string, { words = '', isBare }: WorkRead): string | undefined {
  if (!isBare) return undefined;
  const isWanted =
    TO_ZELU.test(text) ||
    (/^please\b/i.test(text) && whatCannot(words) !== undefined) ||
    BY_PROGRAMS.test(words) ||
    isInPlaceOfUser(words) ||
    isForMachine(words);
  return isWanted ? (whatCannot(words) ?? 'do that for you') : undefined;
}
