import { NUMBER } from '../language/date-words.ts';

/** Tells whether a word that comes back names something that people would file things under, by what stands around it. */

const KNOWN = `(?:an?|the|this|that|these|those|my|our|your|his|her|their|its|no|any|some|every|each|another|which|${NUMBER}|\\d+|\\p{L}+['’]s)`;
const BETWEEN = "(?:(?!(?:and|or|but|to|is|are|was|in|on|at|for|of|with)(?!\\p{L}))[\\p{L}'’-]+ ){0,2}";
/** Somebody can be rung and asked, but only a place or a thing has something in it, or has an article. */
const WHERE = '(?:in|into|at|near|around|the|our|an?|this|outside|via|through|(?:is|are) called)';
/** So many of the texts show it. */
const SHARE = 1 / 3;

/** "The four pods" and "our lease", but neither "cant" nor "goin"; "at Harborne" and "the John Deere", but not "with Gethin" */
export function isThingIn(title: string, word: string, texts: readonly string[]): boolean {
  const isName = title.includes(' ') ? /^\p{Lu}.* \p{Lu}/u.test(title) : word !== word.toLowerCase();
  // "Whitcombe lease"
  if (title.includes(' ') && !isName) return true;
  const sign = isName ? `${WHERE} ${title}(?!['’]?\\p{L})` : `${KNOWN} ${BETWEEN}${word}(?!\\p{L})`;
  const pattern = new RegExp(`(?<!\\p{L})${sign}`, 'iu');
  return texts.filter((text) => pattern.test(text)).length >= texts.length * SHARE;
}
