import { plainWords } from '../../common/plain-words.ts';
import { stemOf } from '../language/stem.ts';
import { isHeldIn } from '../model/facts.ts';
import { type Note, type NoteKind, withoutReason } from './notes.ts';

/** A language model notes a figure, and then the task that has it. Whoever reads both asks what the difference is. */

/** Who is to do it. */
export const OWNER = /^[\p{L}\d ]+: /u;
export const stemsIn = (text: string): string[] => (plainWords(text.replace(OWNER, '')).match(/\p{L}{3,}/gu) ?? []).map(stemOf);

/** Words that most lines have, or that an amount tells by itself. */
const SMALL = new Set(
  'the and for with that this from till until our are has have had who what when where which how does did can will because their they you all any still only pay cost'
    .split(' ')
    .map(stemOf),
);

/** With fewer words, other lines about the same thing have them all: "Where is the van?" */
const FEWEST_STEMS = 3;

/** "Ask Anna if …", "find out who …" */
const FINDS_OUT = /\b(?:if|whether|who|what|when|where|which|how)\b/i;

const REPEATS: Readonly<Partial<Record<NoteKind, (other: Note) => boolean>>> = {
  named: ({ kind }) => kind === 'decided' || kind === 'promised',
  point: ({ kind }) => kind === 'decided' || kind === 'promised',
  open: ({ kind, text }) => kind === 'promised' && FINDS_OUT.test(text),
};

function isToldBy(note: Note, other: Note): boolean {
  if (!REPEATS[note.kind]?.(other)) return false;
  // Why it is so, the other one needn't tell.
  const text = withoutReason(note.text);
  const own = new Set(stemsIn(text).filter((stem) => !SMALL.has(stem)));
  const others = stemsIn(other.text);
  return own.size >= FEWEST_STEMS && [...own].every((stem) => others.includes(stem)) && isHeldIn(text, plainWords(other.text));
}

/** Without the facts and questions that a decision or a task tells in nearly the same words. */
export const withoutToldTwice = (notes: readonly Note[]): readonly Note[] =>
  notes.filter((note) => !notes.some((other) => isToldBy(note, other)));
