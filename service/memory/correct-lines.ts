import { withoutLead } from '../language/clauses.ts';
import { sentencesOf } from '../language/language.ts';
import { capitalized, closed } from '../language/wording.ts';
import { withFiguresOf, withoutFigures } from './days-and-numbers.ts';
import { doubtOf, isLoss } from './doubtful.ts';
import { readFact } from './fact-forms.ts';
import { insteadNow } from './outdated.ts';
import { inSmallLetters } from './personal-facts.ts';
import { putRight } from './put-right.ts';
import { isStatement } from './remembered.ts';
import { lettersOf } from './sections.ts';
import { insteadOf, stemsIn, takesBack } from './taken-back.ts';
import { isOnlyPlanned, pointsAtUnnamed } from './understood-later.ts';

/** Says how lines read that somebody has told, once they say something else of the same thing. */

export interface Corrected {
  /** One for each line, and empty where it holds no longer. */
  readonly texts: readonly string[];
  /** Those of the new facts that no line tells by now. */
  readonly left: readonly string[];
}

/**
 * What takes the place of lines that were told right before. That is what follows from it by itself, else both stand together, as
 * they were said.
 */
export function correctNext(lines: readonly string[], said: string, facts: readonly string[]): Corrected {
  const wrong = lines.filter((line) => takesBack(said, line));
  const instead = facts.find((fact) => wrong.some((line) => takesBack(`No, ${fact}`, line)));
  const now = instead ?? [...wrong.map(closed), capitalized(said)].join(' ');
  const right = instead ? undefined : putRight(lines, said);
  return { texts: right ?? lines.map((line) => (line === wrong[0] ? now : wrong.includes(line) ? '' : line)), left: facts };
}

const OWN_BIRTHDAY = /(?<!\p{L})my birthday(?!\p{L})/iu;

/** What takes the place of lines that were told at any time. Of what there is only one, the user is asked, but nobody's birthday moves. */
export function correctAny(lines: readonly string[], said: string, facts: readonly string[]): Corrected {
  const told = new Set<string>();
  // "Norway's off"
  const about = new Set([said, said.replace(/['’]s(?!\p{L})/gu, '')].flatMap(stemsIn));
  const nowOf = (sentence: string, isAsked: boolean): string => {
    // Most lines are about something else, and to compare them thoroughly takes its time.
    if (!stemsIn(sentence).some((stem) => about.has(stem))) return sentence;
    for (const each of isAsked ? [] : [...facts, said]) {
      const now = insteadNow(sentence, each);
      if (now === undefined) continue;
      const right = withoutLoss(sentence, now, facts.includes(now));
      if (right) told.add(each);
      return right ?? (facts.includes(now) || now.length <= LONGEST_LINE ? now : '');
    }
    const now = facts.length === 0 ? insteadOf(sentence, said) : undefined;
    return now ? (putRight([sentence], now)?.[0] ?? (now.length <= LONGEST_LINE ? now : '')) : sentence;
  };
  const known = new Set(facts.map(lettersOf));
  const texts = lines.map((line) => {
    if (known.has(lettersOf(line))) return line;
    const only = readFact(line)?.only;
    const isAsked = Boolean(only) && !(only === 'birthday' && OWN_BIRTHDAY.test(said));
    const sentences = sentencesOf(line).flatMap(inSmallLetters);
    const now = sentences.map((sentence) => nowOf(sentence, isAsked));
    if (now.every((text, at) => text === sentences[at])) return inDoubt(line, said, facts) ?? line;
    const left = now.filter(Boolean);
    return left.length > 1 ? left.map(closed).join(' ') : (left[0] ?? '');
  });
  const isRepeated = (text: string, at: number) => text !== lines[at] && texts.indexOf(text) < at;
  return { texts: texts.map((text, at) => (isRepeated(text, at) ? '' : text)), left: facts.filter((fact) => !told.has(fact)) };
}

const BY_THE_WAY = /^(?:(?:and|but|so|oh|well|funny|guess what|btw|by the way|turns out)(?:[,:] | ))+/iu;

/** Who tells a longer story of a change says more than what holds by now. */
const LONGEST_LINE = 80;
/** "I had a coffee" and "the no coffee thing is over" tell why a line holds no longer, and nothing that does. */
const HAPPENED =
  /^the [^,;.]+ thing(?!\p{L})|^(?:(?:i|we) )?(?:just |finally )?(?:ate|bought|caved|did|drank|got|had|made|was|went|were)(?!\p{L})/iu;

/** What is left of a line once the user says something that makes it doubtful: what they say now, where that can stand by itself. */
function inDoubt(line: string, said: string, facts: readonly string[]): string | undefined {
  const doubt = doubtOf(line, said);
  if (!doubt) return undefined;
  const now = capitalized(withoutLead(doubt.said.replace(BY_THE_WAY, '')));
  const isWhole =
    facts.length === 0 && !HAPPENED.test(now) && !isLoss(now) && isStatement(now) && !pointsAtUnnamed(now) && !isOnlyPlanned(now);
  return (doubt.isFigure ? withFiguresOf(doubt.said, line) : undefined) ?? (isWhole ? now : '');
}

/** What was told, with the figures of what holds by now. What the user wants kept by itself mustn't lose a word. */
function withoutLoss(told: string, now: string, isKept: boolean): string | undefined {
  const known = new Set(stemsIn(told));
  const isMore = isKept && stemsIn(withoutFigures(now)).some((stem) => !known.has(stem));
  return isMore ? undefined : withFiguresOf(now, told);
}
