import type { Recap } from '../recaps/recaps.ts';
import { type Correction, type CorrectionRefusal, correctText, rewordMarkdown, rewordPlainText } from './correct-text.ts';

type RecapTexts = Pick<Recap, 'title' | 'summary' | 'body' | 'chapters' | 'next_steps'>;

/** What of a recap users can select, as pages name it. */
const FIELDS: ReadonlyMap<string, 'summary' | 'body'> = new Map([
  ['/summary', 'summary'],
  ['/body', 'body'],
]);

/** Corrects what was selected in one text of a recap, and what is like it in all others: a misheard name is wrong in each of them. */
export function correctRecap(
  recap: RecapTexts,
  fieldPath: string,
  correction: Correction,
): { readonly texts: RecapTexts; readonly count: number } | CorrectionRefusal {
  const field = FIELDS.get(fieldPath);
  if (!field) return 'not-found';
  const selected = correctText(recap[field], correction);
  if (typeof selected === 'string') return selected;
  let { count } = selected;
  const correct = (text: string, reword = rewordPlainText) => {
    const corrected = reword(text, selected.rewording);
    count += corrected.count;
    return corrected.text;
  };
  const { title, summary, body, chapters, next_steps } = recap;
  const texts = correction.everywhere
    ? {
        title: correct(title),
        summary: field === 'summary' ? selected.text : correct(summary, rewordMarkdown),
        body: field === 'body' ? selected.text : correct(body, rewordMarkdown),
        chapters: chapters.map(({ title, points }) => ({ title: correct(title), points: points.map((point) => correct(point)) })),
        next_steps: next_steps.map((step) => correct(step)),
      }
    : { ...recap, [field]: selected.text };
  return { texts, count };
}
