import { placesOf } from '../../../common/text-places.ts';
import type { CorrectionFieldDescriptor, SelectionCapture } from './types.ts';

/** Reads what the user has selected in a field, and finds it again. */

export const CORRECTION_FIELD_ATTRIBUTE = 'data-correction-field';
const CORRECTION_BLOCK_SELECTOR = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre, td, th';

export type FieldRegistry = ReadonlyMap<Element, CorrectionFieldDescriptor>;

/** The page's selection, if it lies in one of the fields. A field that isn't among them keeps its selections to itself. */
export function resolveSelection(fields: FieldRegistry): SelectionCapture | null {
  const selection = getSelection();
  if (!selection || selection.isCollapsed || selection.rangeCount === 0) return null;
  const range = selection.getRangeAt(0).cloneRange();
  const selectedText = trimRangeWhitespace(range);
  const fieldElement = selectedText ? correctionFieldElementFor(range) : null;
  const field = fieldElement && fields.get(fieldElement);
  if (!field) return null;
  return {
    field,
    fieldElement,
    blockElement: blockElementFor(range.startContainer, fieldElement),
    selectedText,
    renderedOccurrenceIndex: renderedOccurrenceIndexFor(fieldElement, range, selectedText),
    sourceMatch: field.sourceText.includes(selectedText),
    range,
  };
}

const elementOf = (node: Node): Element | null => (node instanceof Element ? node : node.parentElement);

export const correctionFieldElementFor = (range: Range): HTMLElement | null =>
  elementOf(range.commonAncestorContainer)?.closest<HTMLElement>(`[${CORRECTION_FIELD_ATTRIBUTE}]`) ?? null;

/** The paragraph or the like around a node, when it lies in the field. */
export function blockElementFor(node: Node, fieldElement: Element): HTMLElement | null {
  const block = elementOf(node)?.closest<HTMLElement>(CORRECTION_BLOCK_SELECTOR);
  return block && fieldElement.contains(block) ? block : null;
}

function renderedOccurrenceIndexFor(fieldElement: Element, range: Range, text: string): number {
  const before = document.createRange();
  before.setStart(fieldElement, 0);
  before.setEnd(range.startContainer, range.startOffset);
  return placesOf(text, before.toString()).length;
}

interface TextPart {
  readonly node: Text;
  readonly start: number;
  readonly text: string;
}

function textNodesOf(root: Node): Text[] {
  const nodes: Text[] = [];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) nodes.push(walker.currentNode as Text);
  return nodes;
}

/** The text of a range, by the nodes that hold it. */
function flattenRange(range: Range): TextPart[] {
  const { commonAncestorContainer: ancestor, startContainer, startOffset, endContainer, endOffset } = range;
  const nodes = ancestor instanceof Text ? [ancestor] : textNodesOf(ancestor);
  return nodes
    .filter((node) => range.intersectsNode(node))
    .map((node) => {
      const start = node === startContainer ? startOffset : 0;
      return { node, start, text: node.data.slice(start, node === endContainer ? endOffset : undefined) };
    })
    .filter(({ text }) => text !== '');
}

/** Leaves white space at its ends out of the range, and answers the text that stays. */
export function trimRangeWhitespace(range: Range): string {
  const parts = flattenRange(range);
  const first = parts.find(({ text }) => text.trim() !== '');
  const last = parts.findLast(({ text }) => text.trim() !== '');
  if (!first || !last) {
    range.collapse(true);
    return '';
  }
  range.setStart(first.node, first.start + first.text.length - first.text.trimStart().length);
  range.setEnd(last.node, last.start + last.text.trimEnd().length);
  return range.toString();
}

/** Where an occurrence of a text, counted from 0, is drawn now. */
export function findRenderedTextRange(fieldElement: Element, text: string, occurrenceIndex: number): Range | null {
  const nodes = textNodesOf(fieldElement);
  const start = placesOf(text, nodes.map(({ data }) => data).join(''))[occurrenceIndex];
  if (start === undefined) return null;
  const end = start + text.length;
  const range = document.createRange();
  let offset = 0;
  for (const node of nodes) {
    const nodeEnd = offset + node.length;
    // Between two nodes, the later one begins a range and the earlier one ends it.
    if (offset <= start && start < nodeEnd) range.setStart(node, start - offset);
    if (offset < end && end <= nodeEnd) range.setEnd(node, end - offset);
    offset = nodeEnd;
  }
  return range;
}
