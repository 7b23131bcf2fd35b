import { placesOf } from '../../../common/text-places.ts';
import { contextAfter, contextBefore } from '../../content/correction/contexts.ts';

export interface PassageContext {
  readonly contextBefore: string;
  readonly contextAfter: string;
}

/** What is drawn before and after an occurrence of a text, counted from 0. Both are empty where it is no longer there. */
export function renderedContext(field: Element, text: string, occurrenceIndex: number): PassageContext {
  const drawn = field.textContent ?? '';
  const start = placesOf(text, drawn)[occurrenceIndex];
  if (start === undefined) return { contextBefore: '', contextAfter: '' };
  return { contextBefore: contextBefore(drawn, start), contextAfter: contextAfter(drawn, start + text.length) };
}
