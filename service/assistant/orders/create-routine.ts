import type { Question, Reply } from '../../chat/reply.ts';
import { LONGEST_SENTENCE, withoutLead } from '../../language/clauses.ts';
import { isQuestion } from '../../language/language.ts';
import { readMoment } from '../../language/moments.ts';
import type { LanguageReader } from '../../language/reader.ts';
import { shorten } from '../../language/wording.ts';
import { plain, readSigns } from '../../language/write-markdown.ts';
import { templateIn } from '../../routines/library.ts';
import { nearTimes } from '../../routines/near-times.ts';
import { otherTimes } from '../../routines/other-times.ts';
import { describeWhen, isForListening, type RoutinePlan, type When, whenInWords } from '../../routines/plan.ts';
import { hideQuoted, writeInstructions } from '../../routines/read-instructions.ts';
import { readTimes } from '../../routines/read-times.ts';
import { asksToRemind, describeWork, nameOf, readWork, type Work, type WorkRead } from '../../routines/read-work.ts';
import { routineCard, routineIn } from '../../routines/routine-card.ts';
import type { NewRoutine } from '../../routines/routines.ts';
import { ROUTINE_TEMPLATES, TEMPLATES, type Template } from '../../routines/templates.ts';
import { inShort } from '../in-tone.ts';
import { type NamedRoutine, routineLink } from '../links.ts';
import type { Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { answerSmallTalk, isSmallTalk } from '../small-talk.ts';
import { chosenFrom, listSuggestions, MOST_SUGGESTIONS, suggestionsIn } from '../suggestions.ts';
import { readWanted } from '../wanted.ts';
import { changeRoutine } from './ask-routine.ts';
import { changeTimes, WHICH_TIME } from './change-times.ts';
import { IN_RECAPS, isInRecaps, PROMISES } from './propose-routine.ts';
import { readWishes } from './read-wishes.ts';

/**
 * Makes routines of what the user describes, in chats that were begun for that. What is missing is asked for, with
 * suggestions in the words that the user could write themselves.
 */

const ENTRY = /^<create-routine-entry>/;

/** One message of such a chat, and all that answers it. */
interface Talk {
  readonly question: Question;
  readonly sources: Sources;
  readonly reply: Reply;
  /** What the chat was begun to turn on, unless that is a routine of the user's own. */
  readonly template: Template | undefined;
  /** The message that began it. */
  readonly begin: number;
}

/** What the user has said so far. */
interface Described {
  readonly when?: When | undefined;
  readonly work?: WorkRead | undefined;
  /** The words of the user that say what to do. */
  readonly goal: string;
  /** What the user wants without having said yet of what: to be reminded, or told what is new. */
  readonly open?: 'reminder' | 'news';
}

/** How a message stands in its conversation. */
interface Said {
  /** What it says, or what the number in it stands for. */
  readonly text: string;
  readonly isChosen: boolean;
  readonly before: Described;
  /** Whether the user was asked something. */
  readonly isAsked: boolean;
  /** The routine that was made last. */
  readonly made: string | undefined;
  /** Whether that one's time was asked for. */
  readonly isChange: boolean;
}

const NOTHING: Described = { goal: '' };
const LAST_MESSAGES = 40;
const LONGEST_WORDS = 200;
const DECLINED = 'All right, I’ve turned nothing on.';
const OF_WHAT = 'What shall I remind you of';
const WHERE = 'I look only through your own meetings, chats and files.';
const KEPT = 'All right, all stays as it is.';
const WHAT = 'What would you like me to keep doing for you?';
const EXAMPLES = [
  'Weekdays at 9:00 am, list the to-dos that are due',
  'After each meeting, list the open questions',
  'Fridays at 4:00 pm, sum up my meetings',
];
const USUAL_TIMES: readonly When[] = [{ weekdays: [1, 2, 3, 4, 5], times: [8 * 60] }, { weekdays: [1], times: [8 * 60] }, 'after-meetings'];
const USUAL_DAYS = [[1, 2, 3, 4, 5, 6, 0], [1, 2, 3, 4, 5], [1]];
const REMINDER_TIMES: readonly When[] = USUAL_DAYS.map((weekdays) => ({ weekdays, times: [9 * 60] }));
const usualTimes = (work: Work | undefined) => (work?.jobs.includes('reminder') ? REMINDER_TIMES : USUAL_TIMES).map(describeWhen);
const USUAL_WORK = ['List the to-dos that are due', 'Sum up my meetings', 'List the open questions'];
const LISTENING_WORK = ['List the open questions', 'List who promised what'];

const HALF =
  /^(?:at |in the )?(?:(?<hour>\d{1,2})(?::(?<minutes>\d\d))? ?)?(?:in the )?(?:(?<morning>a\.?m\b\.?|morning)|p\.?m\b\.?|afternoon|evening|night)(?:,? please)?[\s.!]*$/i;
const ONCE = /^(?:just |only )?(?:this )?(?:once|now|one time)[\s.!]*$/i;
const NO =
  /^(?:no|nope|never ?mind|cancel|forget (?:it|that)|nothing|stop|not now|none(?: of (?:them|these))?)(?:,? thanks?| thank you)?[\s.!]*$/i;
/** "Tell me …" and "List …" ask for something that can be done again and again. */
const CAN_REPEAT = /^(?:tell|show|list|find|search|look|remind|zeige?|suche?|finde)\b/i;
const asksNow = (text: string) => isQuestion(withoutLead(text)) && !CAN_REPEAT.test(withoutLead(text));
const KEEP = /^(?:keep|watch|monitor|track|follow|observe|alert|notify)\b/i;
const YES =
  /^(?:yes|yep|yeah|sure|ok(?:ay)?|right|correct|exactly|that['’]s (?:it|right)|please do|go ahead|do (?:it|that))(?:,? (?:please|thanks|thank you|do (?:it|that)))?[\s.!]*$/i;
/** What "yes" answers. */
const YES_OR_NO = /\b(?:Do you mean this|Shall I list who promised what)\?/;

/** Whether somebody who has a routine already describes another one. */
function isLasting(text: string): boolean {
  const { when, choices, unclear } = readTimes(text);
  return KEEP.test(withoutLead(text)) || (when ?? choices ?? unclear) !== undefined;
}

/** "Defrost the freezer" is for the user to do, and "gym" is where they want to be at seven. Neither is to be looked for. */
async function guess(words: string, isAtTime: boolean, reader: LanguageReader): Promise<WorkRead | undefined> {
  const [[first, second] = []] = await reader.read([words.charAt(0).toLowerCase() + words.slice(1)]);
  const isDeed = first?.kind === 'VERB' && first.base === first.text && second !== undefined;
  // "Wish me a nice day": neither Zelu nor the user could do it.
  if (isDeed && /^(?:me|us)$/.test(second.text)) return undefined;
  return { jobs: [isDeed || isAtTime ? 'reminder' : 'news'], words, isGuess: !isDeed };
}

/** What is described after one more message. A time that was asked for leaves the work as it was. */
async function describeMore(before: Described, said: string, reader: LanguageReader): Promise<Described> {
  if (NO.test(said.trim())) return NOTHING;
  const { text, restore } = hideQuoted(said.trim());
  const other = before.when && before.work ? otherTimes(text, before.when)?.choices : undefined;
  if (other) return { ...before, when: other.length === 1 ? other[0] : undefined };
  const { when = before.when, isExact = false, rest } = readTimes(text);
  if (asksToRemind(rest)) {
    const { words } = before.work ?? {};
    return words ? { when, work: { jobs: ['reminder'], words }, goal: before.goal } : { when, goal: text, open: 'reminder' };
  }
  // "Remind me tomorrow to call Anna": what is done again and again isn't done tomorrow.
  const order = isLasting(text) ? rest : (readMoment(rest, 0, 'UTC')?.rest ?? rest);
  const found = readWork(before.open === 'reminder' && order ? `remind me ${order}` : order, when);
  const read = found?.words ? { ...found, words: restore(found.words) } : found;
  if (before.work && (!read || read.isGuess)) {
    // The same words can ask for something else at another time.
    const again = before.work.words || before.work.isGuess ? undefined : readWork(readTimes(before.goal).rest, when);
    return { when, work: again && !again.isGuess ? again : before.work, goal: before.goal };
  }
  // What is to be done while somebody talks can only be to listen for it.
  const isSure = !read?.isGuess || !read.words || when === 'while-listening';
  if (isSure) return { when, work: read && { ...read, isGuess: false }, goal: said.trim() };
  const work = before.open ? { jobs: [before.open], words: read.words } : await guess(read.words, isExact, reader);
  return { when, work, goal: said.trim() };
}

/** What an answer says that chooses one of the suggestions. */
function readChoice(asked: string, answer: string): string | undefined {
  const suggestions = suggestionsIn(asked);
  if (YES.test(answer.trim()) && YES_OR_NO.test(asked)) return suggestions[0];
  const last = suggestions.at(-1);
  if (last && ONCE.test(answer.trim()) && !readTimes(last).when) return last;
  return chosenFrom(suggestions, answer) ?? chosenHalf(suggestions, answer);
}

/** "6 pm" and "in the evening" choose between "Every day at 6:00 am" and "Every day at 6:00 pm". */
function chosenHalf(suggestions: readonly string[], answer: string): string | undefined {
  const said = HALF.exec(answer.trim())?.groups;
  if (!said || suggestions.length !== 2) return undefined;
  const { hour, minutes = '00', morning } = said;
  const end = `${hour ? ` ${hour}:${minutes}` : ''} ${morning ? 'am' : 'pm'}`;
  return suggestions.find((suggestion) => suggestion.endsWith(end));
}

/** Whether a message of Zelu's waits for an answer. */
const isQuestioning = (asked: string): boolean => suggestionsIn(asked).length > 0 || asked.startsWith(OF_WHAT);

/** What the user leaves to stand who answers a question with nothing but a time. */
async function describeAsked(before: Described, asked: string, reader: LanguageReader): Promise<Described> {
  const [first] = suggestionsIn(asked);
  if (first && YES_OR_NO.test(asked)) return describeMore(NOTHING, first, reader);
  if (!before.work?.isGuess) return before;
  const { work, ...rest } = before;
  return readSigns(asked).includes(`“${work.words}”`) ? { ...rest, work: { ...work, isGuess: false } } : rest;
}

async function readConversation({ question: { chat, message }, sources: { chats, reader }, template, begin }: Talk): Promise<Said> {
  let before: Described = template ? { when: template.plan.when, goal: '', open: 'news' } : NOTHING;
  let asked = '';
  let made: string | undefined;
  const earlier = chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).filter(({ id }) => Number(id) >= begin);
  for (const { id, role, text, cardsJson } of earlier.toReversed()) {
    if (role === 'user') {
      const isRequest = template !== undefined && Number(id) === begin;
      if (!isRequest) before = await describeMore(before, readChoice(asked, text) ?? text, reader);
    } else {
      asked = text;
      made = cardsJson.flatMap((card) => routineIn(card) ?? []).at(-1) ?? made;
      // Once there is a routine, only what Zelu has asked about goes on.
      before = made && !isQuestioning(asked) ? NOTHING : await describeAsked(before, asked, reader);
    }
  }
  const chosen = readChoice(asked, message.text);
  return {
    ...{ text: chosen ?? message.text, isChosen: chosen !== undefined, before, made },
    ...{ isAsked: !made || isQuestioning(asked), isChange: asked.startsWith(WHICH_TIME) },
  };
}

async function ask({ reply }: Talk, asked: string, suggestions: readonly string[] = []): Promise<undefined> {
  await reply.write([asked, listSuggestions(suggestions)].filter(Boolean).join('\n\n'));
}

const inWords = (work: Work) => describeWork({ ...work, ...(work.words && { words: plain(work.words) }) });

const tellOn = (routine: NamedRoutine, when: When, work: Work) =>
  `It’s on: ${whenInWords(describeWhen(when))}, I’ll ${inWords(work)}. You’ll find it in ${routineLink(routine)}.`;

/** Turns it on, and shows it. Whoever answers the same message again finds it made. */
async function register({ question, sources: { routines }, reply }: Talk, routine: NewRoutine): Promise<undefined> {
  const { chat, message, timezone } = question;
  const { plan, templateId } = routine;
  routines.setTimeZone(chat.account, timezone);
  const key = `message ${message.id}`;
  const made = await withStep(reply, { name: 'create_routine', title: 'Turning the routine on' }, () => {
    const template = ROUTINE_TEMPLATES.find((each) => each.templateId === templateId);
    const draft = template ? routines.draft(chat.account, template, key) : routines.create(chat.account, routine, key, 'active');
    return routines.setStatus(chat.account, draft.id, 'active') ?? draft;
  });
  await reply.add(routineCard(`routine-${message.id}`, made.id));
  await reply.write(
    made.status === 'active'
      ? tellOn(made, plan.when, plan)
      : `“${plain(made.name)}” was deleted. Tell me again what you want, and I’ll make a new one.`,
  );
}

/** What the account has that a template could be about. */
function subjectsFor({ templateId }: Template, { question: { chat }, sources: { people, recaps } }: Talk): string[] {
  const { account } = chat;
  if (templateId === 'person') {
    const known = people.search(account, '', MOST_SUGGESTIONS + 1, null).people;
    return known.filter(({ is_self }) => !is_self).map(({ name }) => name);
  }
  const titles = recaps.latest(account, MOST_SUGGESTIONS).map(({ title }) => title);
  return [...new Set(titles.filter(Boolean))];
}

/** What somebody can mean who has only said "at 6 pm". */
function hoursIn(text: string): string[] {
  const { when, choices = [], rest } = readTimes(`Every day ${text}`);
  if (rest !== '' || isLasting(text)) return [];
  const times = (when ? [when] : choices).flatMap((each) => (typeof each === 'string' ? [] : each.times));
  const days = times.length > 1 ? [[1, 2, 3, 4, 5, 6, 0]] : USUAL_DAYS;
  return days.flatMap((weekdays) => times.map((time) => describeWhen({ weekdays, times: [time] })));
}

function askWhen(talk: Talk, text: string, work: Work): Promise<undefined> {
  const { choices = [], unclear } = readTimes(text);
  const question = `shall I ${inWords(work)}?`;
  const exact = choices.length > 0 ? choices.map(describeWhen) : hoursIn(text);
  if (exact.length > 0) return ask(talk, `When exactly ${question}`, exact);
  if (!unclear) return ask(talk, `When ${question}`, usualTimes(work));
  const near = nearTimes(text, unclear).map((when) => describeWhen(when) || 'While I listen');
  return ask(talk, `I can’t keep to “${plain(unclear)}”. When ${question}`, [...new Set([...near, ...usualTimes(work)])]);
}

/** Asks about work that nothing but its words tells, with what is most likely first. */
function askWhether(talk: Talk, when: When, { jobs, words }: WorkRead): Promise<undefined> {
  const others: RoutinePlan['jobs'] = jobs.includes('reminder') ? ['news'] : ['reminder'];
  const plans = [jobs, others].map((each): RoutinePlan => ({ when, jobs: each, ...(words && { words }) }));
  const suggestions = plans.filter((plan) => when !== 'while-listening' || isForListening(plan.jobs)).map(writeInstructions);
  return ask(talk, jobs.includes('news') ? `${WHERE} Do you mean this?` : 'Do you mean this?', suggestions);
}

/** Why something is no routine. */
function reasonAgainst(text: string, { message, timezone }: Question): string | undefined {
  if (asksNow(text)) return 'it’s a question';
  if (readMoment(text, message.createAt, timezone)) return 'it happens only once';
  return readWishes(text).wishes.length > 0 ? 'it’s a single to-do' : undefined;
}

/** Offers what would be the closest routine beside what was asked for. */
function offerClosest(talk: Talk, text: string, work: Work | undefined, reason: string): Promise<undefined> {
  const times = usualTimes(work).slice(0, MOST_SUGGESTIONS - 1);
  const question = 'Shall I do it again and again, or only this once?';
  return ask(talk, `This isn’t a routine, so you won’t find it on the Routines page: ${reason}. ${question}`, [...times, text]);
}

/** Answers a message that doesn't say yet what a routine needs. */
async function askFor(talk: Talk, { text, before }: Said, { when, work, open }: Described): Promise<undefined> {
  const { unclear, choices } = readTimes(text);
  if (open === 'reminder') return ask(talk, `${OF_WHAT}${when ? ` ${whenInWords(describeWhen(when))}` : ''}?`);
  if (!when && !unclear && !choices) {
    const { want } = await readWanted(text, talk.sources.reader);
    const isTold = (want === 'tell' || want === 'chat') && (!work || readWork(text)?.isGuess === true);
    if (!before.work && isSmallTalk(text)) return ask(talk, `${inShort(answerSmallTalk(text))} ${WHAT}`);
    if (!before.work && isTold) return ask(talk, `Thank you for telling me. ${WHAT}`);
    const reason = before.work && hoursIn(text).length > 0 ? undefined : reasonAgainst(text, talk.question);
    if (reason) return offerClosest(talk, text, work, reason);
  }
  if (work) return askWhen(talk, text, work);
  if (!when) return ask(talk, 'What shall I keep doing for you, and when?', EXAMPLES);
  const isListening = when === 'while-listening';
  return ask(talk, `What shall I do ${whenInWords(describeWhen(when))}?`, isListening ? LISTENING_WORK : USUAL_WORK);
}

/** Whether a message has nothing to do with making a routine. Nothing else is made here unless the user has chosen it. */
function isElse({ text, isChosen, isAsked }: Said): boolean {
  if (isChosen || changeRoutine.takes({ want: 'do', sentence: text, isNote: false }, text)) return true;
  if (readWishes(text).wishes.length > 0) return false;
  return isSmallTalk(text) || asksNow(text) || (!isAsked && !isLasting(text));
}

/** Answers a message, or gives back the text that is to be answered as everywhere. */
async function answerTalk(talk: Talk): Promise<string | undefined> {
  const { question, template, begin } = talk;
  const isFirst = Number(question.message.id) === begin;
  if (isFirst && template) return template.asks ? ask(talk, template.asks, subjectsFor(template, talk)) : register(talk, template);
  const said = await readConversation(talk);
  const { text, before, isAsked, made, isChange } = said;
  if (text.length > LONGEST_SENTENCE) {
    return isFirst ? ask(talk, 'That’s more than I can read at once. Tell me in one sentence what to do, and when.', EXAMPLES) : text;
  }
  if (!isFirst && isAsked && NO.test(text.trim())) return ask(talk, made ? KEPT : DECLINED);
  if (made && (isChange || !isAsked) && (await changeTimes(made, text, talk))) return undefined;

  const described = await describeMore(before, text, talk.sources.reader);
  const { when, work, goal } = described;
  if (isInRecaps(text)) return ask(talk, `${IN_RECAPS} Shall I list who promised what?`, [PROMISES]);
  if (!when || !work) return !isFirst && isElse(said) ? text : askFor(talk, said, described);
  if (when === 'while-listening' && !isForListening(work.jobs)) {
    return ask(talk, `I can do that only afterwards. When shall I ${inWords(work)}?`, usualTimes(work).toReversed());
  }
  if (work.isGuess) return askWhether(talk, when, work);
  const plan = { when, jobs: work.jobs, ...(work.words && { words: work.words }) };
  const texts = nameOf(plan);
  return register(
    talk,
    made || !template ? { ...texts, goal, plan } : { ...texts, goal: writeInstructions(plan), plan, templateId: template.templateId },
  );
}

/** Takes the answer for what a routine that somebody else has shared is to look for, or to remind of, and turns it on. */
async function nameWords(
  { chat, message, timezone }: Question,
  { routines }: Sources,
  reply: Reply,
  id: string,
): Promise<string | undefined> {
  const { account } = chat;
  const { plan } = routines.instructionsOf(account, id) ?? {};
  const text = message.text.trim();
  if (!plan || routines.find(account, id)?.status !== 'draft' || isSmallTalk(text) || asksNow(text)) return message.text;
  if (NO.test(text)) {
    await reply.write(DECLINED);
    return undefined;
  }
  const { words = text.replace(/[\s.!]+$/, '') } = readWork(text) ?? {};
  const named = { ...plan, words: shorten(words.replace(/[“”]/g, ''), LONGEST_WORDS) };
  routines.setTimeZone(account, timezone);
  const texts = nameOf(named);
  routines.instruct(account, id, { ...texts, goal: writeInstructions(named), plan: named });
  routines.setStatus(account, id, 'active');
  await reply.add(routineCard(`routine-${message.id}`, id));
  await reply.write(tellOn({ id, name: texts.name }, named.when, named));
}

/** Answers a message in a chat that was begun to make a routine. What is to be answered as everywhere comes back. */
export async function createRoutine(question: Question, sources: Sources, reply: Reply): Promise<string | undefined> {
  const { chat, message, hiddenText } = question;
  const { routineEntryPoints } = sources;
  const asked = templateIn(hiddenText);
  if (asked || ENTRY.test(hiddenText)) {
    routineEntryPoints.note(chat, { message: Number(message.id), template: asked?.templateId ?? '' });
  }
  const entry = routineEntryPoints.find(chat);
  if (!entry) return message.text;
  if (entry.draft) return nameWords(question, sources, reply, String(entry.draft));
  const template = TEMPLATES.find(({ templateId }) => templateId === entry.template);
  return answerTalk({ question, sources, reply, template, begin: entry.message });
}
