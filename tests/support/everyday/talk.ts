import { languageReader } from '../../../service/language/reader.ts';
import { spokenSentences } from '../../../service/language/talk/spoken-sentences.ts';
import type { SpokenSentence } from '../../../service/recaps/statements.ts';

/** What is said in a talk, as it is heard. */
export async function talk(lines: readonly (readonly [speaker: string, text: string])[]): Promise<SpokenSentence[]> {
  const all: SpokenSentence[] = [];
  for (const [at, [speaker, text]] of lines.entries()) {
    const words = text
      .split(' ')
      .map((word, place) => ({ text: word, startMs: at * 9000 + place, endMs: at * 9000 + place + 1, certainty: 0 }));
    all.push(...(await spokenSentences(words, languageReader)).map((said) => ({ ...said, speaker })));
  }
  return all;
}
