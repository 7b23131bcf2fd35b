import type { ChatMessage } from '../../../common/services/chat/chat.ts';
import type { Reply } from '../../chat/reply.ts';
import { LONGEST_SENTENCE, withoutLead } from '../../language/clauses.ts';
import { sentencesOf } from '../../language/language.ts';
import { asMeant } from '../../language/typing.ts';
import { plain } from '../../language/write-markdown.ts';
import { tellMissing } from '../../routines/missing-apps.ts';
import { describeWhen, isForListening, isSchedule, type RoutinePlan, type When, whenInWords } from '../../routines/plan.ts';
import { readTimes } from '../../routines/read-times.ts';
import { describeWork, nameOf } from '../../routines/read-work.ts';
import { routineCard } from '../../routines/routine-card.ts';
import type { NewRoutine } from '../../routines/routines.ts';
import { withStep } from '../show-step.ts';
import { whatCannotRepeat } from './beyond-routines.ts';
import { type Begun, describeMore, NOTHING } from './describe-routine.ts';
import { hasMarkedPassages } from './edit-passages.ts';

/** In any chat, offers the routine that a message asks for. A single to-do, or one that can repeat so, is none. */

const LONGEST_ORDER = 250;
/** Most messages say nothing of the kind, and are told by this from those that are worth reading. */
const AGAIN =
  /\b(?:(?:every|each) (?!meetings?\b|calls?\b|sessions?\b|conversations?\b)|daily\b|weekly\b|(?:twice|times) a (?:day|week)\b|(?:first|last|\d(?:st|nd|rd|th)) (?:day )?of the month\b|(?:after|before) (?:each|every|all|any|anything|i|my)\b|whenever\b|(?:mon|tues|wednes|thurs|fri|satur|sun|week)days\b|weekends\b|\w+ \+ \w+|(?:mornings|evenings)\b)/i;
/** What only tells something begins otherwise: "The team meets every Monday". */
const ASKS =
  /^(?:list|show|tell|give|send|sum|summari[sz]e|remind|nudge|ping|keep me|keep an eye|let me know|look (?:for|through)|find|collect|gather|prepare|brief|get me ready|pull together|if there['’]s (?:anything|something)|i(?:['’]d| would)? (?:want|need|like|love) (?:an?|the|my|\w+['’]s|to (?:see|know|hear))\b|(?:an?|the|my) (?:\w+ )?(?:summary|list|overview|recap)\b|(?:my )?to-?dos?\b)/i;
const REMINDS = /\b(?:remind|nudge|ping) me\b|\btell me to\b|\bi need (?:telling|reminding|a nudge|a reminder)\b/i;
/** What to-dos are asked for with. */
const TO_DO = /\bremind me\b/i;

/** Whether a to-do can come again at just these times. */
function isForTodo(when: When): boolean {
  if (!isSchedule(when) || when.times.length !== 1 || when.places || when.everyOther !== undefined) return false;
  const { weekdays, monthDays = [] } = when;
  const isWeek = weekdays?.length === 7 || [1, 2, 3, 4, 5].every((day) => weekdays?.includes(day));
  return weekdays ? weekdays.length === 1 || (isWeek && weekdays.length !== 6) : monthDays.length === 1;
}

async function readRoutine({ question, sources: { reader } }: Pick<Begun, 'question' | 'sources'>): Promise<NewRoutine | undefined> {
  const asked = question.message.text.trim();
  if (asked.length > LONGEST_ORDER || asked.length > LONGEST_SENTENCE || !AGAIN.test(asked)) return undefined;
  const text = await asMeant(asked, reader);
  const { rest } = readTimes(text);
  const isReminder = REMINDS.test(text);
  const isAsked = isReminder || sentencesOf(rest.replaceAll(': ', '. ')).some((part) => ASKS.test(withoutLead(part)));
  const { when, work } = await describeMore(NOTHING, text, reader);
  if (!when || !work || work.isGuess || !(isAsked || work.isBare) || whatCannotRepeat(text, work)) return undefined;
  if (work.jobs.includes('reminder') !== (isReminder || work.isBare === true)) return undefined;
  const isTodo = isForTodo(when) && (work.isBare || TO_DO.test(text));
  if (isTodo || (when === 'while-listening' && !isForListening(work.jobs))) return undefined;
  const plan: RoutinePlan = { when, jobs: work.jobs, ...(work.words && { words: work.words }) };
  return { ...nameOf(plan), goal: asked, plan };
}

/** Pages send along where the user is; all else in a reference is what the message is about. */
const namesThings = ({ refer }: ChatMessage): boolean =>
  hasMarkedPassages(refer) ||
  Boolean(refer?.quotedText) ||
  Object.values({ ...refer }).some((named) => Array.isArray(named) && named.length > 0);

/** Answers whether it has offered one. It begins once the user has pressed the card's button. */
export async function offerRoutine({
  question,
  sources,
  reply,
}: Pick<Begun, 'question' | 'sources'> & { readonly reply: Reply }): Promise<boolean> {
  const { chat, message } = question;
  const routine = chat.routine_id || namesThings(message) ? undefined : await readRoutine({ question, sources });
  if (!routine) return false;
  const { routines } = sources;
  const { id } = await withStep(reply, { name: 'create_routine', title: 'Preparing the routine' }, () =>
    routines.create(chat.account, routine, `message ${message.id}`, 'draft'),
  );
  await reply.add(routineCard(`routine-${message.id}`, id));
  const { plan } = routine;
  const work = describeWork({ ...plan, ...(plan.words && { words: plain(plan.words) }) });
  const offer = `Press “Create”, and ${whenInWords(describeWhen(plan.when))}, I’ll ${work}.`;
  await reply.write([offer, tellMissing(chat.account, plan, sources)].filter(Boolean).join(' '));
  return true;
}
