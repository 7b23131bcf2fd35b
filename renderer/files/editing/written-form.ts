import { frontMatterOf } from '../../../common/front-matter.ts';

/**
 * What a file has beside the text that is edited. An editor shows none of it and would lose or damage it,
 * so it is put back afterwards as it was.
 */

const BYTE_ORDER_MARK = '\uFEFF';

export interface WrittenForm {
  /** With a line feed at the end of each line. */
  readonly text: string;
  readonly restore: (edited: string) => string;
}

export function separateWrittenForm(file: string, isDocument: boolean): WrittenForm {
  const mark = file.startsWith(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK : '';
  const marked = file.slice(mark.length);
  const front = isDocument ? frontMatterOf(marked) : '';
  const written = marked.slice(front.length);
  return {
    text: written.replace(/\r\n?/g, '\n'),
    restore: (edited) => `${mark}${front}${withLineEndsOf(written, edited)}`,
  };
}

/** Lines before and after what was changed keep their own ends. New ones end like the first. */
function withLineEndsOf(written: string, edited: string): string {
  const ends = written.match(/\r\n?|\n/g) ?? [];
  if (!ends.some((end) => end !== '\n')) return edited;
  const before = written.split(/\r\n?|\n/);
  const after = edited.split('\n');
  let same = 0;
  while (same < after.length && after[same] === before[same]) same++;
  const added = after.length - before.length;
  return after.map((line, at) => line + (at === after.length - 1 ? '' : (ends[at < same ? at : at - added] ?? ends[0]))).join('');
}
