import type { Question, Reply } from '../chat/reply.ts';
import { withoutLead } from '../language/clauses.ts';
import { isQuestion } from '../language/language.ts';
import { readMoment } from '../language/moments.ts';
import { plain } from '../language/write-markdown.ts';
import { templateIn } from '../routines/library.ts';
import { describeWhen, isForListening, type RoutinePlan, type When } from '../routines/plan.ts';
import { readTimes } from '../routines/read-times.ts';
import { describeWork, nameOf, readWork, type Work } from '../routines/read-work.ts';
import { routineCard, showsRoutine } from '../routines/routine-card.ts';
import { ROUTINE_TEMPLATES, TEMPLATES, type Template } from '../routines/templates.ts';
import type { Sources } from './abilities.ts';
import { changeRoutine, whenInWords } from './ask-routine.ts';
import { inShort } from './in-tone.ts';
import { readWishes } from './read-wishes.ts';
import { answerSmallTalk, isSmallTalk } from './small-talk.ts';
import { withStep } from './steps.ts';
import { readWanted } from './wanted.ts';

/**
 * Makes routines of what the user describes, in chats that were begun for that. What is missing is asked for, with
 * suggestions that stand for answers in the user's own words: whoever writes "2" has written the second one.
 */

const ENTRY = /^<create-routine-entry>/;

/** What the user has said so far. */
interface Described {
  readonly when?: When | undefined;
  readonly work?: Work | undefined;
  /** The words of the user that say what to do. */
  readonly goal: string;
}

/** How a message stands in its conversation. */
interface Said {
  /** In place of a number, what it stands for. */
  readonly text: string;
  readonly isChosen: boolean;
  readonly before: Described;
  /** Whether something is still to be made of what was described. */
  readonly isOpen: boolean;
}

type Ask = (reason: string, question: string, suggestions: readonly string[]) => Promise<undefined>;

const NOTHING: Described = { goal: '' };
const LAST_MESSAGES = 40;
const WHAT = 'What would you like me to keep doing for you?';
const EXAMPLES = [
  'Weekdays at 9:00 am, list the to-dos that are due',
  'After each meeting, list the open questions',
  'Fridays at 4:00 pm, sum up my meetings',
];
const USUAL_TIMES: readonly When[] = [{ weekdays: [1, 2, 3, 4, 5], times: [8 * 60] }, { weekdays: [1], times: [8 * 60] }, 'after-meetings'];
const REMINDER_TIMES: readonly When[] = [
  { weekdays: [1, 2, 3, 4, 5, 6, 0], times: [9 * 60] },
  { weekdays: [1, 2, 3, 4, 5], times: [9 * 60] },
  { weekdays: [1], times: [9 * 60] },
];
const usualTimes = (work: Work | undefined) => (work?.jobs.includes('reminder') ? REMINDER_TIMES : USUAL_TIMES);
const USUAL_WORK = ['List the to-dos that are due', 'Sum up my meetings', 'List the open questions'];
const LISTENING_WORK = ['List the open questions', 'List who promised what'];
const MOST_SUGGESTIONS = 3;

const CHOICE =
  /^(?:(?:the|number|no\.?|option|take|i(?:['’]d| would)? (?:take|like|choose)) )*(?<place>[1-9]|first|second|third|one|two|three)(?:st|nd|rd)?(?: (?:one|option))?(?:,? please)?[\s.!)]*$/i;
const PLACES = [/^(?:1|first|one)$/i, /^(?:2|second|two)$/i, /^(?:3|third|three)$/i];
const ONCE = /^(?:just |only )?(?:this )?(?:once|now|one time)[\s.!]*$/i;
const NO =
  /^(?:no|nope|never ?mind|cancel|forget (?:it|that)|nothing|stop|not now|none(?: of (?:them|these))?)(?:,? thanks?| thank you)?[\s.!]*$/i;
/** "Tell me …" and "List …" ask for something that can be done again and again. */
const CAN_REPEAT = /^(?:tell|show|list|find|search|look|remind|zeige?|suche?|finde)\b/i;
/** Nearly what somebody wants who writes "every other Friday" or "every two weeks". */
const ODD_STEP = /\b(?<every>every|each) [\w-]+ (?<unit>\p{L}+?)s?(?!\p{L})/iu;

const readSigns = (text: string) => text.replace(/&#(\d+);/g, (_, code: string) => String.fromCharCode(Number(code)));
const suggestionsIn = (text: string) => [...text.matchAll(/^\d\. (.+)$/gm)].map(([, suggestion = '']) => readSigns(suggestion));

function chosenFrom(text: string, suggestions: readonly string[]): string | undefined {
  const last = suggestions.at(-1);
  if (last && ONCE.test(text.trim()) && !readTimes(last).when) return last;
  const place = CHOICE.exec(text.trim())?.groups?.place;
  return place && suggestions[PLACES.findIndex((words) => words.test(place))];
}

/** What is described after one more message. A time that was asked for leaves the work as it was. */
function describeMore(before: Described, text: string): Described {
  if (NO.test(text.trim())) return NOTHING;
  const { when = before.when, rest } = readTimes(text);
  const read = readWork(rest);
  const work = before.work && (!read || read.isGuess) ? before.work : read;
  return { when, work, goal: work === before.work ? before.goal : text.trim() };
}

/** Reads a conversation up to a message. */
function readConversation({ chat, message }: Question, begin: number, template: Template | undefined, { chats }: Sources): Said {
  let described: Described = template ? { when: template.plan.when, goal: template.goal } : NOTHING;
  let suggestions: string[] = [];
  let isOpen = true;
  const earlier = chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).filter(({ id }) => Number(id) >= begin);
  for (const { id, role, text, cardsJson } of earlier.toReversed()) {
    if (role !== 'user') {
      suggestions = suggestionsIn(text);
      if (cardsJson.some((card) => showsRoutine(card))) [described, isOpen] = [NOTHING, false];
    } else if (!template || Number(id) !== begin) {
      described = describeMore(described, chosenFrom(text, suggestions) ?? text);
    }
  }
  const chosen = chosenFrom(message.text, suggestions);
  return { text: chosen ?? message.text, isChosen: chosen !== undefined, before: described, isOpen: isOpen || suggestions.length > 0 };
}

const asList = (suggestions: readonly string[]) => suggestions.map((each, place) => `${place + 1}. ${plain(each)}`).join('\n');

const askIn =
  (reply: Reply): Ask =>
  async (reason, question, suggestions) => {
    const asked = [reason, question].filter(Boolean).join(' ');
    await reply.write([asked, asList(suggestions.slice(0, MOST_SUGGESTIONS))].filter(Boolean).join('\n\n'));
    return undefined;
  };

const inWords = (work: Work) => describeWork({ ...work, ...(work.words && { words: plain(work.words) }) });

/** Turns it on, and shows it. Whoever answers the same message again finds it made. */
async function register(
  { chat: { account }, message }: Question,
  plan: RoutinePlan,
  goal: string,
  template: Template | undefined,
  { routines }: Sources,
  reply: Reply,
) {
  const key = `message ${message.id}`;
  const id = await withStep(reply, { name: 'create_routine', title: 'Turning the routine on' }, () => {
    const offered = ROUTINE_TEMPLATES.find(({ templateId }) => templateId === template?.templateId);
    if (offered) return routines.setStatus(account, routines.draft(account, offered, key).id, 'active')?.id;
    return routines.create(account, { ...nameOf(plan), goal, plan, templateId: template?.templateId }, key, 'active').id;
  });
  if (id) await reply.add(routineCard(`routine-${message.id}`, id));
  await reply.write(`It’s on: ${whenInWords(describeWhen(plan.when))}, I’ll ${inWords(plan)}.`);
  return undefined;
}

/** What the account has that a template could be about. */
function subjectsFor({ templateId }: Template, account: number, { people, recaps }: Sources): string[] {
  if (templateId === 'person') {
    const known = people.search(account, '', MOST_SUGGESTIONS + 1, null).people;
    return known.filter(({ is_self }) => !is_self).map(({ name }) => name);
  }
  const titles = recaps.latest(account, MOST_SUGGESTIONS).map(({ title }) => title);
  return [...new Set(titles.filter(Boolean))];
}

/** Asks when to do it. */
function askWhen(text: string, work: Work, ask: Ask): Promise<undefined> {
  const { choices = [], unclear } = readTimes(text);
  const question = `shall I ${inWords(work)}?`;
  if (choices.length > 0) return ask('', `When exactly ${question}`, choices.map(describeWhen));
  const near = unclear ? readTimes(text.replace(ODD_STEP, '$<every> $<unit>')).when : undefined;
  const times = [...(near ? [near] : []), ...usualTimes(work)].map((when) => describeWhen(when) || 'While I listen');
  return ask(unclear ? `I can’t keep to “${plain(unclear)}”.` : '', `When ${question}`, [...new Set(times)]);
}

/** Says that something is no routine, and offers what would be the closest one beside what was asked for. */
function offerClosest(text: string, reason: string, ask: Ask): Promise<undefined> {
  const work = readWork(readTimes(text).rest);
  const times = usualTimes(work)
    .slice(0, MOST_SUGGESTIONS - 1)
    .map(describeWhen);
  return ask(
    `This isn’t a routine, so you won’t find it on the Routines page: ${reason}.`,
    'Shall I do it again and again, or only this once?',
    [...times, text],
  );
}

/** Answers a message that doesn't say yet what a routine needs. */
async function askFor(
  said: Said,
  { when, work }: Described,
  question: Question,
  { reader }: Sources,
  ask: Ask,
): Promise<string | undefined> {
  const { text, before } = said;
  const order = withoutLead(text);
  const { unclear, choices } = readTimes(text);
  const isTimed = when !== undefined || unclear !== undefined || choices !== undefined;
  if (!isTimed) {
    const { want } = await readWanted(text, reader);
    const isTalk = isSmallTalk(text) || ((want === 'tell' || want === 'chat') && (!work || readWork(text)?.isGuess === true));
    if (isTalk && !before.work) return ask(isSmallTalk(text) ? inShort(answerSmallTalk(text)) : 'Thank you for telling me.', WHAT, []);
    if (isQuestion(order) && !CAN_REPEAT.test(order)) return offerClosest(text, 'it’s a question', ask);
    if (readMoment(text, question.message.createAt, question.timezone)) return offerClosest(text, 'it happens only once', ask);
    if (readWishes(text).wishes.length > 0) return offerClosest(text, 'it’s a single to-do', ask);
  }
  if (work) return askWhen(text, work, ask);
  if (!when) return ask('', 'What shall I keep doing for you, and when?', EXAMPLES);
  const known = describeWhen(when);
  return ask('', `What shall I do ${whenInWords(known)}?`, known ? USUAL_WORK : LISTENING_WORK);
}

/**
 * Answers a message in a chat that was begun to make a routine. What it has nothing to do with is answered as everywhere:
 * then it gives back the text for that.
 */
export async function createRoutine(question: Question, sources: Sources, reply: Reply): Promise<string | undefined> {
  const { chat, message, hiddenText } = question;
  const named = templateIn(hiddenText);
  if (named || ENTRY.test(hiddenText)) {
    sources.routineEntryPoints.note(chat, { message: Number(message.id), template: named?.templateId ?? '' });
  }
  const entry = sources.routineEntryPoints.find(chat);
  if (!entry) return message.text;
  const isFirst = Number(message.id) === entry.message;
  const template = TEMPLATES.find(({ templateId }) => templateId === entry.template);
  const ask = askIn(reply);
  if (isFirst && template) {
    if (template.asks) return ask('', template.asks, subjectsFor(template, chat.account, sources));
    return register(question, template.plan, template.goal, template, sources, reply);
  }

  const said = readConversation(question, entry.message, template, sources);
  const { text, isChosen, before, isOpen } = said;
  if (isOpen && !isFirst && NO.test(text.trim())) {
    await reply.write('All right, I’ve turned nothing on.');
    return undefined;
  }
  const described = describeMore(before, text);
  const { when, work, goal } = described;
  if (when && work) {
    if (when !== 'while-listening' || isForListening(work.jobs)) {
      const isOfTemplate = template !== undefined && isOpen;
      return register(
        question,
        { when, jobs: work.jobs, ...(work.words && { words: work.words }) },
        goal,
        isOfTemplate ? template : undefined,
        sources,
        reply,
      );
    }
    return ask('I can do that only afterwards.', `When shall I ${inWords(work)}?`, usualTimes(work).toReversed().map(describeWhen));
  }
  if (!isFirst && changeRoutine.takes({ want: 'do', sentence: text, isNote: false }, text)) return text;
  const isElse = isChosen || (!isFirst && (!isOpen || isSmallTalk(text) || (isQuestion(text) && !CAN_REPEAT.test(text))));
  // Nothing but routines is made here unless the user has chosen it.
  if (isElse && (isChosen || readWishes(text).wishes.length === 0)) return text;
  return askFor(said, described, question, sources, ask);
}
