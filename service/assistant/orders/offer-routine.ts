import type { ChatMessage } from '../../../common/services/chat/chat.ts';
import type { Question, Reply } from '../../chat/reply.ts';
import { withoutLead } from '../../language/clauses.ts';
import { readRepeat } from '../../language/moments.ts';
import { asMeant } from '../../language/typing.ts';
import { plain } from '../../language/write-markdown.ts';
import { tellMissing } from '../../routines/missing-apps.ts';
import { describeWhen, isForListening, isSchedule, type RoutinePlan, type When, whenInWords } from '../../routines/plan.ts';
import { readTimes } from '../../routines/read-times.ts';
import { asksToBeTold, describeWork, isOfWorld, isVague, nameOf } from '../../routines/read-work.ts';
import { routineCard } from '../../routines/routine-card.ts';
import type { NewRoutine } from '../../routines/routines.ts';
import { asksForText } from '../asks-for-text.ts';
import type { Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { whatCannotRepeat } from './beyond-routines.ts';
import { type Begun, describeMore, NOTHING } from './describe-routine.ts';
import { hasMarkedPassages } from './edit-passages.ts';

/** In any chat, offers the routine that a message asks for. A single to-do, or one that can repeat so, is none. */

/** What a message asks for: a routine, or one of which something is still to be asked. */
type Asked = NewRoutine | 'unclear';

const LONGEST_ORDER = 250;
/** Most messages say nothing of the kind, and are told by this from those that are worth reading. */
const AGAIN =
  /\b(?:(?:every|each) (?!meetings?\b|calls?\b|sessions?\b|conversations?\b)|(?:dai|(?:bi-?)?week|month|hour|fortnight|regular)ly\b|keep (?:on )?reminding\b|(?:once|twice|times) a (?:day|week|month)\b|(?:first|last|\d(?:st|nd|rd|th)) (?:\w+ )?of the month\b|(?:after|before|ahead of) (?:each|every|all|any|anything|i|my)\b|(?:once|when|while) an? .*(?:meeting|call)\b|during \w+|whenever\b|(?:mon|tues|wednes|thurs|fri|satur|sun|week|work)days\b|weekends\b|\w+ \+ \w+|(?:mon|tue|wed|thu|fri|sat|sun)\w*(?:,| and| to)? (?:mon|tue|wed|thu|fri|sat|sun)|(?:morning|afternoon|evening|night)s\b)/i;
/** “Weekly plans” is the name of something. */
const QUOTED = /“[^”]*”|"[^"]*"/g;
/** What only tells something begins otherwise: "The team meets every Monday". */
const ASKS =
  /^(?:list|show|tell|give|send|sum|summari[sz]e|remind|nudge|ping|keep me|keep an eye|let me know|look (?:for|through|in)|(?:check|search|scan|go through) (?:in |through )?my|pull up|write down|read me|find|collect|gather|prepare|brief|get me ready|pull together|if there['’]s (?:anything|something)|i(?:['’]d| would)? (?:want|need|like|love) (?:an?|the|my|\w+['’]s|to (?:see|know|hear))\b|i (?:should|would) like to (?:see|know|hear)\b|(?:(?:could|can|may) i )?(?:see|hear|have|get|know) |(?:any|some)thing new (?:in|about|on|with)\b|(?:(?:an?|the|my) )?(?:\w+ )?(?:summary|list|overview|recap)\b(?! (?:is|was|comes?|goes)\b)|(?:my )?(?:to-?dos?|promises|open questions|decisions)\b(?! (?:are|were|is|was)\b)|what(?:['’]s| is| do i have) (?:on|due|in my (?:calendar|diary))\b)/i;
const REMINDS =
  /\b(?:remind|reminding|nudge|ping|nag|bug|pester|poke|prod) me\b|\btell me to\b|\breminded\b|\bi(?:['’]d| would)? (?:need|like|want) (?:telling|reminding|a nudge)\b|\breminders?\b/i;
/** "Move the call from Monday to Tuesday" names no days on which something is done. */
const MOVES = /\b(?:mov(?:e|ed|ing)|postpone|reschedule|shift(?:ed)?|push(?:ed)?|put off|swap) /i;
/** What to-dos are asked for with. */
const TO_DO = /\bremind me\b|\breminders?\b|\breminded\b/i;
/** "An hour before my appointment tomorrow" */
const ONE_DAY = /\b(?:today|tomorrow|tonight|(?:this|next) \w+)\b/i;
/** "Tell me when the bus leaves every day" asks for something that comes again, once. */
const ABOUT_OTHERS = /^(?:tell me |show me |find out )?(?:when|where|who|why|how|did|does|do|is|are|was|were)\b/i;
/** So nothing can be meant that happens once. */
const KEEP = /\bkeep (?:on )?reminding me\b/i;
const WEEKEND = [0, 6];

/** "Sundays at seven" can be both. On a working day, people have left the house by then, which to-dos know. */
const isUnsure = (choices: readonly When[]): boolean =>
  choices.length > 0 &&
  choices.every(
    (when) => !isForTodo(when) || (isSchedule(when) && (!when.weekdays || WEEKEND.some((day) => when.weekdays?.includes(day)))),
  );

/** "What did I promise people? Every Friday at 4" */
const hasTimeAlone = (text: string): boolean =>
  text.split(/(?<=[.!?]) /).some((sentence) => {
    const { when, rest } = readTimes(sentence);
    return when !== undefined && !/\p{L}/u.test(rest);
  });

/** Whether a to-do can come again at just these times. */
function isForTodo(when: When): boolean {
  if (!isSchedule(when) || when.times.length !== 1 || when.places || when.everyOther !== undefined) return false;
  const { weekdays, monthDays = [] } = when;
  const isWeek = weekdays?.length === 7 || [1, 2, 3, 4, 5].every((day) => weekdays?.includes(day));
  return weekdays ? weekdays.length === 1 || (isWeek && weekdays.length !== 6) : monthDays.length === 1;
}

async function readRoutine({ question, sources }: Pick<Begun, 'question' | 'sources'>): Promise<Asked | undefined> {
  const { reader } = sources;
  const asked = question.message.text.trim();
  if (asked.length > LONGEST_ORDER || !AGAIN.test(asked.replace(QUOTED, ''))) return undefined;
  const text = await asMeant(asked, reader);
  const { when: time, choices = [], unclear, hasPart, rest } = readTimes(text, true);
  const isReminder = REMINDS.test(text) && !asksToBeTold(rest);
  const isAsked = isReminder || hasTimeAlone(text) || rest.split(/[.!?,:;]+ /).some((part) => ASKS.test(withoutLead(part)));
  if (ABOUT_OTHERS.test(withoutLead(rest)) || (!isReminder && MOVES.test(text))) return undefined;
  const { when, work } = await describeMore(NOTHING, text, sources);
  const isText = work?.jobs.includes('text') === true && asksForText(withoutLead(rest)) !== undefined;
  if (!work || !(isAsked || work.isBare || isText)) return undefined;
  if (work.jobs.includes('reminder') !== (isReminder || work.isBare === true)) return undefined;
  const canRepeat = readRepeat(text)?.recurrence !== undefined;
  const isOdd = unclear !== undefined && !(isReminder && (canRepeat || ONE_DAY.test(text)));
  const isOpen = KEEP.test(text) || isOdd || isUnsure(choices) || (choices.length > 0 && !canRepeat);
  if (!work.isBare && !work.isGuess && !time && isOpen) return 'unclear';
  if (when && hasPart && work.isGuess && (isVague(work.words ?? '') || isOfWorld(text))) return 'unclear';
  if (!when || work.isGuess || whatCannotRepeat(text, work)) return undefined;
  const isTodo = isForTodo(when) && (work.isBare || (TO_DO.test(text) && canRepeat));
  if (isTodo) return undefined;
  if (when === 'while-listening' && !isForListening(work.jobs)) return 'unclear';
  const plan: RoutinePlan = { when, jobs: work.jobs, ...(work.words && { words: work.words }) };
  return { ...nameOf(plan), goal: asked, plan };
}

/** Pages send along where the user is; all else in a reference is what the message is about. */
const namesThings = ({ refer }: ChatMessage): boolean =>
  hasMarkedPassages(refer) ||
  Boolean(refer?.quotedText) ||
  Object.values({ ...refer }).some((named) => Array.isArray(named) && named.length > 0);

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
  const work = describeWork({ ...plan, ...(plan.words && { words: plain(plan.words) }) });
  const offer = `Press “Create”, and ${whenInWords(describeWhen(plan.when))}, I’ll ${work}.`;
  await reply.write([offer, tellMissing(chat.account, plan, sources)].filter(Boolean).join(' '));
}

/** Answers whether it has offered one, or what is unclear is to be asked about. */
export async function offerRoutine({
  question,
  sources,
  reply,
}: Pick<Begun, 'question' | 'sources'> & { readonly reply: Reply }): Promise<'offered' | 'unclear' | undefined> {
  const isAboutOther = question.chat.routine_id || namesThings(question.message);
  const routine = isAboutOther ? undefined : await readRoutine({ question, sources });
  if (!routine || routine === 'unclear') return routine;
  await showOffer(routine, question, sources, reply);
  return 'offered';
}
