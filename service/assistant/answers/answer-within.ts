import { quoteWithSource } from '../../language/write-markdown.ts';
import type { Finding, Sources } from '../searches/searches.ts';
import { judge, withoutRepeated } from './judge-findings.ts';
import { readQuestion, type Sought } from './read-question.ts';

/** Answers questions from one thing that the user has before them, such as a task or a topic. */

interface Asked {
  readonly sought: readonly Sought[];
  /** Whether it names what it is about, unlike “What does it say?” */
  readonly isTelling: boolean;
  /** What to look for. */
  readonly words: readonly string[];
}

/** What an earlier answer quotes, as its text has it. */
export const quotesIn = (answer: string): string[] => [...answer.matchAll(/<quote>(.*?)<\/quote>/g)].map(([, quoted = '']) => quoted);

/** What a message asks by itself, whatever was said before it. */
export async function readAsked(text: string, { reader }: Pick<Sources, 'reader'>): Promise<Asked> {
  const sought = await readQuestion(text, { asked: '', quoted: '' }, reader);
  return {
    sought,
    isTelling: sought.some((each) => each.isTelling),
    words: sought.flatMap(({ weights }) => [...weights.keys()]),
  };
}

/** Quotes what answers the question well. Where nothing does, the answer may stand elsewhere. */
export function quoteAnswer(found: readonly Finding[], { sought }: Asked): string | undefined {
  const verdicts = sought.map((each) => judge(found, each)).filter(({ isGood }) => isGood);
  if (verdicts.length === 0) return undefined;
  const findings = withoutRepeated(verdicts.flatMap((verdict) => verdict.findings));
  return ['Here’s what I found:', ...findings.map(quoteWithSource)].join('\n\n');
}
