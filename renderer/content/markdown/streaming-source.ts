/**
 * While a text grows, its last line may not yet show what it will become: a list marker without words looks like
 * a paragraph, the first row of a table like text with bars. Such a line waits until it can be told.
 */

/** A run of backticks or tildes that opened a code block. */
export interface Fence {
  readonly char: string;
  readonly length: number;
}

interface CompleteLines {
  /** The offset behind the last newline. Lines before it are never read again. */
  readonly processedUntil: number;
  readonly fenceAfterCompleteLines: Fence | null;
}

export interface StreamingCache extends CompleteLines {
  readonly text: string;
  readonly stableSource: string;
}

export const EMPTY_LIST_ITEM_TAIL = /^\s*([-*+]|\d{1,9}[.)])\s*$/;
export const TABLE_ROW_TAIL = /^\s*\|/;

export function stabilizeStreamingMarkdown(
  source: string,
  previous: StreamingCache | null,
): { readonly source: string; readonly cache: StreamingCache } {
  if (previous?.text === source) return { source: previous.stableSource, cache: previous };
  const known = previous && source.startsWith(previous.text) ? previous : null;
  const lines = processCompleteFenceLines(source, known?.processedUntil ?? 0, known?.fenceAfterCompleteLines ?? null);
  const insideFence = endsInsideFenceFromState(source, lines.processedUntil, lines.fenceAfterCompleteLines);
  const stableSource = holdIncompleteTail(source, insideFence);
  return { source: stableSource, cache: { ...lines, text: source, stableSource } };
}

export function processCompleteFenceLines(source: string, start: number, open: Fence | null): CompleteLines {
  let cursor = start;
  let fence = open;
  for (let end = source.indexOf('\n', cursor); end >= 0; end = source.indexOf('\n', cursor)) {
    fence = applyFenceLine(source.slice(cursor, end), fence);
    cursor = end + 1;
  }
  return { processedUntil: cursor, fenceAfterCompleteLines: fence };
}

export function endsInsideFenceFromState(source: string, processedUntil: number, open: Fence | null): boolean {
  return applyFenceLine(source.slice(processedUntil), open) !== null;
}

export const readFenceMarker = (line: string): string | null => /^[ \t]*(`{3,}|~{3,})/.exec(line)?.[1] ?? null;

/** The fence that is open after the line. */
export function applyFenceLine(line: string, open: Fence | null): Fence | null {
  const marker = readFenceMarker(line);
  if (!marker) return open;
  const char = marker.charAt(0);
  if (!open) return { char, length: marker.length };
  const closes = char === open.char && marker.length >= open.length && line.trim() === marker;
  return closes ? null : open;
}

export function holdIncompleteTail(source: string, insideFence: boolean): string {
  const tailStart = source.lastIndexOf('\n') + 1;
  const tail = source.slice(tailStart);
  const isHeld = !insideFence && (EMPTY_LIST_ITEM_TAIL.test(tail) || TABLE_ROW_TAIL.test(tail));
  return isHeld ? source.slice(0, tailStart) : source;
}
