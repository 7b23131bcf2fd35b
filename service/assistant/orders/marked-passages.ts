import type { Nodes } from 'mdast';
import { placesOf } from '../../../common/text-places.ts';
import { findPlace } from '../../dictionary/correct-text.ts';
import { parseMarkdown, readMarkdown } from '../../language/read-markdown.ts';

/** A passage of a document as the user has marked it, with what should become of it. */
export interface MarkedPassage {
  readonly file: string;
  readonly text: string;
  /** Counts the equal texts before it. */
  readonly occurrenceIndex: number;
  readonly contextBefore: string;
  readonly contextAfter: string;
  /** Empty where the user has said nothing of this one alone. */
  readonly comment: string;
}

const DOCUMENT = /^<document-annotations resource_id="(?<file>[^"\n]*)".*>\n(?<passages>[\s\S]*?)\n<\/document-annotations>$/gm;
/** JSON leaves line separators in its texts, which the dot doesn't take. */
const PASSAGE =
  /^\d+\. Selected text \(occurrence (?<occurrence>\d+)\): (?<text>"[^\n]*")\n *Context before: (?<before>"[^\n]*")\n *Context after: (?<after>"[^\n]*")\n *Comment: (?<comment>"[^\n]*"|\([^\n]*)$/gm;

/** Reads what pages send along with a message about marked passages. */
export function markedPassages(hiddenText: string): MarkedPassage[] {
  return [...hiddenText.matchAll(DOCUMENT)].flatMap(({ groups: { file = '', passages = '' } = {} }) =>
    [...passages.matchAll(PASSAGE)].map(({ groups: { occurrence, text = '""', before = '""', after = '""', comment = '' } = {} }) => ({
      file,
      text: JSON.parse(text),
      occurrenceIndex: Number(occurrence) - 1,
      contextBefore: JSON.parse(before),
      contextAfter: JSON.parse(after),
      comment: comment.startsWith('"') ? JSON.parse(comment) : '',
    })),
  );
}

interface Place {
  readonly start: number;
  readonly end: number;
}

/** Where a passage stands in the Markdown of its document. One that is to go takes a blank with it. */
export function findPassage(markdown: string, passage: MarkedPassage, isToGo: boolean): Place | undefined {
  const { text: originalText } = passage;
  const start = findPlace(markdown, { ...passage, originalText });
  const isInterrupted = !markdown.includes(originalText);
  const place = start === undefined ? isInterrupted && findInterrupted(markdown, passage) : { start, end: start + originalText.length };
  if (!place) return undefined;
  if (!isToGo) return place;
  const isEdge = (at: number) => !markdown[at]?.trim();
  if (isEdge(place.start - 1) && markdown[place.end] === ' ') return { ...place, end: place.end + 1 };
  return markdown[place.start - 1] === ' ' && isEdge(place.end) ? { ...place, start: place.start - 1 } : place;
}

/** A passage with bold text or links in it, which is counted as it is drawn. */
function findInterrupted(markdown: string, { text, occurrenceIndex, contextBefore, contextAfter }: MarkedPassage): Place | undefined {
  const find = () => {
    const root = parseMarkdown(markdown);
    const drawn = drawnText(root);
    const start = placesOf(text, drawn)[occurrenceIndex];
    if (start === undefined) return undefined;
    const end = start + text.length;
    // Pages put other blanks between paragraphs.
    const isSame =
      letters(drawn.slice(0, start)).endsWith(letters(contextBefore)) && letters(drawn.slice(end)).startsWith(letters(contextAfter));
    return isSame ? findWithin(root, start, end, markdown) : undefined;
  };
  return readMarkdown(markdown, find, () => undefined);
}

const letters = (text: string) => text.replace(/\s+/g, '');

function drawnText(node: Nodes): string {
  if ('children' in node) return node.children.map(drawnText).join('');
  return node.type === 'text' || node.type === 'inlineCode' || node.type === 'code' ? node.value : '';
}

const placeOf = ({ position }: Nodes): Place => ({ start: position?.start.offset ?? 0, end: position?.end.offset ?? 0 });

/** The place of a part of what is drawn of an element. Nothing for one that would take only one half of the signs around a bold text. */
function findWithin(node: Nodes, from: number, to: number, markdown: string): Place | undefined {
  const { start, end } = placeOf(node);
  if (!('children' in node)) {
    // Where signs stand for others, places can't be told by counting.
    return drawnText(node) === markdown.slice(start, end) ? { start: start + from, end: start + to } : undefined;
  }
  let offset = 0;
  const parts = node.children.flatMap((child) => {
    const { length } = drawnText(child);
    const part = { child, from: Math.max(0, from - offset), to: Math.min(length, to - offset), length };
    offset += length;
    return part.from < part.to ? [part] : [];
  });
  const [first, last] = [parts[0], parts.at(-1)];
  if (!first || !last) return undefined;
  if (first === last) return findWithin(first.child, first.from, first.to, markdown);
  const [begin, finish] = [first, last].map(({ child, from, to, length }) => {
    if (to - from === length) return placeOf(child);
    return 'children' in child ? undefined : findWithin(child, from, to, markdown);
  });
  return begin && finish && { start: begin.start, end: finish.end };
}
