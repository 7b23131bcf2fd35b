/*
 * Turns what a user writes into a routine that is switched on, into a change to one, or into a
 * question with suggestions. createRoutine picks the path: a chat with an entry goes to
 * answerTalk, or to nameWords if the entry holds a draft, and another chat goes to answerAnywhere,
 * which may still hand over to answerTalk. No talk is kept in memory between messages:
 * readConversation reads it again from the message whose id is `begin`. In the functions that
 * answer, undefined means that the message has been dealt with, and a string is text that the
 * caller still has to answer.
 */
import type { ChatMessage } from '../../../common/services/chat/chat.ts';
import type { Question, Reply } from '../../chat/reply.ts';
import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { readMoment } from '../../language/moments.ts';
import { holds } from '../../language/phrases.ts';
import { bare, shorten } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import { calledByTime } from '../../routines/called-by-time.ts';
import { templateIn } from '../../routines/library.ts';
import { tellMissing } from '../../routines/missing-apps.ts';
import { nearTimes, weeklyIn } from '../../routines/near-times.ts';
import { describeWhen, isForListening, isSchedule, meetingTimeOf, type RoutinePlan, type When, whenInWords } from '../../routines/plan.ts';
import { writeInstructions } from '../../routines/read-instructions.ts';
import { readTimes } from '../../routines/read-times.ts';
import { describeWork, isOfWorld, nameOf, nearWork, readWork, type Work, type WorkRead } from '../../routines/read-work.ts';
import { routineCard } from '../../routines/routine-card.ts';
import type { NewRoutine } from '../../routines/routines.ts';
import { standingPlan, timeOfBeyond } from '../../routines/standing-plan.ts';
import { ROUTINE_TEMPLATES, TEMPLATES, type Template } from '../../routines/templates.ts';
import { asksForText } from '../asks-for-text.ts';
import { inShort } from '../in-tone.ts';
import { type NamedRoutine, routineLink } from '../links.ts';
import { isForList } from '../message-kinds/with-kind.ts';
import type { Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { answerSmallTalk, isSmallTalk } from '../small-talk.ts';
import { listSuggestions, MOST_SUGGESTIONS, suggestionsIn } from '../suggestions.ts';
import { readWanted } from '../wanted.ts';
import { changeRoutine } from './ask-routine.ts';
import { whatCannotRepeat } from './beyond-routines.ts';
import { changeTimes } from './change-times.ts';
import {
  type Begun,
  type Described,
  describeMore,
  isLasting,
  NO,
  NOTHING,
  OF_WHAT,
  readConversation,
  type Said,
} from './describe-routine.ts';
import { offerRoutine } from './offer-routine.ts';
import { IN_RECAPS, isInRecaps, PROMISES } from './propose-routine.ts';
import { readWishes } from './read-wishes.ts';
import { asksNow } from './wanted-again.ts';

/**
 * Makes routines of what the user describes, in chats that were begun for that. What is missing is asked for, with
 * suggestions in the words that the user could write themselves.
 */

const ENTRY = /^<create-routine-entry>/;

/**
 * What readConversation needs, with the reply to write to. `begin` is the id of the message where
 * the description starts, and `template` is undefined if none was picked.
 */
interface Talk extends Begun {
  readonly reply: Reply;
}

const LONGEST_WORDS = 200;
/**
 * For a "no" before anything was made; KEPT is for a "no" once a routine exists.
 */
const DECLINED = 'All right, I’ve turned nothing on.';
const WHERE = 'I can’t look anything up elsewhere, only in your own meetings, chats and files.';
const KNOWN = 'I know only your own meetings, calendar, to-dos, notes and files.';
const KEPT = 'All right, all stays as it is.';
const WHAT = 'What would you like me to keep doing for you?';
const EXAMPLES = [
  'Weekdays at 9:00 am, list the to-dos that are due',
  'After each meeting, list the open questions',
  'Fridays at 4:00 pm, sum up my meetings',
];
/**
 * Times are minutes after midnight, so 8 * 60 = 480 is 8:00 am. Weekdays count from Sunday as 0,
 * so 1 to 5 are Monday to Friday.
 */
const WORKDAYS: When = { weekdays: [1, 2, 3, 4, 5], times: [8 * 60] };
const USUAL_TIMES: readonly When[] = [WORKDAYS, { weekdays: [1], times: [8 * 60] }, 'after-meetings'];
const USUAL_DAYS = [[1, 2, 3, 4, 5, 6, 0], [1, 2, 3, 4, 5], [1]];
const REMINDER_TIMES: readonly When[] = USUAL_DAYS.map((weekdays) => ({ weekdays, times: [9 * 60] }));
/**
 * Gives words and not When values, since these become suggestions that the user can send back to
 * be read like any other message. Work that isn't known yet gets USUAL_TIMES.
 */
const usualTimes = (work: Work | undefined) => (work?.jobs.includes('reminder') ? REMINDER_TIMES : USUAL_TIMES).map(describeWhen);
const USUAL_WORK = ['List the to-dos that are due', 'Sum up my meetings', 'List the open questions'];
/**
 * Takes the place of USUAL_WORK when the time is 'while-listening', because answerTalk turns down
 * jobs there that don't pass isForListening.
 */
const LISTENING_WORK = ['List the open questions', 'List who promised what'];

/**
 * Resolves to undefined, so a caller can end with `return ask(...)` and thereby say that the
 * message is answered. The suggestions matter later too: beginOfAsked recognizes a question only
 * if suggestionsIn finds some in its text.
 */
async function ask({ reply }: Talk, asked: string, suggestions: readonly string[] = []): Promise<undefined> {
  await reply.write([asked, listSuggestions(suggestions)].filter(Boolean).join('\n\n'));
}

/**
 * The words are the user's own and end up in a Markdown reply, so they go through plain first.
 * Work without words keeps having none.
 */
const inWords = (work: Work) => describeWork({ ...work, ...(work.words && { words: plain(work.words) }) });

const tellOn = (routine: NamedRoutine, when: When, work: Work) =>
  `It’s on: ${whenInWords(describeWhen(when))}, I’ll ${inWords(work)}. You’ll find it in ${routineLink(routine)}.`;

/** Turns it on, and shows it. Whoever answers the same message again finds it made. */
async function register({ question, sources, reply }: Talk, routine: NewRoutine): Promise<undefined> {
  const { chat, message, timezone } = question;
  const { plan, templateId } = routine;
  const { routines } = sources;
  // A plan holds only weekdays and minutes of the day, which mean nothing without a time zone, so
  // the zone is stored before the routine becomes active.
  routines.setTimeZone(chat.account, timezone);
  // Message 42 gives "message 42". The key must depend on nothing but the message, or answering it
  // twice would make two routines.
  const key = `message ${message.id}`;
  const made = await withStep(reply, { name: 'create_routine', title: 'Turning the routine on' }, () => {
    const template = ROUTINE_TEMPLATES.find((each) => each.templateId === templateId);
    const draft = template ? routines.draft(chat.account, template, key) : routines.create(chat.account, routine, key, 'active');
    return routines.setStatus(chat.account, draft.id, 'active') ?? draft;
  });
  await reply.add(routineCard(`routine-${message.id}`, made.id));
  // A routine found again by its key may no longer be active, so the text goes by the status that
  // came back and doesn't take success for granted.
  await reply.write(
    made.status === 'active'
      ? [tellOn(made, plan.when, plan), tellMissing(chat.account, plan, sources)].filter(Boolean).join(' ')
      : `“${plain(made.name)}” was deleted. Tell me again what you want, and I’ll make a new one.`,
  );
}

/** What the account has that a template could be about. */
function subjectsFor({ templateId }: Template, { question: { chat }, sources: { people, recaps } }: Talk): string[] {
  const { account } = chat;
  if (templateId === 'person') {
    // Asks for one more than can be suggested, because the user may be among the people found and
    // is taken out below.
    const known = people.search(account, '', MOST_SUGGESTIONS + 1, null).people;
    return known.filter(({ is_self }) => !is_self).map(({ name }) => name);
  }
  const titles = recaps.latest(account, MOST_SUGGESTIONS).map(({ title }) => title);
  // Meetings that repeat often share a title, so duplicates are merged and empty titles dropped.
  // Fewer than MOST_SUGGESTIONS may be left.
  return [...new Set(titles.filter(Boolean))];
}

/** What somebody can mean who has only said "at 6 pm". */
function hoursIn(text: string): string[] {
  // "At 6 pm" is read as "Every day at 6 pm", which is a complete schedule. Anything left in
  // `rest` means that the text says more than a time, and a lasting text has named its days
  // itself; neither gives hours here.
  const { when, choices = [], rest } = readTimes(`Every day ${text}`);
  if (rest !== '' || isLasting(text)) return [];
  const times = (when ? [when] : choices).flatMap((each) => (isSchedule(each) ? each.times : []));
  // A single time is offered on each of the three sets of days. If the text can mean several
  // times, the hour is the open point, so two times give two suggestions, both for every day.
  const days = times.length > 1 ? [[1, 2, 3, 4, 5, 6, 0]] : USUAL_DAYS;
  return days.flatMap((weekdays) => times.map((time) => describeWhen({ weekdays, times: [time] })));
}

/** "At noon" says at what time, and not on which days. What says neither gets the usual times. */
function timesFor(text: string, work: Work | undefined): string[] {
  // Unlike hoursIn, this doesn't mind words left over, so a time inside a longer sentence counts
  // as well. Noon gives 720, which is then combined with each set of USUAL_DAYS.
  const { when, choices = [], hasPart } = readTimes(`Every day, ${text}`);
  if (choices.length > 0) return choices.map(describeWhen);
  return hasPart && when && isSchedule(when)
    ? USUAL_DAYS.map((weekdays) => describeWhen({ weekdays, times: when.times }))
    : usualTimes(work);
}

/**
 * Goes from the best reading to the poorest. Possible readings or plain hours are offered as they
 * are, a text without any time gets the usual ones, and a time that can't be kept gets those near
 * it, followed by the usual ones.
 */
function askWhen(talk: Talk, text: string, work: Work): Promise<undefined> {
  const { choices = [], unclear } = readTimes(text, work.jobs.includes('reminder'));
  const question = `shall I ${inWords(work)}?`;
  const exact = choices.length > 0 ? choices.map(describeWhen) : hoursIn(text);
  if (exact.length > 0) return ask(talk, `When exactly ${question}`, exact);
  if (!unclear) return ask(talk, `When ${question}`, timesFor(text, work));
  // Where describeWhen gives an empty text, these words stand in, as an empty suggestion would say
  // nothing.
  const near = nearTimes(text, unclear).map((when) => describeWhen(when) || 'While I listen');
  return ask(talk, `I can’t keep to “${plain(unclear)}”. When ${question}`, [...new Set([...near, ...usualTimes(work)])]);
}

/** Asks about work that nothing but its words tells, with what is most likely first. */
function askWhether(talk: Talk, when: When, { jobs, words, isBare }: WorkRead): Promise<undefined> {
  // Words alone may mean "remind me of this" or "look for this". With jobs of ['reminder'], the
  // reminder is suggested first and news second; with other jobs, those come first and the
  // reminder second. Bare work gets only its own reading.
  const others: RoutinePlan['jobs'] = jobs.includes('reminder') ? ['news'] : ['reminder'];
  const plans = (isBare ? [jobs] : [jobs, others]).map((each): RoutinePlan => ({ when, jobs: each, ...(words && { words }) }));
  const suggestions = plans.filter((plan) => when !== 'while-listening' || isForListening(plan.jobs)).map(writeInstructions);
  return ask(talk, jobs.includes('news') || isOfWorld(words ?? '') ? `${WHERE} Do you mean this?` : 'Do you mean this?', suggestions);
}

/** "On Wednesday the 10th" comes once, and nothing that is done every week comes near. */
const ON_DATE = /(?<!\p{L})the \d{1,2}(?:st|nd|rd|th)(?!\p{L})/iu;

/** Says that nobody here can do it, and offers what finds some of it. */
function offerNearest(talk: Talk, text: string, { when, near, work }: Described): Promise<undefined> {
  const { rest } = readTimes(text);
  const cannot = asksForText(rest)
    ? 'write or make up anything of my own'
    : work?.jobs.includes('agenda')
      ? 'tell you only then'
      : 'find that out';
  // Takes the first that exists: the time that was said, one near it, a time read as if for every
  // day, or workdays at 8:00 am. So "at 6 pm" still shapes the suggestions.
  const time = when ?? near ?? readTimes(`Every day, ${text}`).when ?? WORKDAYS;
  // Preparation makes sense only ahead of a meeting, so it needs a time on the 'before' side of
  // one.
  const isPossible = (jobs: RoutinePlan['jobs']) =>
    (time !== 'while-listening' || isForListening(jobs)) && (!jobs.includes('preparation') || meetingTimeOf(time)?.side === 'before');
  const isOnce = when === undefined && ON_DATE.test(text);
  const jobs = isOfWorld(text) || isOnce ? [] : nearWork(rest).filter(isPossible);
  // For things of the wider world, or a single date, no job is looked for. Then the reply only
  // tells what is known here, and suggests nothing.
  if (jobs.length === 0) return ask(talk, `I can’t ${cannot}. ${KNOWN}`);
  const suggestions = jobs.map((each) => writeInstructions({ when: time, jobs: each }));
  return ask(talk, `I can’t ${cannot}, but this comes near. Do you mean this?`, suggestions);
}

/**
 * A known time gives one suggestion. Otherwise each possible reading gets one, or each of
 * REMINDER_TIMES. The words are written into each, so that the one picked is a complete
 * description.
 */
function offerReminder(talk: Talk, when: When | undefined, text: string, { words = '' }: Work, cannot: string): Promise<undefined> {
  const times = when ? [when] : (readTimes(text, true).choices ?? REMINDER_TIMES);
  const suggestions = times.map((each) => writeInstructions({ when: each, jobs: ['reminder'], words }));
  return ask(talk, `I can’t ${cannot}, but I can remind you. Do you mean this?`, suggestions);
}

const CONDITION = /(?:^|[,;.!?] |\b(?:tell me|let me know|know) )(?:if|when(?:ever)?|whether)\b/i;

/** Why something is no routine. */
function reasonAgainst(text: string, { message, timezone }: Question): string | undefined {
  // The first reason that fits is the one told, so a question that names a moment is called a
  // question. Undefined means that nothing speaks against a routine.
  if (asksNow(text)) return 'it’s a question';
  if (readMoment(text, message.createAt, timezone)) return 'it happens only once';
  return readWishes(text).wishes.length > 0 ? 'it’s a single to-do' : undefined;
}

/** Offers what would be the closest routine beside what was asked for. */
function offerClosest(talk: Talk, text: string, work: Work | undefined, reason: string): Promise<undefined> {
  const weekly = weeklyIn(text);
  // One place is kept free for the user's own text, which goes last as the choice for "only this
  // once". A weekly reading comes first, and the Set drops it if timesFor offers it too.
  const times = [...new Set([...(weekly ? [describeWhen(weekly)] : []), ...timesFor(text, work)])].slice(0, MOST_SUGGESTIONS - 1);
  const question = 'Shall I do it again and again, or only this once?';
  return ask(talk, `This isn’t a routine, so you won’t find it on the Routines page: ${reason}. ${question}`, [...times, text]);
}

/** Answers a message that doesn't say yet what a routine needs. */
async function askFor(talk: Talk, { text, before }: Said, { when, near, work, open }: Described): Promise<undefined> {
  const { unclear, choices } = readTimes(text);
  if (open === 'reminder') return ask(talk, `${OF_WHAT}${when ? ` ${whenInWords(describeWhen(when))}` : ''}?`);
  // Only a message without any hint of a time is checked for being something other than a routine.
  // A time that is unclear or has several readings goes straight to the questions below.
  if (!when && !near && !unclear && !choices) {
    const { want } = await readWanted(text, talk.sources.reader);
    const isTold = (want === 'tell' || want === 'chat') && (!work || readWork(text)?.isGuess === true);
    // Once work is known from before, a short message is more likely an answer, so neither small
    // talk nor telling is looked for.
    if (!before.work && isSmallTalk(text)) return ask(talk, `${inShort(answerSmallTalk(text))} ${WHAT}`);
    if (!before.work && isTold) return ask(talk, `Thank you for telling me. ${WHAT}`);
    // "If somebody can't come tomorrow, tell me at six" holds on each day.
    const isLookedFor = work && !work.isGuess && !work.jobs.includes('reminder') && CONDITION.test(text);
    // When work is already known, "at 6 pm" is an answer about the hour. Without this check it
    // could be taken for a moment that comes only once.
    const isKnown = (before.work && hoursIn(text).length > 0) || isLookedFor;
    const reason = isKnown ? undefined : reasonAgainst(text, talk.question);
    if (reason) return offerClosest(talk, text, work, reason);
  }
  // Known work leaves only the time to ask for, a known time only the work, and if neither is
  // known, whole examples are shown.
  if (work) return askWhen(talk, text, work);
  if (!when) return ask(talk, 'What shall I keep doing for you, and when?', EXAMPLES);
  const isListening = when === 'while-listening';
  return ask(talk, `What shall I do ${whenInWords(describeWhen(when))}?`, isListening ? LISTENING_WORK : USUAL_WORK);
}

/** Whether a message has nothing to do with making a routine. Nothing else is made here unless the user has chosen it. */
function isElse({ text, isChosen, isAsked }: Said): boolean {
  // The order matters. The text that offerClosest repeats as its last suggestion leaves here once
  // it is chosen, while the same to-do unchosen stays, so that askFor can first explain why it is
  // no routine.
  if (isChosen || changeRoutine.takes({ want: 'do', sentence: text, isNote: false }, text)) return true;
  if (readWishes(text).wishes.length > 0) return false;
  return isSmallTalk(text) || asksNow(text) || (!isAsked && !isLasting(text));
}

/** No plain words ask for these. */
const LEARNED: RoutinePlan['jobs'] = ['open', 'dates', 'touch'];

/** What many people want to be told, where neither the words nor the time of a description say it plainly. */
function standingFor({ question, sources }: Talk, text: string, { work }: Described): RoutinePlan | undefined {
  // A plan from here is turned on without asking back, so doubtful cases give undefined: work that
  // was read plainly, several possible times, an unclear time without work, and questions.
  const { choices, unclear } = readTimes(text);
  const isKnown = work && !work.isGuess && !work.jobs.includes('news');
  if (isKnown || choices || (unclear && !work) || asksNow(text)) return undefined;
  const plan = standingPlan(text, question.chat.account, sources);
  if (!plan || plan === 'beyond' || plan.jobs.includes('news')) return undefined;
  // If the text asks for something beyond reach or about the wider world, only a plan with one of
  // the LEARNED jobs may still win: ['dates'] passes, ['agenda'] doesn't.
  const isOther = work && (work.isBeyond || isOfWorld(work.words ?? ''));
  return isOther && !plan.jobs.some((job) => LEARNED.includes(job)) ? undefined : plan;
}

/** Answers a message, or gives back the text that is to be answered as everywhere. */
async function answerTalk(talk: Talk): Promise<string | undefined> {
  const { question, template, begin } = talk;
  const isFirst = Number(question.message.id) === begin;
  // A template without a question is complete and is turned on before any text is read. One with a
  // question needs its subject first.
  if (isFirst && template) return template.asks ? ask(talk, template.asks, subjectsFor(template, talk)) : register(talk, template);
  const said = await readConversation(talk);
  const { text, before, isAsked, made, isChange } = said;
  if (text.length > LONGEST_SENTENCE) {
    return isFirst ? ask(talk, 'That’s more than I can read at once. Tell me in one sentence what to do, and when.', EXAMPLES) : text;
  }
  // Comes before the text is read as a description, and counts only as an answer to a question,
  // since "no" may begin other sentences.
  if (!isFirst && isAsked && NO.test(text)) return ask(talk, made ? KEPT : DECLINED);
  // An existing routine may just need other times. Only if changeTimes doesn't take the text is it
  // read as a description.
  if (made && (isChange || !isAsked) && (await changeTimes(made, text, talk))) return undefined;

  const described = await describeMore(before, text, talk.sources);
  const { when, work, goal } = described;
  if (isInRecaps(text)) return ask(talk, `${IN_RECAPS} Shall I list who promised what?`, [PROMISES]);
  // Only for a fresh description: with a template, a routine already made or work known from
  // before, the text belongs to something begun.
  const standing = template || made || before.work ? undefined : standingFor(talk, text, described);
  if (standing) return register(talk, { ...nameOf(standing), goal: text, plan: standing });
  // The first message stays here whatever it says. A later one may leave, unless time and work are
  // both known by now.
  if (!(when && work) && !isFirst && isElse(said)) return text;
  // What can't be done is told before a missing time is asked for, as no answer about the time
  // would make it possible.
  if (work?.isBeyond) return offerNearest(talk, text, described);
  const cannot = work && isLasting(text) && whatCannotRepeat(text, work);
  if (cannot) return offerReminder(talk, when, text, work, cannot);
  if (!when || !work) return askFor(talk, said, described);
  if (when === 'while-listening' && !isForListening(work.jobs)) {
    // Reversed, the usual times begin with 'after-meetings', the closest to doing it during the
    // meeting.
    return ask(talk, `I can do that only afterwards. When shall I ${inWords(work)}?`, usualTimes(work).toReversed());
  }
  // A guess is never turned on directly. The suggestions spell the plan out, and the user's choice
  // settles it.
  if (work.isGuess) return askWhether(talk, when, work);
  const plan = { when, jobs: work.jobs, ...(work.words && { words: work.words }) };
  const texts = nameOf(plan);
  // A description that answers a template's question keeps the templateId, and its goal is written
  // from the plan, since the user's text may be no more than a name. Once a routine has been made,
  // the next one is the user's own and has no templateId.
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
  // The chat's entry keeps leading here after the draft is turned on, so the status check lets
  // later messages through to be answered as everywhere.
  if (!plan || routines.find(account, id)?.status !== 'draft' || isSmallTalk(text) || asksNow(text)) return message.text;
  if (NO.test(text)) {
    await reply.write(DECLINED);
    return undefined;
  }
  // If no work can be read, or work without words, the whole answer counts as the words, as when
  // somebody writes just a name.
  const { words = bare(text) } = readWork(text) ?? {};
  const named = { ...plan, words: shorten(words.replace(/[“”]/g, ''), LONGEST_WORDS) };
  routines.setTimeZone(account, timezone);
  const texts = nameOf(named);
  // The words go in before the status changes, so the routine isn't active while it still lacks
  // them.
  routines.instruct(account, id, { ...texts, goal: writeInstructions(named), plan: named });
  routines.setStatus(account, id, 'active');
  await reply.add(routineCard(`routine-${message.id}`, id));
  await reply.write(tellOn({ id, name: texts.name }, named.when, named));
}

/** What is asked about a routine, wherever that is. */
const ASKED = holds('when shall I, when exactly shall I, what shall I, do you mean this');
/**
 * Enough for four rounds of a question and the user's message before it; earlier rounds don't
 * count.
 */
const LAST_ASKED = 8;

/** The message of the user's that began what they were just asked about, in a chat that wasn't begun for routines. */
function beginOfAsked({ question: { chat, message }, sources: { chats } }: Talk): number | undefined {
  const earlier = chats.messages.recent(chat, LAST_ASKED, Number(message.id));
  // The phrase alone could occur in any reply, so there must be suggestions in it too.
  const isAsking = (said: ChatMessage | undefined) =>
    said?.role === 'assistant' && ASKED.test(said.text) && suggestionsIn(said.text).length > 0;
  let begin: number | undefined;
  // Relies on the newest message coming first and goes back in pairs. If earlier[0] and earlier[2]
  // are such questions and earlier[1] and earlier[3] are the user's, `begin` ends as the id of
  // earlier[3]. If earlier[0] is no such question, it stays undefined.
  for (let at = 0; isAsking(earlier[at]) && earlier[at + 1]?.role === 'user'; at += 2) begin = Number(earlier[at + 1]?.id);
  return begin;
}

/** "The recycling goes out every other Tuesday" is for the list: no routine does that. */
async function isTodo(text: string, account: number, sources: Sources): Promise<boolean> {
  const work = readWork(text);
  const isRoutine = work && !work.isBeyond && !work.jobs.includes('news');
  return !isRoutine && isForList(text, account, sources);
}

/** In any other chat, only what is clearly wanted again and again is for a routine, and only answers go on with what was asked. */
async function answerAnywhere(talk: Talk): Promise<string | undefined> {
  const { chat, message } = talk.question;
  const { text } = message;
  const begin = beginOfAsked(talk);
  if (begin !== undefined) {
    const asked = { ...talk, begin };
    const said = await readConversation(asked);
    const isTime = readTimes(said.text).rest === '' || hoursIn(said.text).length > 0;
    // Only a chosen suggestion, a bare time or a "no" goes on with the question. Anything else is
    // read below as a new message, so that a user can change the subject.
    if (said.isChosen || isTime || NO.test(text)) return answerTalk(asked);
  }
  const called = chat.routine_id ? undefined : calledByTime(text, chat.account, talk.sources);
  if (called && (await changeTimes(called.id, called.rest, talk))) return undefined;
  const offered = await offerRoutine(talk);
  // 'unclear' goes to the to-do list if it belongs there, and otherwise is asked about. `talk`
  // begins at this very message, so answerTalk treats it as the first. Any other truthy result
  // means that offerRoutine has dealt with it.
  if (offered === 'unclear') return (await isTodo(text, chat.account, talk.sources)) ? text : answerTalk(talk);
  if (offered === 'beyond') return offerNearest(talk, text, { ...NOTHING, when: timeOfBeyond(text, chat.account, talk.sources) });
  return offered ? undefined : text;
}

/** Answers a message in a chat that was begun to make a routine. What is to be answered as everywhere comes back. */
export async function createRoutine(question: Question, sources: Sources, reply: Reply): Promise<string | undefined> {
  const { chat, message, hiddenText } = question;
  const { routineEntryPoints } = sources;
  const asked = templateIn(hiddenText);
  if (asked || ENTRY.test(hiddenText)) {
    // Noted before the lookup below, so that the message that opens the entry is already answered
    // as part of it. An empty template id stands for none.
    routineEntryPoints.note(chat, { message: Number(message.id), template: asked?.templateId ?? '' });
  }
  const entry = routineEntryPoints.find(chat);
  // Without an entry, the description can begin no earlier than this message, unless
  // answerAnywhere finds that it answers a question.
  if (!entry) return answerAnywhere({ question, sources, reply, template: undefined, begin: Number(message.id) });
  if (entry.draft) return nameWords(question, sources, reply, String(entry.draft));
  const template = TEMPLATES.find(({ templateId }) => templateId === entry.template);
  return answerTalk({ question, sources, reply, template, begin: entry.message });
}
