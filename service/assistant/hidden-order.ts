import { withoutLead, withoutReason } from '../language/clauses.ts';
import { sentencesOf } from '../language/language.ts';
import { splitTime } from '../language/moments.ts';
import { begins, holds, saidWords } from '../language/phrases.ts';
import type { LanguageReader } from '../language/reader.ts';
import { bare } from '../language/wording.ts';
import { isInPlaceOfUser, whatCannot } from './orders/beyond.ts';
import { isTold } from './orders/wanted-again.ts';
import { DETERMINERS, isPhrasal } from './own-plans.ts';
import { BEGINNINGS, THINKING } from './request-words.ts';
import { readWanted, type Want, type Wanted } from './wanted.ts';

const ORDERS: ReadonlySet<Want> = new Set<Want>(['do', 'change', 'finish', 'remove']);

/** "Empty the bin", "Top up my phone" */
const hasObject = (order: string) => DETERMINERS.has(saidWords(order)[1] ?? '') || isPhrasal(order);
/** "Wire Ben the money", "Sign me up" */
const PERSON = /^\p{L}+ (?:(?:me|us|him|them)(?!\p{L})|\p{Lu}\p{Ll}+ )/u;
/** "Have flowers delivered tomorrow", but "Have just moved the meeting" */
const LET_DO = /^have (?!(?:just|already|finally|now|not|never|also|\p{L}+(?:ly|ed)) )(?:\p{L}+ ){1,3}?\p{L}+ed(?!\p{L})/iu;
const REMINDING = begins('remind');
const OWN_REMINDER = begins('remind me/us');
const POINTING = holds('it/that/this/them for me/us');
const LONGEST = 200;

/** "Dim the lights": a word that would also stand after "I want to", and not as it does in "Lost my keys". */
async function isOrdered(sentence: string, reader: Pick<LanguageReader, 'read'>): Promise<boolean> {
  if (REMINDING.test(sentence) && !OWN_REMINDER.test(sentence)) return true;
  const isTimed = splitTime(sentence) !== undefined;
  if (isTimed && LET_DO.test(sentence)) return true;
  // "Vote for me in the village poll, it closes at six", but "The bus goes at six, remember that for me"
  const order = withoutReason(sentence);
  const isForUser = isInPlaceOfUser(order) && !POINTING.test(order);
  // "Press the round button for coffee" is worth noting.
  const isForNow = isTimed || whatCannot(sentence) !== undefined;
  if (
    !(PERSON.test(sentence) || isForUser || (hasObject(sentence) && isForNow)) ||
    THINKING.test(sentence) ||
    BEGINNINGS.some(([, words]) => words.test(sentence.toLowerCase()))
  )
    return false;
  const asked = `I want to ${sentence.charAt(0).toLowerCase()}${sentence.slice(1)}`;
  const [[, , , verb] = [], read = []] = await reader.read([asked, order]);
  return verb?.kind === 'VERB' && verb.base === verb.text && !(isForUser && isTold(read));
}

/** An order that sounds like something that is told: "Tomorrow morning call the insurance", "Dim the lights at 9". */
export async function hiddenOrder(told: string, reader: Pick<LanguageReader, 'read'>): Promise<Wanted | undefined> {
  if (told.length > LONGEST || sentencesOf(told).length > 1) return undefined;
  const { time = '', rest = '' } = splitTime(told) ?? {};
  const isTimeFirst = time !== '' && told.startsWith(time);
  const order = withoutLead(bare(isTimeFirst ? rest : told));
  const sentence = isTimeFirst ? `${order} ${time.charAt(0).toLowerCase()}${time.slice(1)}` : order;
  const wanted = isTimeFirst ? await readWanted(sentence, reader) : undefined;
  if (wanted && ORDERS.has(wanted.want)) return wanted;
  return (await isOrdered(sentence, reader)) ? { want: 'do', sentence, isNote: false } : undefined;
}
