import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * What many people typed in the course of a year, with what each message wants. Each has a list of their own: `typed/NAME.txt` begins with
 * it. Of what is new, the name is in "[ ]", the time in "< >", a time of which only the day counts in "{ }", and "//" stands before each
 * further to-do; of what changes, the new time or wording is marked alike.
 */

export const TYPED_KINDS = ['new', 'finish', 'change', 'remove', 'reword', 'cannot', 'ask', 'tell'] as const;
export type TypedKind = (typeof TYPED_KINDS)[number];

export interface Typed {
  readonly kind: TypedKind;
  /** As it was typed, with the marks. */
  readonly marked: string;
  /** What was typed. */
  readonly text: string;
  /** The to-dos that it is about, as they stand on the list. */
  readonly about: readonly string[];
}

export interface TypedLife {
  readonly name: string;
  /** What stands on their list. */
  readonly todos: readonly string[];
  readonly messages: readonly Typed[];
}

const FOLDER = join(import.meta.dirname, 'typed');
const LINE = /^(?<kind>\w+)(?:: (?<about>[^|]+))? \| (?<marked>.+)$/;

const withoutMarks = (marked: string) =>
  marked
    .replace(/[[\]<>{}]| ?\/\/(?= )/g, '')
    .replace(/ {2,}/g, ' ')
    .trim();

function readLine(line: string): Typed | { readonly kind: 'todo'; readonly text: string } {
  const { kind: word = '', about = '', marked = '' } = LINE.exec(line)?.groups ?? {};
  const text = withoutMarks(marked);
  if (word === 'todo') return { kind: 'todo', text };
  const kind = TYPED_KINDS.find((each) => each === word);
  if (!kind) throw new Error(`“${line}” has no kind`);
  return { kind, about: about.split(' + ').filter(Boolean), marked, text };
}

function readLife(name: string): TypedLife {
  const rows = readFileSync(join(FOLDER, `${name}.txt`), 'utf8')
    .trimEnd()
    .split('\n')
    .map(readLine);
  return {
    name,
    todos: rows.flatMap((row) => (row.kind === 'todo' ? row.text : [])),
    messages: rows.flatMap((row) => (row.kind === 'todo' ? [] : row)),
  };
}

export const readLives = (): readonly TypedLife[] =>
  readdirSync(FOLDER).flatMap((file) => (file.endsWith('.txt') ? readLife(file.slice(0, -4)) : []));
