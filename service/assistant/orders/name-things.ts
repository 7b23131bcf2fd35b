import { sentencesOf } from '../../language/language.ts';
import { isOnlyTime } from '../../language/moments.ts';
import { holds } from '../../language/phrases.ts';
import { LEAD, LEAD_WORDS, withNames } from '../../language/what-is-meant.ts';
import { missingIn } from '../../language/what-is-missing.ts';
import { capitalized } from '../../language/wording.ts';
import { isMostSpoken } from '../../listening/everyday-words.ts';
import { isFirstName } from '../../people/first-names.ts';
import type { Sources } from '../searches/searches.ts';
import type { Wish } from './read-wishes.ts';

/** Names on the list whom and what an order only points at, by what was told before it. */

/** "Buy some", "Look for one at the market", "Ask Ben for one" */
const LEFT_OPEN = /(?<=^\S+ (?:(?:\S+ ){0,3}for )?)(?:one|some(?: more)?|more)(?=$|,| (?:up|for|from|at|in|to|with)\b)/i;

const POINTERS = holds('it/them/him/her/ones, new one');
const OWNERS = holds('his/her');
const TO_SOMEBODY = holds('him/her');

/** "Lisa got the wrong size", where nobody cares for capitals. "The bill" is nobody. */
const withFirstNames = (text: string): string =>
  text
    .replace(/(?<=\b(?:told|asked|promised|owe) )\p{Ll}{3,}(?= )/gu, (word) => (isMostSpoken(word) ? word : capitalized(word)))
    .replace(
      /(?<!\b(?:the|an?|my|our|his|her|their|new|old|some|any|no|of) )(?<![\p{L}'’-])\p{Ll}{3,}(?![\p{L}-])|(?<=\b(?:mrs?|ms|dr|frau|herr) )\p{Ll}/giu,
      (word) => (word.length === 1 || (isFirstName(word) && !isMostSpoken(word)) ? capitalized(word) : word),
    );

/** "Fill it in" */
const AROUND_IT = /^(?<verb>\S+) (?:it|them) (?<particle>in|out|up|off|back|down|away)$/i;

/** "Fill the form for the shelves in" is "Fill in the form for the shelves". */
function withParticleFirst(named: string, open: string): string {
  const { verb = '', particle = '' } = AROUND_IT.exec(open)?.groups ?? {};
  const isNamed = particle !== '' && named.toLowerCase() !== open.toLowerCase() && named.endsWith(` ${particle}`);
  return isNamed ? `${verb} ${particle}${named.slice(verb.length, -particle.length - 1)}` : named;
}

/** "My licence runs out in May, remind me to renew it": the to-do says what "it" is, where what was told leaves no doubt. */
export async function withNamedThing(wish: Wish, { reader }: Pick<Sources, 'reader'>): Promise<Wish> {
  let { thing } = wish;
  // "It's my mum's birthday". Where what is to be done begins with what was told, nothing before it names anything: "Luna gets her jab".
  const told = sentencesOf(withFirstNames(wish.told ?? ''))
    // “In an hour and a half” names nothing.
    .filter((sentence) => !isOnlyTime(sentence) && !sentence.toLowerCase().startsWith(thing.split(' ', 2).join(' ').toLowerCase()))
    .map((sentence) => sentence.replace(/^(?:it|that)['’]s /i, ''));
  const last = told.at(-1);
  const open = last && LEFT_OPEN.exec(thing)?.[0];
  const missing = open && missingIn((await reader.read([last]))[0] ?? [], open !== 'one');
  if (missing) return { ...wish, thing: thing.replace(LEFT_OPEN, missing) };
  // "Write it" is "Write his quote", and that is "Write Tom’s quote".
  for (const pointing of TO_SOMEBODY.test(thing) ? [POINTERS] : [POINTERS, OWNERS]) {
    if (!last || !pointing.test(thing)) break;
    const task = thing.charAt(0).toLowerCase() + thing.slice(1);
    const [read = [], ...before] = await reader.read([LEAD + task, ...told]);
    const said = before.map((words, at) => ({ text: told[at] ?? '', read: words, isOwn: true, isAll: true }));
    thing = capitalized(withNames(task, read.slice(LEAD_WORDS), said) ?? task);
  }
  return { ...wish, thing: withParticleFirst(thing, wish.thing) };
}
