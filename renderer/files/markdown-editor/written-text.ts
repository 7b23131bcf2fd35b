import type { Node } from '@milkdown/kit/prose/model';
import { commonLines } from '../../../common/common-lines.ts';
import { LINES, replaceChanged, WORDS } from './replace-changed.ts';

/**
 * The text of a document as somebody has written it. The editor knows only what that says, and has one way to write it. So
 * all that nobody has touched is taken from the text that was opened, sign by sign.
 */

/** What the editor makes of a text. Its blocks are the outermost ones, such as a paragraph or a whole list. */
export interface TextForms {
  readonly parse: (markdown: string) => readonly Node[];
  readonly serialize: (blocks: readonly Node[]) => string;
  /** Where each block stands. Between them can be what is none, such as the addresses of links. */
  readonly placesOf: (markdown: string) => readonly Place[];
}

interface Place {
  readonly start: number;
  readonly end: number;
}

/** What has become of some blocks that stood side by side: of none where new ones came between, and nothing of deleted ones. */
interface Part {
  readonly from: number;
  readonly to: number;
  readonly blocks: readonly Node[];
  readonly isKept: boolean;
}

interface Piece {
  readonly text: string;
  readonly isKept: boolean;
  /** Where in the opened text it stood, or what it comes from. */
  readonly place?: Place | undefined;
}

const BLANK_LINE = '\n\n';

export class WrittenText {
  readonly #opened: string;
  readonly #blocks: readonly Node[];
  readonly #forms: TextForms;
  readonly #places: readonly Place[];
  /** What stands before each block, and behind the last, without being one: what links and pictures name elsewhere. */
  readonly #definitions: readonly (Piece | undefined)[];
  /** The opened text, as it is read again. The editor has mended some of it since, such as rows without all their cells. */
  #read: readonly Node[] | undefined;
  readonly #texts = new WeakMap<Node, string>();

  /** `blocks` are those of the opened text. */
  constructor(opened: string, blocks: readonly Node[], forms: TextForms) {
    this.#opened = opened;
    this.#forms = forms;
    this.#places = forms.placesOf(opened);
    // The editor has a paragraph even where there is no text.
    this.#blocks = this.#places.length > 0 ? blocks : [];
    this.#definitions = [...this.#places, undefined].map((next, at) => this.#definitionsIn(this.#places[at - 1]?.end ?? 0, next?.start));
  }

  /** A text that says what these blocks do, and is the opened one wherever it can be. */
  write(edited: readonly Node[]): string {
    if (this.#blocks.length !== this.#places.length) return this.#forms.serialize(edited);
    // An empty paragraph is only a step on the way to the next one, unless it stands for something that can't be seen.
    const blocks = edited.filter((block) => block.type.name !== 'paragraph' || block.childCount > 0 || this.#blocks.includes(block));
    const parts = this.#partsOf(blocks);
    if (parts.every(({ isKept }) => isKept)) return this.#opened;
    const attempts: (readonly [parts: readonly Part[], isApart: boolean])[] = [
      [parts, false],
      // What was changed may need a blank line where it had none.
      [parts, true],
      // Two lists would become one, and code without an end would take in what follows.
      [withNeighbours(parts), true],
      [[{ from: 0, to: this.#blocks.length, blocks, isKept: false }], true],
    ];
    for (const [each, isApart] of attempts) {
      const text = this.#join(each, isApart);
      if (this.#says(text, parts)) return text;
    }
    // Nothing can: a footnote that was deleted may still be named.
    return this.#join(withNeighbours(parts), true);
  }

  #definitionsIn(start: number, end?: number): Piece | undefined {
    const text = this.#opened.slice(start, end);
    const first = start + text.length - text.trimStart().length;
    return text.trim() ? { text: text.trim(), isKept: true, place: { start: first, end: first + text.trim().length } } : undefined;
  }

  #partsOf(blocks: readonly Node[]): Part[] {
    // To write a block takes longer than to see that it is the same.
    const [opened, edited] = [new Set(this.#blocks), new Set(blocks)];
    const numbers = new Map(this.#blocks.map((block, at) => [block, `${at}`]));
    const nameOf = (block: Node) => (opened.has(block) && edited.has(block) ? numbers.get(block) : undefined) ?? `=${this.#textOf(block)}`;
    const ends = [this.#blocks.length, blocks.length] as const;
    const parts: Part[] = [];
    let [from, start] = [0, 0];
    for (const [to, end] of [...commonLines(this.#blocks.map(nameOf), blocks.map(nameOf)), ends]) {
      // As many as before have each been changed in their place.
      const isEach = to - from === end - start;
      for (; isEach && from < to; from++, start++)
        parts.push({ from, to: from + 1, blocks: blocks.slice(start, start + 1), isKept: false });
      if (!isEach) parts.push({ from, to, blocks: blocks.slice(start, end), isKept: false });
      if (to < this.#blocks.length) parts.push({ from: to, to: to + 1, blocks: blocks.slice(end, end + 1), isKept: true });
      [from, start] = [to + 1, end + 1];
    }
    return parts;
  }

  /** `isApart` puts a blank line around whatever was changed. */
  #join(parts: readonly Part[], isApart: boolean): string {
    const pieces = [...parts.flatMap((part) => this.#piecesOf(part)), this.#definitions.at(-1)].filter((piece) => piece !== undefined);
    const gap = (left: Piece, right: Piece) => {
      const between = left.place && right.place && this.#opened.slice(left.place.end, right.place.start);
      return between === undefined || between.trim() || (isApart && !(left.isKept && right.isKept)) ? BLANK_LINE : between;
    };
    const text = pieces.map((piece, at) => (at === 0 ? '' : gap(pieces[at - 1] as Piece, piece)) + piece.text).join('');
    const [first, last] = [this.#definitions[0]?.place ?? this.#places[0], this.#definitions.at(-1)?.place ?? this.#places.at(-1)];
    return first && last ? `${this.#opened.slice(0, first.start)}${text}${this.#opened.slice(last.end)}` : `${text}\n`;
  }

  #piecesOf(part: Part): (Piece | undefined)[] {
    const { from, to, blocks, isKept } = part;
    const [before, ...within] = this.#definitions.slice(from, to);
    const place = to > from ? { start: this.#places[from]?.start ?? 0, end: this.#places[to - 1]?.end ?? 0 } : undefined;
    const written = blocks.length > 0 ? { text: isKept ? this.#sourceOf(from, to) : this.#rewrite(part), isKept, place } : undefined;
    return [before, written, ...within];
  }

  #sourceOf(from: number, to: number): string {
    return this.#opened.slice(this.#places[from]?.start, this.#places[to - 1]?.end);
  }

  /** As little as possible is written in the editor's way. */
  #rewrite({ from, to, blocks }: Part): string {
    const source = this.#sourceOf(from, to);
    const [before, after] = [this.#serialize(this.#blocks.slice(from, to)), this.#serialize(blocks)];
    const meaning = this.#meaningOf(after);
    // Definitions within would get lost, and are put behind.
    const isAnew = from === to || this.#definitions.slice(from + 1, to).some(Boolean);
    const candidates = [
      ...(isAnew ? [] : [[LINES, WORDS], [LINES]].map((seams) => () => replaceChanged(source, before, after, seams))),
      () => blocks.map((block) => this.#sourceLike(block) ?? this.#textOf(block)).join(BLANK_LINE),
    ];
    for (const candidate of candidates) {
      const text = candidate();
      if (this.#meaningOf(text) === meaning) return text;
    }
    return after;
  }

  /** What was moved or copied is still written somewhere. */
  #sourceLike(block: Node): string | undefined {
    const isLike = (other: Node) => other.nodeSize === block.nodeSize && this.#textOf(other) === this.#textOf(block);
    const at = this.#blocks.findIndex(isLike);
    return at === -1 ? undefined : this.#sourceOf(at, at + 1);
  }

  #says(text: string, parts: readonly Part[]): boolean {
    this.#read ??= this.#forms.parse(this.#opened);
    const read = this.#read;
    const found = this.#forms.parse(text);
    let at = 0;
    const isThere = (block: Node, opened: Node | undefined) => {
      const now = found[at++];
      if (!now) return false;
      if (opened && now.eq(opened)) return true;
      const [said, written] = [this.#textOf(now), this.#textOf(block)];
      // Not all that can be typed can be written, such as blanks at the end.
      return said === written || said === this.#meaningOf(written);
    };
    const areThere = ({ blocks, isKept, from }: Part) => blocks.every((block) => isThere(block, isKept ? read[from] : undefined));
    return parts.every(areThere) && at === found.length;
  }

  /** Links can name what stands elsewhere in the text. */
  #meaningOf(markdown: string): string {
    const definitions = this.#definitions.flatMap((piece) => piece?.text ?? []);
    return this.#serialize(this.#forms.parse([...definitions, markdown].join(BLANK_LINE)));
  }

  #textOf(block: Node): string {
    const text = this.#texts.get(block) ?? this.#serialize([block]);
    this.#texts.set(block, text);
    return text;
  }

  #serialize(blocks: readonly Node[]): string {
    return blocks.length > 0 ? this.#forms.serialize(blocks).replace(/\n+$/, '') : '';
  }
}

/** Also takes what stands beside a change for changed. */
function withNeighbours(parts: readonly Part[]): Part[] {
  const joined: Part[] = [];
  for (const [at, part] of parts.entries()) {
    const isKept = [at - 1, at, at + 1].every((each) => parts[each]?.isKept ?? true);
    const last = joined.at(-1);
    if (isKept || !last || last.isKept) joined.push({ ...part, isKept });
    else joined[joined.length - 1] = { ...last, to: part.to, blocks: [...last.blocks, ...part.blocks] };
  }
  return joined;
}
