import type { Todo } from '../../../common/server/api/tasks.ts';
import type { ChatMessage } from '../../../common/services/chat/chat.ts';
import type { Question, Reply } from '../../chat/reply.ts';
import { ANY_WEEKDAY } from '../../language/date-words.ts';
import { sentencesOf, wordsIn, wordsOf } from '../../language/language.ts';
import { readMoment, readRepeat, splitTime, withFirstDay } from '../../language/moments.ts';
import { holds } from '../../language/phrases.ts';
import { asMeant } from '../../language/typing.ts';
import { plain } from '../../language/write-markdown.ts';
import { tellMissing } from '../../routines/missing-apps.ts';
import { describeWhen, isForListening, isSchedule, type JobName, type RoutinePlan, type When, whenInWords } from '../../routines/plan.ts';
import { readTimes, type TimesRead } from '../../routines/read-times.ts';
import { describeWork, isOfWorld, isVague, nameOf, type WorkRead } from '../../routines/read-work.ts';
import { routineCard } from '../../routines/routine-card.ts';
import type { NewRoutine } from '../../routines/routines.ts';
import { inUsualWords } from '../../routines/spoken-times.ts';
import { standingPlan } from '../../routines/standing-plan.ts';
import { wishesIn } from '../new-todos/wishes-in.ts';
import { SEEKING } from '../request-words.ts';
import type { Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { readWanted } from '../wanted.ts';
import { whatCannotRepeat } from './beyond-routines.ts';
import { type Begun, describeMore, NOTHING } from './describe-routine.ts';
import { hasMarkedPassages } from './edit-passages.ts';
import { namesOf } from './read-aim.ts';
import { readWishes } from './read-wishes.ts';
import { asksNow, isWantedAgain } from './wanted-again.ts';

/** In any chat, offers the routine that a message asks for. A single to-do, or one that can repeat so, is none. */

/** What a message asks for: a routine, or one of which something is still to be asked. */
type Asked = NewRoutine | 'unclear';

const LONGEST_ORDER = 250;
/** Who explains what they want says more. */
const LONGEST_STANDING = 500;
/** "Monday mornings" */
const DAY_PARTS = new RegExp(`\\b${ANY_WEEKDAY} (?:morning|afternoon|evening|night)s\\b`, 'i');
/** "At 4 pm Tue, Thu, Sun" is a plan that comes again, though each alone names a day. */
const SEVERAL_DAYS = new RegExp(`\\b${ANY_WEEKDAY}s?\\b.*\\b${ANY_WEEKDAY}s?\\b`, 'i');
/** "Could I see my calendar at 7 am, Monday to Friday?" */
const POLITE = /^(?:could|can|may) i (?:please )?(?:see|have|get)\b(?! an? (?:reminder|nudge|shout|buzz)\b)/i;
/** “Weekly plans” and "the weekly meeting" are names, and "List every meeting" says of which: none tells when. */
const NAMES =
  /“[^”]*”|"[^"]*"|\b(?:before|after|until|over) the weekend\b|\b(?:the|our|this|last|that) (?:dai|week|month)ly (?=\p{L})|(?<!\b(?:before|after|of|when|once) )\b(?:every|each) (?=(?:meeting|call|session|conversation)\b)/giu;
/** Of the times to which no routine can keep, these come again. */
const AGAIN = holds('every, each, any, regularly, now and then, from time to time');
const WEEKEND = [0, 6];

/** "Sundays at seven" can be both. On a working day, people have left the house by then, which to-dos know. */
const isUnsure = (choices: readonly When[]): boolean =>
  choices.length > 0 &&
  choices.every(
    (when) => !isForTodo(when) || (isSchedule(when) && (!when.weekdays || WEEKEND.some((day) => when.weekdays?.includes(day)))),
  );

/** Whether a to-do can come again at just these times. */
function isForTodo(when: When): boolean {
  if (!isSchedule(when) || when.times.length !== 1) return false;
  const { weekdays, monthDays = [], places = [], everyOther } = when;
  const isEachWeek = places.length === 0 && everyOther === undefined;
  return weekdays ? isEachWeek || (weekdays.length === 1 && places.length < 2) : monthDays.length === 1;
}

/** Whether a to-do comes of it that repeats at the same time, or one that there is changes. */
async function isForTodos(
  text: string,
  { when: time, isExact, rest }: TimesRead,
  work: WorkRead | undefined,
  account: number,
  sources: Sources,
) {
  const { want, wishes = [] } = await readWanted(text, sources.reader);
  const isChanged = want === 'change' || want === 'finish' || want === 'remove';
  const isListed = ({ content }: Todo) => wordsIn(content, wordsOf(text), false).length > 0;
  if (isChanged) return !work?.isBare || sources.todos.open(account).some(isListed);
  if ((time && !isForTodo(time)) || (work?.isGuess && (isVague(work.words ?? '') || isOfWorld(work.words ?? '')))) return false;
  // "On the 15th of every month I want to air the cellar. Set that up"
  const [last = '', ...before] = sentencesOf(text).toReversed();
  const isPointed = (want === 'do' || want === 'find') && before.length > 0 && namesOf(last).length === 0 && !SEEKING.test(rest);
  const wish = want === 'tell' || isPointed ? (await wishesIn(text, sources.reader))[0] : wishes[0];
  // "I'd like to get the weather" is asked of Zelu.
  if (!wish?.repeat?.recurrence || (isPointed && isOfWorld(wish.thing.replace(/^\S+ /, '')))) return false;
  const first = readMoment(wish.time ?? '', 0, 'UTC', true)?.at ?? 0;
  // "Every day at four, remind me at three"
  const hasOwnTime = splitTime(work?.words ?? '') !== undefined;
  return !isExact || hasOwnTime || !time || !isSchedule(time) || time.times[0] === (first / 60) % (24 * 60);
}

/** "The piano should be tuned every autumn, remind me every year on 1 September to …": what was told has times of its own. */
function withoutTold(text: string): string {
  const at = text.search(/\bremind me\b/i);
  return at > 0 && readRepeat(text.slice(at)) ? text.slice(at) : text;
}

async function readRoutine({ question, sources }: Pick<Begun, 'question' | 'sources'>): Promise<Asked | undefined> {
  const { chat, message } = question;
  const asked = message.text.trim();
  if (asked.length > LONGEST_ORDER) return undefined;
  const text = withFirstDay(withoutTold((await asMeant(asked, sources.reader)).replace(POLITE, 'show me')));
  const isRepeated = DAY_PARTS.test(text) || readRepeat(text) !== undefined || readRepeat(inUsualWords(text)) !== undefined;
  // "An hour before my appointment tomorrow", "at the end of the month", "Move the call from Monday to Tuesday"
  const isDated = !isRepeated && readMoment(text, 0, 'UTC')?.hasDay === true;
  if (isDated && !SEVERAL_DAYS.test(text)) return undefined;
  const times = readTimes(text.replace(NAMES, ''), true);
  const { when: time, choices = [], unclear = '', isExact = false, hasPart = isExact } = times;
  if (!time && choices.length === 0 && !(unclear && (isRepeated || AGAIN.test(unclear)))) return undefined;
  // "Book the hotel from Monday to Friday" is done once.
  const isOnDays = isExact && time !== undefined && isSchedule(time) && (time.weekdays?.length ?? 0) > 2;
  if (isDated && !isOnDays) return undefined;
  const { when, work } = await describeMore(NOTHING, text, sources);
  const isKnown = work !== undefined && !work.isGuess && !work.jobs.includes('news');
  const isBesideEvent = time !== undefined && !isSchedule(time);
  if (!(await isWantedAgain(text, isKnown || hasPart || isBesideEvent, sources.reader))) return undefined;
  // "Every Thursday at five football, put it on my list"; and "Every year on 3 May, the memorial. Remind me" looks for no news.
  const [wish] = readWishes(text).wishes;
  const isListed = wish !== undefined && wish.thing !== '' && (!wish.isReminder || work?.jobs.includes('news') === true);
  const isOwn = isListed || !work || work.isGuess || work.jobs.includes('reminder');
  if (isOwn && !isUnsure(choices) && (await isForTodos(text, times, work, chat.account, sources))) return undefined;
  const isOpen = !when || !work || work.isGuess || whatCannotRepeat(text, work) !== undefined;
  if (isOpen || (when === 'while-listening' && !isForListening(work.jobs))) return 'unclear';
  const plan: RoutinePlan = { when, jobs: work.jobs, ...(work.words && { words: work.words }) };
  return { ...nameOf(plan), goal: asked, plan };
}

/** Pages send along where the user is; all else in a reference is what the message is about. */
const namesThings = ({ refer }: ChatMessage): boolean =>
  hasMarkedPassages(refer) ||
  Boolean(refer?.quotedText) ||
  Object.values({ ...refer }).some((named) => Array.isArray(named) && named.length > 0);

/** What is told several times a week is told when it helps, and not as a list of all there is. */
function doneOften({ when, jobs }: RoutinePlan): string | undefined {
  const isOften = isSchedule(when) && (when.weekdays?.length ?? 0) > 1;
  if (!isOften || jobs.length > 1) return undefined;
  if (jobs[0] === 'own-promises') return 'list what you promised for the day, and what you’re late with';
  return jobs[0] === 'promises-of-others' ? 'tell you who is late with what they promised' : undefined;
}

/** Shows a routine on a card. It begins once the user has pressed the card's button. */
export async function showOffer(
  routine: NewRoutine,
  { chat, message }: Pick<Question, 'chat' | 'message'>,
  sources: Sources,
  reply: Reply,
): Promise<void> {
  const { routines } = sources;
  const { id } = await withStep(reply, { name: 'create_routine', title: 'Preparing the routine' }, () =>
    routines.create(chat.account, routine, `message ${message.id}`, 'draft'),
  );
  await reply.add(routineCard(`routine-${message.id}`, id));
  const { plan } = routine;
  const work = doneOften(plan) ?? describeWork({ ...plan, ...(plan.words && { words: plain(plan.words) }) });
  const offer = `Press “Create”, and ${whenInWords(describeWhen(plan.when))}, I’ll ${work}.`;
  await reply.write([offer, tellMissing(chat.account, plan, sources)].filter(Boolean).join(' '));
}

const isDefinite = (read: Asked | undefined): read is NewRoutine => read !== undefined && read !== 'unclear';

/** What a reminder can be of as well: "At six, the egg boxes go to the market". */
const FOR_TODOS: readonly JobName[] = ['agenda', 'todos', 'meetings'];

/**
 * What plain words and times ask for stays as it is. All else is read by what many people want to be told, however they say it:
 * "if he doesn't send it, let me know".
 */
async function readAny(begun: Pick<Begun, 'question' | 'sources'>): Promise<Asked | 'beyond' | undefined> {
  const { chat, message } = begun.question;
  const read = await readRoutine(begun);
  const goal = message.text.trim();
  if (goal.length > LONGEST_STANDING || (goal.endsWith('?') && asksNow(goal))) return read;
  const plan = standingPlan(goal, chat.account, begun.sources);
  const isTodo = read === undefined && readWishes(goal).wishes.length > 0;
  if (!plan || plan === 'beyond') return isDefinite(read) || isTodo ? read : (plan ?? read);
  const { jobs, when } = plan;
  if (isTodo && jobs.some((job) => FOR_TODOS.includes(job))) return read;
  // "Every day at 6, list my to-dos" is asked about.
  if (read === 'unclear' && isSchedule(when) && (readTimes(goal).choices ?? readTimes(goal).unclear)) return read;
  const isSame = isDefinite(read) && read.plan.jobs.join() === jobs.join();
  const isOther = isDefinite(read) && !read.plan.jobs.some((job) => jobs.includes(job) || job === 'news' || job === 'reminder');
  return isSame || isOther ? read : { ...nameOf(plan), goal, plan };
}

/** Answers whether it has offered one, what is unclear is to be asked about, or nobody here can do it. */
export async function offerRoutine({
  question,
  sources,
  reply,
}: Pick<Begun, 'question' | 'sources'> & { readonly reply: Reply }): Promise<'offered' | 'unclear' | 'beyond' | undefined> {
  const isAboutOther = question.chat.routine_id || namesThings(question.message);
  const routine = isAboutOther ? undefined : await readAny({ question, sources });
  if (!routine || routine === 'unclear' || routine === 'beyond') return routine;
  await showOffer(routine, question, sources, reply);
  return 'offered';
}
