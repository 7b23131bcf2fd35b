import { type SaidFigure, saidFigures } from '../language/talk/said-figures.ts';
import { needsContext } from './context.ts';
import { lengthOf, type Statement } from './statements.ts';

/** Finds the words for which a line of several sentences is told, so that they can stand out from those that explain them. */

/** "Tomorrow" is none for whoever reads it later. */
const isFigure = ({ kind, text }: SaidFigure) => kind === 'sum' || (kind === 'day' && !/^to/iu.test(text));
export const tellsFigure = ({ text, isQuestion }: Statement): boolean => !isQuestion && saidFigures(text).some(isFigure);

/** Who looks through a recap reads no more of each line. */
const MOST = { statements: 2, words: 30 };
const COST = { statement: 0.15, word: 0.01, pointing: 0.15, brokenOff: 0.5 };
/** On which day something is, or what it costs, is looked for most. */
const WORTH_OF_FIGURE = 0.2;
/** "Thursday the 12th, and then... oh": something else holds. */
const BREAKS_OFF = /\.\.|…|—/u;

export interface Told {
  readonly said: Statement;
  readonly worth: number;
}

const costOf = ({ said }: Told) => COST.statement + COST.word * lengthOf(said) + COST.brokenOff * Number(BREAKS_OFF.test(said.text));

function weigh(part: readonly Told[]): number {
  const worth = part.reduce((sum, each) => sum + each.worth - costOf(each), 0);
  const pointing = part[0] && needsContext(part[0].said) ? COST.pointing : 0;
  return worth - pointing + (part.some(({ said }) => tellsFigure(said)) ? WORTH_OF_FIGURE : 0);
}

/** Those words of the `text` in which all this is `told`; nothing where it hardly says more. Only what stays open ends with a question. */
export function pointOf(text: string, told: readonly Told[], isOpen: boolean): string | undefined {
  if (told.length <= MOST.statements) return undefined;
  let end = 0;
  const spans = told.map(({ said }) => {
    const start = text.indexOf(said.text, end);
    end = start + said.text.length;
    return { start, end };
  });
  const choices = told.flatMap((_, first) =>
    told.slice(first, first + MOST.statements).flatMap(({ said }, more) => {
      const part = told.slice(first, first + more + 1);
      const isTooLong = part.reduce((sum, each) => sum + lengthOf(each.said), 0) > MOST.words;
      return isTooLong || (said.isQuestion && !isOpen) ? [] : { first, last: first + more, weight: weigh(part) };
    }),
  );
  const [best] = choices.toSorted((one, other) => other.weight - one.weight);
  return best && text.slice(spans[best.first]?.start, spans[best.last]?.end);
}
