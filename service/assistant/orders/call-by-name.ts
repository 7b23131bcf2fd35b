import { isDateWord } from '../../language/when.ts';
import { capitalized } from '../../language/wording.ts';
import { isFirstName } from '../../people/first-names.ts';
import { readManner } from '../../tone/manner.ts';
import type { Request, Sources } from '../searches/searches.ts';

/** "Call me Nora from now on" */

/** The name by which the user wants to be called; nothing for "Call me a taxi" and "Call me Friday". */
export function wishedName(order: string): string | undefined {
  const { name } = readManner(order);
  const isName = isFirstName(name) || (/^\p{Lu}\p{Ll}/u.test(name) && !isDateWord(name));
  return isName ? capitalized(name) : undefined;
}

/** Adds it to the tone, where the user can read and change it. */
export function callByName({ account, wanted }: Request, { tones }: Sources): string | undefined {
  const name = wishedName(wanted.sentence);
  if (!name) return undefined;
  if (tones.mannerFor(account).name !== name) tones.set(account, `${tones.of(account)}\nCall me ${name}.`.trim());
  return `All right, I’ll call you ${name}. You can change that in your tone, in the settings.`;
}
