import { sentencesOf, wordsIn } from '../../language/language.ts';
import { isOnlyTime, readMoment, readShift, splitTime, withClock } from '../../language/moments.ts';
import { holds, saidWords } from '../../language/phrases.ts';

/** Finds the time that a to-do is to have among all that a message names. */

const RULED_OUT = holds('not, no, never, bad, impossible, full, too late/early/soon/much, busy');
const POINTING = holds('it, that, this, them, those, there');
const BORDER = /[,;:–—]+ | (?=(?:but|so|because|since|otherwise) )/;
const LONGEST_TIME = 6;
const BEFORE_OLD = /\b(?:instead of|rather than|and not|not(?: until| before)?) $/i;

/** "On Saturday, not today": without the time that no longer holds. */
function withoutOld(text: string): string {
  const words = text.split(/(?<= )/);
  for (const at of words.keys()) {
    if (!BEFORE_OLD.test(words.slice(0, at).join(''))) continue;
    for (let length = LONGEST_TIME; length > 0; length--) {
      const some = words.slice(at, at + length).join('');
      if (at + length <= words.length && isOnlyTime(withClock(some)))
        return withoutOld(words.toSpliced(at, length).join('').replace(BEFORE_OLD, ''));
    }
  }
  return text;
}

const timeOf = (text: string) => (splitTime(text) ?? splitTime(withClock(text)))?.time;

/** "Make it 2", "make it 2 for the invoice" */
const BARE = /\b(?:make (?:it|that)|at|to|by|until|till|for) (?<clock>\d{1,2})\W*$|\bmake (?:it|that) (?<named>\d{1,2}) for /i;
/** "On Friday rather, the invoice, at four" */
const RATHER = /\b(?:rather|instead|better|then|please)\b/gi;

/** What a to-do moves to, or nothing where the message names no time. */
export function newTime(message: string, content: string): string | undefined {
  if (readShift(message, 0, 'UTC') !== undefined) return message;
  const clauses = sentencesOf(withoutOld(message)).flatMap((sentence) => sentence.split(BORDER));
  const isAbout = (clause: string) => wordsIn(content, saidWords(clause)).length > 0 || POINTING.test(clause);
  const told = clauses.flatMap((clause, at) => {
    const { named, clock = named } = BARE.exec(clause)?.groups ?? {};
    const time = timeOf(clause) ?? (clock && `at ${clock}`);
    const isOnly = isOnlyTime(withClock(clause.replace(RATHER, '').trim()));
    return time && !RULED_OUT.test(clause) ? { time, at, isOwn: isOnly || isAbout(clause) } : [];
  });
  const own = told.filter(({ isOwn }) => isOwn);
  const [first, ...others] = own.length > 0 ? own : told;
  // "On Sunday I want to do the light, at four"
  const more = others.find(({ time }) => first && readMoment(`${first.time} ${time}`, 0, 'UTC')?.rest.trim() === '');
  return first && (more ? `${first.time} ${more.time}` : first.time);
}
