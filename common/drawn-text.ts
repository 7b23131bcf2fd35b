import type { Nodes } from 'mdast';
import remarkParse from 'remark-parse';
import { unified } from 'unified';
import { placesOf } from './text-places.ts';

/** Tells in Markdown what readers see as text from what they don't, such as the targets of links. */

const parser = unified().use(remarkParse).freeze();

interface Span {
  readonly start: number;
  readonly end: number;
}

/** A block of code begins with the name of its language, which isn't drawn as text. */
const FENCE_LINE = /^\s*(?:`{3}|~{3}).*\n?/;

function* drawnSpans(node: Nodes, source: string): Generator<Span> {
  if ('children' in node) {
    for (const child of node.children) yield* drawnSpans(child, source);
  } else if (node.type === 'text' || node.type === 'inlineCode' || node.type === 'code') {
    const start = node.position?.start.offset ?? 0;
    const end = node.position?.end.offset ?? 0;
    const fence = node.type === 'code' ? (FENCE_LINE.exec(source.slice(start, end))?.[0].length ?? 0) : 0;
    yield { start: start + fence, end };
  }
}

/** Where `part` begins in the source as a text that is drawn, without overlaps. */
export function drawnPlacesOf(part: string, source: string): number[] {
  const places = placesOf(part, source);
  if (places.length === 0) return places;
  const spans = [...drawnSpans(parser.parse(source), source)];
  return places.filter((at) => spans.some(({ start, end }) => start <= at && at + part.length <= end));
}
