import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { readMoment, readRepeat, readShift, saysWhen } from '../../language/moments.ts';
import { holds } from '../../language/phrases.ts';
import type { ReadWord } from '../../language/reader.ts';
import { isEnglish } from '../new-todos/read-new-todo.ts';
import { type Aim, readAim } from '../orders/read-aim.ts';
import type { Sources } from '../searches/searches.ts';
import type { Wanted } from '../wanted.ts';
import { type Meant, meantIn, rivalsOf } from './meant-todos.ts';
import { newTimes } from './new-time.ts';
import { newName } from './new-wording.ts';
import { readSaid, SAID_KINDS, type SaidKind } from './read-said.ts';

const ROUTINE = holds('routine, routines');
const SKIPPED = holds('skip');

/** Below, a message rather says nothing of a to-do; and what was read for an order before may be one here from less on. */
const LEAST_LIKELY = 0.4;
const LEAST_ORDERED = 0.2;
/** How much more likely it is what it was read for before. */
const READ_BEFORE = 3;
/** Below, the user is asked first. */
const SURE = 0.9;
const SURELY_MEANT = 0.8;

/** What becomes of the to-dos that a message may be about, if anything does. */
function likeliest(said: Readonly<Record<SaidKind, number>>, { want, aim }: Wanted): SaidKind {
  const before = want === 'change' && aim?.name ? 'reword' : want;
  const isOrdered = SAID_KINDS.some((kind) => kind === before);
  // "Take out the rubbish tonight" is asked of Zelu, which can't.
  const least = want === 'do' ? SURE : isOrdered ? LEAST_ORDERED : LEAST_LIKELY;
  if (1 - said.nothing < least) return 'nothing';
  const likely = (kind: SaidKind) => said[kind] * (kind === before ? READ_BEFORE : 1);
  return SAID_KINDS.slice(1).reduce((best, kind) => (likely(kind) > likely(best) ? kind : best));
}

/** What an order to change a to-do makes of it. */
type Change = Pick<Aim, 'time'> & Partial<Pick<Aim, 'otherTimes' | 'repeat' | 'name' | 'isSkipped'>> & { readonly isSure?: boolean };

/** "Skip the rubbish today", "No rubbish this week": of what comes again, only this time goes. */
const isThisTime = (text: string, kind: SaidKind) =>
  SKIPPED.test(text) || (kind === 'remove' && readMoment(text, 0, 'UTC')?.hasDay === true && !readRepeat(text));

function readChange(kind: SaidKind, text: string, { content }: Meant, read: readonly ReadWord[]): Change | undefined {
  if (kind === 'reword') {
    const named = newName(text, content, read);
    return named && { ...named, time: '' };
  }
  if (kind !== 'change') return { time: '' };
  const [time, ...otherTimes] = newTimes(text, content, read).filter((each) => saysWhen(each) || readShift(each, 0, 'UTC') !== undefined);
  return time === undefined ? undefined : { time, otherTimes, repeat: readRepeat(time) };
}

/** What a message wants of the to-dos that it names, however it says so; or what it was read for before. */
export async function withSaidOfTodo(text: string, wanted: Wanted, account: number, { todos, reader }: Sources): Promise<Wanted> {
  if (text.length > LONGEST_SENTENCE || ROUTINE.test(text)) return wanted;
  const open = todos.open(account);
  const contents = [...new Set(open.map(({ content }) => content))];
  const meant = meantIn(text, contents);
  const [first] = meant;
  const [read = []] = await reader.read([text]);
  if (!first || !isEnglish(read)) return wanted;
  const said = readSaid(text, meant, read);
  const kind = likeliest(said, wanted);
  if (kind === 'nothing') return wanted;
  const rivals = rivalsOf(text, first, contents);
  const isOne = kind === 'change' || kind === 'reword';
  const named = [...(isOne ? [first] : meant).map(({ content }) => content), ...rivals];
  const chosen = open.filter(({ content }) => named.includes(content));
  const isSkipped = chosen.every(({ recurrence }) => recurrence) && isThisTime(text, kind);
  const change = isSkipped ? { isSkipped, time: '' } : readChange(kind, text, first, read);
  if (!change) return wanted;
  const { isSure = true, ...becomes } = change;
  const want = isSkipped || kind === 'reword' ? 'change' : kind;
  const isSurelyMeant = meant.every(({ likely }) => likely > SURELY_MEANT);
  return {
    want,
    kind: 'to-do',
    sentence: wanted.sentence,
    isNote: false,
    isTold: true,
    // What was read for the same before leaves no doubt.
    isUnsure: !isSure || !isSurelyMeant || (said[kind] < SURE && wanted.want !== want),
    aim: {
      ...readAim(text, text, false),
      parts: [],
      ...UNCHANGED,
      ...becomes,
      chosen: chosen.map(({ id_str }) => id_str),
      isAll: rivals.length === 0,
    },
  };
}

const UNCHANGED = { becomes: undefined, name: undefined, repeat: undefined };
