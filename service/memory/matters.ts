import { wordsOf } from '../language/language.ts';
import { stemOf } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import { rareWordsOf } from '../listening/everyday-words.ts';

/** Finds matters that common words name together: the school play, the book club, Nina's birthday. */

/** Everybody says these of much, until another word says which. */
const HEAD =
  'band|birthday|book|campaign|class|club|course|fair|game|group|magazine|pain|paper|party|play|project|report|show|song|team|test|trip|wedding';
const PAIR = new RegExp(`(?<!\\p{L})(?<which>\\p{L}[\\p{L}-]{2,}(?:['’]s)?)(?= (?<head>${HEAD})(?![\\p{L}'’-]))`, 'giu');

/** They say how it is or what somebody does with it, and not which it is. */
const NOT_WHICH = new Set(
  `amazing awful beautiful bloody boring brilliant crazy cute damn dead dear epic famous fantastic free fresh giant gorgeous great happy horrible hot lovely loud mad massive
  nice perfect poor private proper rich serious silly single special strange strong stupid surprise sweet terrible tiny weird wild wonderful worst young
  attend book bring buy cancel count create cover do enjoy fail finish fix handle hate host invite join lead leave like love make miss need organise organize pass plan prepare quit
  read record run skip started take teach throw use visit watch win write wrote won lost missed joined left
  against among around behind beside between despite except like near outside per since than under versus via without
  eighth fifth fourth ninth sixth tenth whose christ god jesus hey please thanks`.split(/\s+/),
);

export interface Matter {
  readonly stem: string;
  /** As it is written: "school play" */
  readonly form: string;
}

/** Those of a text, as often as it names them. */
export function mattersIn(text: string): Matter[] {
  return [...text.matchAll(PAIR)].flatMap(({ groups: { which = '', head = '' } = {} }) => {
    const plain = which.replace(/['’]s$/u, '');
    const isTelling = rareWordsOf(plain).length > 0 && !isDateWord(plain) && !NOT_WHICH.has(plain.toLowerCase());
    return isTelling ? { stem: `${stemOf(plain)} ${stemOf(head)}`, form: `${which} ${head}` } : [];
  });
}

/** By which sentences name a matter again: "the play", after "the school play". */
export const headOf = (form: string): string => form.slice(form.lastIndexOf(' ') + 1);

/** What always stands before a matter belongs to its name, however common it is: "back", for "pain group". */
export function wholeMatter(form: string, passages: readonly string[]): string {
  const before = passages.flatMap((passage) => {
    const found = new RegExp(`(?:(\\p{L}+) )?${form}(?!\\p{L})`, 'iu').exec(passage);
    return found ? (found[1] ?? '').toLowerCase() : [];
  });
  const [word = ''] = before;
  const isPart = before.length > 1 && wordsOf(word).length > 0 && !NOT_WHICH.has(word) && before.every((each) => each === word);
  return isPart ? `${word} ${form}` : form;
}
