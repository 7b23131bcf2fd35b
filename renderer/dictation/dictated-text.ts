import type { DictationTranscript } from '../../common/dictation.ts';
import { withCapitals, withNamesInCapitals } from '../../common/spoken-words.ts';

export const dictatedText = ({ committedText, partialText }: DictationTranscript): string =>
  [committedText.trim(), partialText.trim()].filter(Boolean).join(' ');

/** Where a sentence has ended, also within quotation marks or brackets, or a line. The command of a skill belongs to none. */
const BEFORE_SENTENCE = /(?:^(?:\/\S+\s*)?|[.!?…。！？]["'”’»)\]]*\s*|\n\s*)$/u;

/** The draft as it was when the dictation began, with all that was dictated behind it. */
export function joinDictation(draft: string, dictated: string): string {
  if (!dictated) return draft;
  const words = BEFORE_SENTENCE.test(draft) ? withCapitals(dictated) : withNamesInCapitals(dictated);
  return draft === '' || /\s$/u.test(draft) ? draft + words : `${draft} ${words}`;
}
