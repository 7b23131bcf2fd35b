import { LONGEST_SENTENCE } from '../language/clauses.ts';
import { isQuestion, sentencesOf, wordsOf } from '../language/language.ts';
import { splitTime } from '../language/moments.ts';
import type { LanguageReader } from '../language/reader.ts';
import { readWishes } from './orders/read-wishes.ts';
import { readWanted, type Want, type Wanted } from './wanted.ts';

/** Takes apart what a message asks for: "Tick that off, and what do I have to do tomorrow?" */

interface Part {
  readonly text: string;
  readonly wanted: Wanted;
}

/** What an answer can take together: questions are looked for at once, and to-dos come in one card. */
const TOGETHER: Partial<Record<Want, Want>> = { find: 'find', list: 'find', open: 'find', 'sum up': 'find', add: 'add' };
const isRequest = ({ want, isDeed }: Wanted) => want !== 'tell' && want !== 'chat' && !isDeed;
const isAlike = (one: Wanted, other: Wanted) => TOGETHER[one.want] !== undefined && TOGETHER[one.want] === TOGETHER[other.want];

const AND = /[,;.]? (?:and|then|und)(?: then| also)?[, ]\s*/giu;

/** Two parts of a sentence that ask for different things, else the whole. */
async function splitSentence(sentence: string, reader: Pick<LanguageReader, 'read'>): Promise<Part[]> {
  const whole = { text: sentence, wanted: await readWanted(sentence, reader) };
  if (!isRequest(whole.wanted)) return [whole];
  for (const { 0: border, index } of sentence.matchAll(AND)) {
    const [text, rest] = [sentence.slice(0, index), sentence.slice(index + border.length)];
    const [wanted, next] = [await readWanted(text, reader), await readWanted(rest, reader)];
    // "Remind me to water the plants and clear the table" is one order.
    // "Tick off the rubbish and the cat food", too.
    const isOwn = isRequest(next) && (next.want !== 'find' || isQuestion(rest));
    const isOther = isTime(text) ? false : wanted.want === 'add' ? (next.want === 'change' && !next.isTold) || isQuestion(rest) : isOwn;
    // "Tick off the milk and remind me to buy more" is read as a reminder.
    const isSplit = wanted.want === whole.wanted.want || (isRequest(wanted) && wanted.want !== 'do' && next.want === 'add');
    if (isSplit && isOther && !isAlike(wanted, next) && next.want !== 'do') {
      return [{ text, wanted }, ...(await splitSentence(rest, reader))];
    }
  }
  return [whole];
}

/** Whether a sentence says when, and nothing else. */
const isTime = (sentence: string) => wordsOf(splitTime(sentence)?.rest ?? sentence).length === 0 && splitTime(sentence) !== undefined;

/** "Tomorrow at 10. Remind me to call Anna": who pauses there still says one thing. */
function withTimes(sentences: readonly string[]): string[] {
  const joined: string[] = [];
  for (const sentence of sentences) {
    const last = joined.at(-1);
    const isPart = last !== undefined && (isTime(last) || (isTime(sentence) && readWishes(last).wishes.some(({ time }) => !time)));
    if (isPart) joined[joined.length - 1] = `${last.replace(/[\s.!…]+$/, '')} ${sentence}`;
    else joined.push(sentence);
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
  for (const part of parts) {
    const last = requests.at(-1);
    // "Get the tickets out. Remind me at two"
    const isSame = part.wanted.wishes?.every(({ thing }) => thing === '');
    const isNext = last?.wanted && isRequest(part.wanted) && !isSame && !isAlike(last.wanted, part.wanted);
    if (isNext || !last) requests.push(part);
    else {
      last.text = `${last.text} ${part.text}`.trim();
      if (isRequest(part.wanted)) last.wanted = part.wanted;
    }
  }
  return requests.length > 1 || whole.length < sentences.length ? requests.map((request) => request.text) : [text];
}
