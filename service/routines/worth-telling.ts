import type { OutcomeLine } from '../recaps/outcome-lines.ts';
import { FEWEST_AROUND, sentencesTelling } from '../recaps/outcomes.ts';
import { type SpokenSentence, statementsIn } from '../recaps/statements.ts';
import { type Worth, WorthReader } from '../recaps/worth.ts';

/** What came of a talk, with how sure that is: a routine interrupts for it, and so is stricter than the recap, which is there anyway. */

export interface Weighed extends OutcomeLine {
  /** Nothing for a short talk, in which nothing around a statement says what it is worth. */
  readonly worth: Worth | undefined;
}

/** "No. What about the potatoes?" begins with the end of something else. */
const LITTLE_START = /^(?:no|yes|yeah|ok|okay|right|good|fine|sure|well|true|great|sorry)[.!] (?=\S)/i;

export async function weighedIn(sentences: readonly SpokenSentence[], most: number): Promise<Weighed[]> {
  const statements = await statementsIn(sentences);
  const reader = new WorthReader(statements);
  const lines = await sentencesTelling(statements, most, undefined, reader);
  return lines.map((line) => {
    const last = line.from.at(-1);
    const isWeighed = last !== undefined && statements.length >= FEWEST_AROUND;
    return {
      ...line,
      text: line.text.replace(LITTLE_START, ''),
      worth: isWeighed ? reader.at(statements.indexOf(last)) : undefined,
    };
  });
}
