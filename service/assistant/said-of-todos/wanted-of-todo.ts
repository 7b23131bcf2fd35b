import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { wordsIn } from '../../language/language.ts';
import { isOnlyTime, readMoment, saysWhen, withClock } from '../../language/moments.ts';
import { holds } from '../../language/phrases.ts';
import { readBetterTime } from '../better-time.ts';
import { type Aim, readAim } from '../orders/read-aim.ts';
import type { Sources } from '../searches/searches.ts';
import { readWanted, type Wanted } from '../wanted.ts';
import { newTime } from './new-time.ts';
import { bestNamed, type Named, readSaid, thingsOf } from './read-said.ts';

const ROUTINE = holds('routine, routines');

const isAboutOther = ({ words }: Aim, { content }: Named) => words.length > 0 && wordsIn(content, words).length === 0;

/** Whether an order's time lacks the day that is told beside it, or holds two times of which one only says why. */
function lacksDay(time: string, told: string): boolean {
  const [own, whole] = [time, told].map((each) => readMoment(withClock(each), 0, 'UTC'));
  return (whole?.hasDay && whole.hasClock && !own?.hasDay) || (whole !== undefined && !isOnlyTime(withClock(time)));
}

/** What a message wants of the to-do that it names, however it says so; or what it was read for before. */
export async function withSaidOfTodo(text: string, wanted: Wanted, account: number, { todos, reader }: Sources): Promise<Wanted> {
  if (text.length > LONGEST_SENTENCE || ROUTINE.test(text)) return wanted;
  const open = todos.open(account);
  const named = bestNamed(
    text,
    open.map(({ content }) => content),
  );
  if (!named?.isOnly) return wanted;
  const chosen = open.filter(({ content }) => content === named.content).map(({ id_str }) => id_str);
  // "Paint the hall: set that for Sunday"
  const isTitled = text.toLowerCase().startsWith(`${named.content.toLowerCase()}: `);
  const order = isTitled ? await readWanted(text.slice(named.content.length + 2), reader) : undefined;
  if (order?.aim) return { ...order, kind: 'to-do', aim: { ...order.aim, chosen } };
  // "Take out the rubbish tonight" is asked of Zelu, which can't.
  if (wanted.want === 'do') return wanted;
  const [words = []] = await reader.read([text]);
  const read = readSaid(text, named, words);
  const { isSure } = read;
  // "Rename paint the bedroom to paint the hall" leaves no doubt.
  const isRenamed = wanted.want === 'change' && wanted.aim?.name && (wanted.kind ?? 'to-do') === 'to-do';
  const kind = isRenamed ? 'change' : read.kind;
  const aim = wanted.want === kind ? wanted.aim : undefined;
  // "Tick off the rubbish and the cat food", "Can the slides wait until Monday? I'm busy with the invoice"
  const isAboutMore = aim !== undefined && (aim.parts.length > 0 || aim.isAll || isAboutOther(aim, named));
  // "Delete the photos from my phone" is about no camera.
  const isGuess = kind === 'remove' && wordsIn(text, thingsOf(named.content), false).length === 0;
  if (kind === 'nothing' || isAboutMore || isGuess) return wanted;
  const better = readBetterTime(text);
  const whole = aim ?? readAim(better ?? text, text, kind === 'change');
  const told = newTime(text, named.content);
  // "I'll do the invoice on Sunday, can you set it to nine": the order has only the clock.
  const isWhole = aim !== undefined && saysWhen(aim.time) && !(told && lacksDay(aim.time, told));
  const time = better !== undefined || isWhole ? whole.time : (told ?? whole.time);
  // "Transfer the rent to Mr Hansen" moves nothing.
  if (!aim && kind === 'change' && !saysWhen(withClock(time))) return wanted;
  const becomes = aim?.becomes;
  const name = saysWhen(text) ? undefined : aim?.name;
  return {
    want: kind,
    kind: 'to-do',
    sentence: wanted.sentence,
    isNote: false,
    isTold: aim ? wanted.isTold : true,
    // What the patterns have read, too, leaves no doubt.
    isUnsure: !aim && !isSure,
    aim: { ...whole, time, chosen, becomes, name },
  };
}
