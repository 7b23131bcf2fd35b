import { piecesOf, type SaidPiece } from '../../common/plain-words.ts';

/** The way back from plain words: how they are written where somebody has said them. */

const END = /[.?!…]["”’)]*$/;
const OPENING = /^["“‘'(]+/;
const MARKS = /[.,?!;:…"”’')–—-]+$/;
const bare = (written: string) => written.replace(OPENING, '').replace(MARKS, '');
const CAPITAL = /^\p{Lu}/u;
/** "I’m", "Mrs.", "iPhone", "B2B": they have it wherever they stand. */
const LASTING = /^(?:I|Mrs?|Ms|Dr)(?!\p{L})|^\p{L}+[\p{Lu}\p{N}]/u;

/** Who is asked for something is called first: "Linda, can you write it?" So are "Well," and "Finally,", but they aren't anybody. */
const ASKED = /^\p{Lu}\p{L}+,? (?:can|could|will|would) you /u;
const NOBODY =
  /^(?:ok|okay|yes|yeah|no|oh|well|so|right|good|great|fine|perfect|sure|sorry|thanks|please|hello|hi|hey|and|but|then|now|next|also|what|when|where|who|how|why|everybody|everyone|\p{L}+ly)$/iu;

interface Placed extends SaidPiece {
  /** Its capital may be that of its sentence. */
  readonly isFirst: boolean;
}

const place = (text: string): Placed[] =>
  piecesOf(text).map((piece, at, all) => ({ ...piece, isFirst: at === 0 || END.test(all[at - 1]?.written ?? '') }));

const withoutOwner = (word: string) => word.replace(/['’]s$/u, '');

/** How names are written in some texts, by their small letters. A word is one where it mostly has a capital within its sentence. */
export function namesIn(texts: readonly string[]): ReadonlyMap<string, string> {
  const found = new Map<string, { readonly name: string; readonly times: number }>();
  for (const text of texts) {
    for (const { written, words, isFirst } of place(text)) {
      const name = withoutOwner(bare(written));
      if (words.length !== 1 || (isFirst && !(ASKED.test(text) && !NOBODY.test(name)))) continue;
      const key = name.toLowerCase();
      const { times = 0, name: known = name } = found.get(key) ?? {};
      const isName = CAPITAL.test(name) || LASTING.test(name);
      found.set(key, { name: isName ? name : known, times: times + (isName ? 1 : -1) });
    }
  }
  return new Map([...found].flatMap(([key, { name, times }]) => (times > 0 ? [[key, name]] : [])));
}

/** Plain words with the names among them as they are written. */
export const withNames = (words: string, names: ReadonlyMap<string, string>): string =>
  words.replace(/[\p{L}\p{N}]+/gu, (word) => names.get(word) ?? word);

/**
 * Words that were taken from some texts, as they stand there: "send paul four thousand dollars" is "send Paul $4,000".
 * The first text is the one that most of them are from. Like the words, the answer can stand within a sentence.
 */
export function asWritten(words: string, texts: readonly string[]): string {
  const names = namesIn(texts);
  const pieces = texts.flatMap(place);
  const said = words.split(' ');
  const found: (string | number)[] = [];
  for (let at = 0; at < said.length; ) {
    const isHere = ({ words: own }: SaidPiece) =>
      own.length > 0 && own.every((word, next) => word.toLowerCase() === said[at + next]?.toLowerCase());
    const last = found.at(-1);
    const next = typeof last === 'number' ? last + 1 : 0;
    const ahead = pieces.findIndex((piece, index) => index >= next && isHere(piece));
    const index = ahead < 0 ? pieces.findIndex(isHere) : ahead;
    found.push(index < 0 ? (said[at] ?? '') : index);
    at += pieces[index]?.words.length ?? 1;
  }
  return found
    .map((index, at) => {
      const piece = typeof index === 'number' ? pieces[index] : undefined;
      if (!piece || typeof index !== 'number') return index;
      const [follows, goesOn] = [at > 0 && found[at - 1] === index - 1, found[at + 1] === index + 1];
      const text = piece.written.replace(follows ? '' : OPENING, '').replace(goesOn ? '' : MARKS, '');
      const isOwn = follows || !piece.isFirst || LASTING.test(text) || names.has(withoutOwner(bare(text)).toLowerCase());
      return isOwn ? text : text.charAt(0).toLowerCase() + text.slice(1);
    })
    .join(' ');
}
