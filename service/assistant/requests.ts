import { LONGEST_SENTENCE, withoutLead } from '../language/clauses.ts';
import { isQuestion, sentencesOf, wordsOf } from '../language/language.ts';
import { readMoment, readRepeat, saysWhen, splitTime } from '../language/moments.ts';
import { holds } from '../language/phrases.ts';
import type { LanguageReader } from '../language/reader.ts';
import { bare } from '../language/wording.ts';
import { AT_CLOCK, readWishes } from './orders/read-wishes.ts';
import { readWanted, type Want, type Wanted } from './wanted.ts';

/** Takes apart what a message asks for: "Tick that off, and what do I have to do tomorrow?" */

interface Part {
  readonly text: string;
  readonly wanted: Wanted;
  /** Stands for itself, though what is asked before is alike. */
  readonly isApart?: boolean;
}

/** What an answer can take together: questions are looked for at once, and to-dos come in one card. */
const TOGETHER: Partial<Record<Want, Want>> = { find: 'find', list: 'find', open: 'find', 'sum up': 'find', add: 'add' };
const isRequest = ({ want }: Wanted) => want !== 'tell' && want !== 'chat';
const isAlike = (one: Wanted, other: Wanted) => TOGETHER[one.want] !== undefined && TOGETHER[one.want] === TOGETHER[other.want];

/** Nobody asks for more in one sentence. */
const MOST_PARTS = 8;
const AND = /[,;.]? (?:and|then|und)(?: then| also)?[, ]\s*/giu;

const AGAIN = /^(?:again|once more) /i;
/** Behind these, a time belongs to what is to be done: "the tickets for Friday", "between 3 and 4". */
const BELONGING = holds('for/from/of/about/between/until/till');
const AFTERNOON = /\b(?:1[3-9]|2[0-3])[:.]\d\d\b/;

/** "… at 8 and again at 20:00": the same once more, at another time. */
function atOtherTime(text: string, rest: string): Pick<Part, 'text'>[] {
  const other = bare(rest.replace(AGAIN, ''));
  const { time = '', rest: order = '' } = splitTime(text) ?? {};
  if (!order || !isTime(other) || BELONGING.test(text.slice(-LONGEST_TIME))) return [];
  const { hasDay, hasClock } = readMoment(other, 0, 'UTC') ?? {};
  const day = hasDay ? '' : time.replace(AT_CLOCK, '');
  const clock = hasClock ? '' : (AT_CLOCK.exec(time)?.[0] ?? '');
  // Who says "20:00" means the morning by "8".
  const first = AFTERNOON.test(other) ? text.replace(/\bat ([1-9]|1[01])(?![\d:.]| ?[ap]\.?m)/i, 'at $1 am') : text;
  const second = [bare(order), day, Number.isNaN(Number.parseInt(other, 10)) ? other : `at ${other}`, clock];
  return [{ text: first }, { text: second.filter(Boolean).join(' ') }];
}
const LONGEST_TIME = 20;

/** "… and on Friday to pay the rent", "… and to pay the rent on Friday" */
const DEED = /^(?<time>(?:(?:again )?(?:at|on|in) .+? )?)(?<deed>to (?!(?:the|my|our|an?)\b)\p{Ll}.+)$/u;

/** Two things to do, each with a time of its own, or one at two times. */
async function splitOrder(text: string, rest: string, reader: Pick<LanguageReader, 'read'>): Promise<Part[]> {
  if (readRepeat(text) || readRepeat(rest) || !splitTime(text) || !splitTime(rest)) return [];
  const [wish] = readWishes(text).wishes;
  const { time = '', deed } = DEED.exec(rest)?.groups ?? {};
  // "Remind me at 8 and at 20:00 to take my pills"
  if (wish?.thing === '' && deed && isTime(time)) return splitOrder(`${text} ${deed}`, time.trim(), reader);
  const same = atOtherTime(text, rest);
  const isOrdered = wish?.isReminder === true && (await readWanted(rest, reader)).want === 'do';
  const other = wish?.isReminder && deed ? `Remind me ${rest}` : isOrdered ? `Remind me to ${rest}` : rest;
  const texts = same.length > 0 || BELONGING.test(rest) ? same : [{ text }, { text: other }];
  const parts = await Promise.all(texts.map(async (part) => ({ ...part, wanted: await readWanted(part.text, reader), isApart: true })));
  return parts.every(({ wanted: { wishes = [] } }) => wishes.length > 0 && wishes.every(({ thing, time }) => thing && time)) ? parts : [];
}

/** Two parts of a sentence that ask for different things, else the whole. */
async function splitSentence(sentence: string, reader: Pick<LanguageReader, 'read'>): Promise<Part[]> {
  const whole = { text: sentence, wanted: await readWanted(sentence, reader) };
  if (!isRequest(whole.wanted)) return [whole];
  for (const { 0: border, index } of [...sentence.matchAll(AND)].slice(0, MOST_PARTS)) {
    const [text, rest] = [sentence.slice(0, index), sentence.slice(index + border.length)];
    const orders = whole.wanted.want === 'add' ? await splitOrder(text, rest, reader) : [];
    const [first, last] = orders;
    if (first && last) return [first, ...(await splitSentence(last.text, reader)).map((part) => ({ ...part, isApart: true }))];
    const [wanted, next] = [await readWanted(text, reader), await readWanted(rest, reader)];
    // "Remind me to water the plants and clear the table" is one order.
    // "Tick off the rubbish and the cat food", too.
    const isOwn = isRequest(next) && (next.want !== 'find' || isQuestion(rest));
    const isOther = isTime(text) ? false : wanted.want === 'add' ? (next.want === 'change' && !next.isTold) || isQuestion(rest) : isOwn;
    // "Tick off the milk and remind me to buy more" is read as a reminder.
    // "Move the tickets and the invoice to Friday": one time for both.
    if (wanted.want === 'change' && next.want === 'change' && next.isTold && !saysWhen(text)) continue;
    // "Call the school and ask if Tom can come later": what is asked of Zelu goes on.
    if (wanted.want === 'do' && next.want === 'add' && next.wishes?.every(({ isPlan }) => isPlan)) continue;
    // "Six eggs and some flour on the list", "Would you put sugar and flour on the list"
    const isAsked = isRequest(wanted) && wanted.want !== 'do' && (wanted.want !== 'find' || isQuestion(withoutLead(text)));
    const isSplit = wanted.want === whole.wanted.want || (isAsked && next.want === 'add');
    if (isSplit && isOther && !isAlike(wanted, next) && next.want !== 'do') {
      return [{ text, wanted }, ...(await splitSentence(rest, reader))];
    }
  }
  return [whole];
}

/** Whether a sentence says when, and nothing else. */
const isTime = (sentence: string) => wordsOf(splitTime(sentence)?.rest ?? sentence).length === 0 && splitTime(sentence) !== undefined;

/** "Put the parcel on my list. It has to be sent by Friday, after that it costs more": the deadline of what was said before. */
const DUE = /^(?:(?:it|that|this) )?(?:has to|needs to|must|should) be (?:done|in|there|ready|finished|paid|sent)(?: off)? (?<time>[^,]+)/i;

/** "Tomorrow at 10. Remind me to call Anna": who pauses there still says one thing. */
function withTimes(sentences: readonly string[]): string[] {
  const joined: string[] = [];
  for (const said of sentences) {
    const due = DUE.exec(said)?.groups?.time;
    const sentence = due && isTime(due) ? due : said;
    const last = joined.at(-1);
    const isPart = last !== undefined && (isTime(last) || (isTime(sentence) && readWishes(last).wishes.some(({ time }) => !time)));
    if (isPart) joined[joined.length - 1] = `${bare(last)} ${sentence}`;
    else joined.push(said);
  }
  return joined;
}

/** The texts that each ask for one thing, together with what is said beside it. */
export async function requestsIn(text: string, reader: Pick<LanguageReader, 'read'>): Promise<string[]> {
  if (text.length > LONGEST_SENTENCE) return [text];
  const sentences = sentencesOf(text);
  const whole = withTimes(sentences);
  const parts = (await Promise.all(whole.map((sentence) => splitSentence(sentence, reader)))).flat();
  const requests: { text: string; wanted?: Wanted }[] = [{ text: '' }];
  const isOrder = parts.some(({ wanted }) => wanted.want === 'add' || wanted.want === 'do');
  for (const part of parts) {
    // "Lisa got the wrong size. Remind me to send her the M": what doesn't ask only says why.
    const isWhy = isOrder && part.wanted.want === 'find' && !isQuestion(part.text);
    const isAsked = isRequest(part.wanted) && !isWhy;
    const last = requests.at(-1);
    // "Get the tickets out. Remind me at two"
    const isSame = part.wanted.wishes?.every(({ thing }) => thing === '');
    const isNext = last?.wanted && isAsked && !isSame && (part.isApart || !isAlike(last.wanted, part.wanted));
    if (isNext || !last) requests.push(part);
    else {
      last.text = `${last.text} ${part.text}`.trim();
      if (isAsked) last.wanted = part.wanted;
    }
  }
  return requests.length > 1 || whole.length < sentences.length ? requests.map((request) => request.text) : [text];
}
