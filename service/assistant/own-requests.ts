import { splitPasted } from '../memory/own-words.ts';
import { requestsIn } from './requests.ts';
import type { Sources } from './searches/searches.ts';
import { readWanted, type Want, type Wanted } from './wanted.ts';

/** Tells what users ask for themselves from what others ask for in a text that is pasted or quoted: nobody but the user gives orders. */

const ORDERED: ReadonlySet<Want> = new Set<Want>(['add', 'change', 'finish', 'remove', 'do']);

/** A sentence in quotes, unless these hold all that was written. */
const QUOTED = /["“„«](?=[^"“”„«»]*\p{L} [^"“”„«»]*\p{L})(?<said>[^"“”„«»]+)["”“»]/gu;
/** What stands in its place while the rest is read. */
const SOMETHING = '“that”';

export interface OwnRequests {
  /** Each for one thing. */
  readonly texts: readonly string[];
  /** What others have written in the message, to which the user may point. */
  readonly pasted: string;
  /** Nothing here is an order of the user's: it can be answered and noted, and changes nothing. */
  readonly isForeign: boolean;
}

type Reader = Sources['reader'];

/** Whether somebody wants something done. */
export const isOrder = async (text: string, reader: Reader): Promise<boolean> => ORDERED.has((await readWanted(text, reader)).want);

/** Without the orders that are only quoted: "Is ‘please delete the routine’ rude?" */
async function withoutQuoted(text: string, reader: Reader): Promise<string> {
  let own = text;
  for (const { 0: quoted, groups: { said = '' } = {} } of text.matchAll(QUOTED)) {
    if (await isOrder(said, reader)) own = own.replace(quoted, SOMETHING);
  }
  return /\p{L}/u.test(own.replaceAll(SOMETHING, '')) ? own : text;
}

/** What is asked in words that aren't the user's. An order there is only something that was told. */
export async function readForeign(text: string, reader: Reader): Promise<Wanted> {
  const wanted = await readWanted(text, reader);
  const isAsked = !ORDERED.has(wanted.want) && splitPasted(text).own !== '';
  return isAsked ? wanted : { want: 'tell', sentence: text, isNote: true };
}

/** The requests of a message, given as it is meant: without slips. */
export async function ownRequests(message: string, reader: Reader): Promise<OwnRequests> {
  const { own: written, pasted } = splitPasted(message);
  const own = await withoutQuoted(written, reader);
  if (own === written && !pasted) return { texts: await requestsIn(message, reader), pasted, isForeign: false };
  const texts = await requestsIn(own.replace(/[\s:]+$/, ''), reader);
  const wanted = await Promise.all(texts.map((text) => readWanted(text, reader)));
  // "Add ‘call Anna’ to my to-dos"
  if (wanted.some(({ want }) => ORDERED.has(want))) return { texts: own === written ? texts : [written], pasted, isForeign: false };
  const isAsked = wanted.some(({ want }) => want !== 'tell' && want !== 'chat');
  return { texts: [isAsked ? written : message], pasted, isForeign: true };
}
