import { commonLines } from '../../../common/common-lines.ts';
import { lineFact, plainFact } from '../../../common/memory-lines.ts';

/**
 * Turns what the user makes of a document back into the stored Markdown. The editor shows the newest facts first and writes
 * some signs in its own way. Only lines that the user has changed are stored anew.
 */

export interface DatedFact {
  readonly text: string;
  readonly date: number;
}

export interface EditBase {
  /** As it is stored. */
  readonly markdown: string;
  /** What the editor opens. */
  readonly text: string;
  /** For each line of the text, which of the stored lines it is. */
  readonly sources: readonly number[];
}

/** How the editor writes a line that it was given. */
export type EditorForm = (line: string) => string;

const filledLines = (text: string) => text.split('\n').filter((line) => line.trim() !== '');

/** Learns it from the whole text, as it was given to the editor and as that writes it before anything is changed. */
export function editorFormOf(loaded: string, written: string): EditorForm {
  const [given, taken] = [filledLines(loaded), filledLines(written)];
  const forms = new Map<string, string>();
  let [i, j] = [0, 0];
  for (const [sameI, sameJ] of [...commonLines(given, taken), [given.length, taken.length] as const]) {
    for (; i < sameI && j < sameJ; i++, j++) forms.set(given[i] as string, taken[j] as string);
    [i, j] = [sameI + 1, sameJ + 1];
  }
  return (line) => forms.get(line) ?? line;
}

export function memoryEditBase(markdown: string, facts: readonly DatedFact[]): EditBase {
  const dates = new Map<string, number[]>();
  for (const { text, date } of facts) queueOf(dates, text).push(date);

  const lines: string[] = [];
  const sources: number[] = [];
  let run: { readonly fact: string; readonly date: number; readonly index: number }[] = [];
  const flush = () => {
    for (const { fact, index } of run.sort((a, b) => b.date - a.date)) {
      lines.push(`- ${fact}`);
      sources.push(index);
    }
    run = [];
  };
  for (const [index, line] of markdown.split('\n').entries()) {
    const fact = lineFact(line);
    if (fact) {
      run.push({ fact, date: dates.get(plainFact(fact))?.shift() ?? 0, index });
      continue;
    }
    flush();
    lines.push(line);
    sources.push(index);
  }
  flush();
  return { markdown, text: lines.join('\n'), sources };
}

function queueOf<K, T>(queues: Map<K, T[]>, key: K): T[] {
  const queue = queues.get(key) ?? [];
  queues.set(key, queue);
  return queue;
}

/** Gives the lines that the editor hands back the form that they were loaded in. */
export function aboutYouSaveText(loaded: string, edited: string, toEditorForm: EditorForm): string {
  const known = new Map<string, string[]>();
  for (const line of loaded.split('\n')) queueOf(known, toEditorForm(line)).push(line);
  const written: string[] = [];
  for (const line of edited.split('\n')) {
    const next = known.get(line)?.shift() ?? line;
    if (next.trim() !== '' || (written.at(-1) ?? '').trim() !== '') written.push(next);
  }
  if (written.at(-1)?.trim() === '') written.pop();
  return written.join('\n') + (loaded.endsWith('\n') ? '\n' : '');
}

/** Whether a draft is more than another way of writing the loaded text. */
export const changesDocument = (loaded: string, draft: string, toEditorForm: EditorForm): boolean =>
  draft !== loaded && aboutYouSaveText(loaded, draft, toEditorForm) !== loaded;

const MARKER = /^(?:[-*+]|\d+[.)])(?:[ \t]+|$)/;
/** One backslash at the end goes on in the next line, two are a sign of the text. */
const LINE_BREAK = /(?<!\\)((?:\\{2})*)\\$/;

/** A typed line as it is stored: whatever stands under a heading is a fact. */
function plainItem(line: string): string {
  if (line.trim() === '' || isHeading(line)) return line;
  return `- ${line.trim().replace(MARKER, '').replace(LINE_BREAK, '$1')}`;
}

const isHeading = (line: string) => /^ {0,3}#{1,6}(?:[ \t]|$)/.test(line);

interface WrittenLine {
  readonly line: string;
  /** Its place in the typed text. */
  readonly typed: number;
}

/** Writes an edit onto the stored lines. What wasn't changed keeps its form and its place. */
export function memorySaveMarkdown(base: EditBase, edited: string): string {
  const opened = base.text.split('\n');
  const typed = edited.split('\n');
  const stored = base.markdown.split('\n');
  const sourceOf = (index: number) => base.sources[index] as number;
  /** A line that was moved keeps its form as well. */
  const forms = new Map(opened.map((line, index) => [line, stored[sourceOf(index)] as string]));
  const itemOf = (line: string) => forms.get(line) ?? plainItem(line);

  const replacements = new Map<number, WrittenLine | null>();
  const insertions = new Map<number, WrittenLine[]>();
  const kept = new Map<number, number>();
  let [i, j, anchor] = [0, 0, -1];
  const closeGap = (toI: number, toJ: number) => {
    for (; i < toI && j < toJ; i++, j++) {
      const line = typed[j] as string;
      anchor = sourceOf(i);
      replacements.set(anchor, { line: lineFact(opened[i] as string) === null ? line : itemOf(line), typed: j });
    }
    for (; i < toI; i++) replacements.set(sourceOf(i), null);
    for (; j < toJ; j++) queueOf(insertions, anchor).push({ line: itemOf(typed[j] as string), typed: j });
  };
  for (const [keptI, keptJ] of commonLines(opened, typed)) {
    closeGap(keptI, keptJ);
    anchor = sourceOf(keptI);
    kept.set(anchor, keptJ);
    [i, j] = [keptI + 1, keptJ + 1];
  }
  closeGap(opened.length, typed.length);
  if (replacements.size === 0 && insertions.size === 0) return base.markdown;

  const written = [...(insertions.get(-1) ?? [])];
  for (const [index, line] of stored.entries()) {
    const own = replacements.has(index) ? replacements.get(index) : { line, typed: kept.get(index) as number };
    written.push(...(own ? [own] : []), ...(insertions.get(index) ?? []));
  }
  // The stored facts of a list have another order than the shown ones. With a new heading among them, some would get into the wrong section.
  const lines = isUnderSameHeadings(written) ? written : written.sort((a, b) => a.typed - b.typed);
  return lines.map(({ line }) => line).join('\n');
}

/** Whether each line has the heading above it that it has in the typed text. */
function isUnderSameHeadings(written: readonly WrittenLine[]): boolean {
  const headingAbove = (lines: readonly WrittenLine[]) => {
    let heading = -1;
    return new Map(
      lines.map(({ line, typed }) => {
        if (isHeading(line)) heading = typed;
        return [typed, heading];
      }),
    );
  };
  const shown = headingAbove([...written].sort((a, b) => a.typed - b.typed));
  return [...headingAbove(written)].every(([typed, heading]) => shown.get(typed) === heading);
}
