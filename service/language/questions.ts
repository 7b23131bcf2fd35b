import type { ReadWord } from './reader.ts';
import { type PlacedWord, place } from './what-is-meant.ts';

/** Finds what is asked in a sentence that also says other things, such as why somebody wants to know. */

const QUESTION_WORD = /^(?:what|when|where|who|whom|whose|which|how|why|whether|was|wann|wo|wer|wem|wen|wie|warum|welche[rsn]?)$/i;
/** "The price which …", but not "the department how …". */
const RELATIVE = /^(?:who|whom|whose|which|when|where|wer|wo|welche[rsn]?)$/i;
const HELPER = /^(?:am|are|is|was|were|do|does|did|has|have|had|can|could|will|would|shall|should|must|may|might|['’]s|['’]re)$/i;
/** German "was" is "what", but English "was" isn't. */
const asks = (word: ReadWord | undefined) => word !== undefined && QUESTION_WORD.test(word.text) && word.kind !== 'AUX';
const PERSONS: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['PRON', 'DET', 'PROPN', 'NOUN']);

const isThing = (word: ReadWord | undefined) => word?.kind === 'NOUN' || word?.kind === 'PROPN';
const isPause = (word: ReadWord | undefined) =>
  word === undefined || word.kind === 'PUNCT' || word.kind === 'CCONJ' || word.kind === 'INTJ';

/** Whether a question begins at a word. "The price which we agreed on" asks for nothing. */
function begins(words: readonly PlacedWord[], at: number): boolean {
  const [before, word, next] = [words[at - 1], words[at], words[at + 1]];
  if (!word) return false;
  if (word.kind === 'ADP' && asks(next)) return !isThing(before);
  if (before?.kind === 'ADP' && begins(words, at - 1)) return false;
  if (asks(word))
    return (!isThing(before) || !RELATIVE.test(word.text) || HELPER.test(next?.text ?? '')) && !/^or$/i.test(before?.text ?? '');
  if (asks(before)) return false;
  // "Could you tell me" asks for nothing itself.
  const isOrder = /^(?:can|could|would|will)$/i.test(word.text) && /^you$/i.test(next?.text ?? '');
  return HELPER.test(word.text) && isPause(before) && next !== undefined && PERSONS.has(next.kind) && !isOrder;
}

/** The questions of a sentence, each from its first word to the next pause. */
export function questionsIn(sentence: string, read: readonly ReadWord[]): string[] {
  const words = place(sentence, read);
  const starts = words.flatMap((_, at) => (begins(words, at) ? [at] : []));
  return starts.map((start, number) => {
    const rest = words.slice(start, starts[number + 1]);
    const pause = rest.findIndex(({ text }) => /^[,;:?!.]$/.test(text));
    const last = rest[(pause < 0 ? rest.length : pause) - 1];
    return sentence.slice(words[start]?.start, last?.end);
  });
}
