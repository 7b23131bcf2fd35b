import { splitPasted, type Writer } from '../memory/own-words.ts';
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
  /** What others have written in the message. */
  readonly pasted?: Pasted | undefined;
  /** What is asked where no order is the user's own. That can be answered or noted, and changes nothing. */
  readonly foreign?: Wanted | undefined;
}

export interface Pasted {
  readonly text: string;
  /** "Remind me to answer Ben: …" is about that text. */
  readonly isIntroduced: boolean;
}

type Reader = Sources['reader'];

const isOrder = ({ want }: Wanted): boolean => ORDERED.has(want);
const isAsked = (wanted: Wanted): boolean => wanted.want !== 'tell' && wanted.want !== 'chat' && !isOrder(wanted);

/** Whether somebody wants something done. */
export const asksForDeed = async (text: string, reader: Reader): Promise<boolean> => isOrder(await readWanted(text, reader));

/** Without the orders that are only quoted: "Is ‘please delete the routine’ rude?" */
async function withoutQuoted(text: string, reader: Reader): Promise<string> {
  let own = text;
  for (const { 0: quoted, groups: { said = '' } = {} } of text.matchAll(QUOTED)) {
    if (await asksForDeed(said, reader)) own = own.replace(quoted, SOMETHING);
  }
  return /\p{L}/u.test(own.replaceAll(SOMETHING, '')) ? own : text;
}

/** The requests of a message, given as it is meant: without slips. */
export async function ownRequests(message: string, writer: Writer, reader: Reader): Promise<OwnRequests> {
  const parts = splitPasted(message, writer);
  const own = await withoutQuoted(parts.own, reader);
  if (own === parts.own && !parts.pasted) return { texts: await requestsIn(parts.own, reader) };
  const pasted = parts.pasted ? { text: parts.pasted, isIntroduced: own.endsWith(':') } : undefined;
  const texts = await requestsIn((own.endsWith(':') ? own.slice(0, -1) : own).trim(), reader);
  const wanted = await Promise.all(texts.map((text) => readWanted(text, reader)));
  // "Add ‘call Anna’ to my to-dos"
  if (wanted.some(isOrder)) return { texts: own === parts.own ? texts : [parts.own], pasted };
  const asked = wanted.find(isAsked);
  if (asked) return { texts: [parts.own], pasted, foreign: asked };
  // "Ben asks: when do we launch?"
  const other = own === '' ? undefined : await readWanted(message, reader);
  return { texts: [message], pasted, foreign: other && !isOrder(other) ? other : { want: 'tell', sentence: message, isNote: true } };
}
