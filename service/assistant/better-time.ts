import { splitTime } from '../language/moments.ts';
import { holds, saidWords, setOf } from '../language/phrases.ts';

/** Reads which time is to hold where another one is ruled out: "Friday is bad for the invoice, Monday at nine instead". */

const BORDER = /[,;–—]+ | (?:so|but) /;
const RULED_OUT = holds(
  'not, no, never, bad, impossible, out, full, packed, taken, too, busy, tricky, difficult, tight, awful, terrible, hopeless, nightmare',
);
const SUITS = holds('good, fine, great, best, better, perfect, works, suits, has to be, must be');
/** Says what a time is worth, and nothing of what is to be done then. */
const JUDGING = setOf(`a about am any anymore are at awful bad be best better busy can difficult do does early else fine finish fit fits for
    full get good great has hopeless how i ideal impossible instead is it just late let like make manage me more must never
    nightmare no not ok okay option out packed perfect please possible rather reach really say so soon still suit suits
    taken terrible then tight to too tricky us use we what will work works would`);
/** "No time for the bill" */
const EXCUSE = /^no (?:time|chance|energy|way) (?:for|with|to do) /i;
const isJudging = (text: string) => saidWords(text).every((word) => JUDGING.has(word));
/** "Friday’s full" */
const DAY_IS = /(?<=day|tomorrow|tonight)['’]s(?= )/gi;

/** A to-do that moves, however it was said. */
export const waitingFor = (thing: string, time: string): string => `${thing} can wait until ${time.replace(/^(?:on|at|before) /i, '')}`;

/** What is to be done, with the time that suits. Nothing where no time is ruled out, or where each is about something of its own. */
export function readBetterTime(sentence: string): string | undefined {
  if (!RULED_OUT.test(sentence)) return undefined;
  const told = sentence
    .replace(DAY_IS, ' is')
    .split(BORDER)
    .flatMap((clause) => {
      const { time, rest = '' } = splitTime(clause) ?? {};
      const isBare = isJudging(rest);
      return time ? { time, rest, isBare, isOut: RULED_OUT.test(rest) } : [];
    });
  const [out, better] = [told.find(({ isOut }) => isOut), told.find(({ isOut }) => !isOut)];
  if (!out || !better || out.isBare === better.isBare) return undefined;
  const { rest, isOut } = out.isBare ? better : out;
  // "Better on Friday, tomorrow I'm not near the post office" only says why.
  const isWhy = isOut && told.indexOf(out) > told.indexOf(better);
  if (isWhy || (!isOut && !SUITS.test(rest) && !rest.startsWith('for '))) return undefined;
  const words = rest.replace(EXCUSE, '').split(' ');
  const isNaming = (word: string) => !isJudging(word);
  const thing = words.slice(words.findIndex(isNaming), words.findLastIndex(isNaming) + 1).join(' ');
  // "The train is never on time on Mondays" tells something of the train.
  return RULED_OUT.test(thing) ? undefined : waitingFor(thing, better.time);
}
