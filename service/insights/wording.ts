import type { InsightPassage } from '../../common/insights.ts';
import { withNamesInCapitals } from '../../common/spoken-words.ts';
import { recapLink } from '../assistant/links.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { countInWords } from '../language/date-words.ts';
import { describeDay, describeMoment } from '../language/wall-clock.ts';
import { capitalized, listed, shorten } from '../language/wording.ts';
import { inQuotes } from '../language/write-markdown.ts';
import { namesIn, withNames } from '../language/written-words.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import type { Mark } from './marks.ts';
import type { InsightTexts } from './texts.ts';

/** The texts of insights. They claim nothing: they count, quote and ask. */

/** What was said in a session, which its recap tells of. */
export interface Evidence {
  readonly recap: Recap;
  readonly text: string;
}

/** As seen from when and where. */
export interface Moment {
  readonly now: number;
  readonly timeZone: string;
}

const LONGEST_TITLE = 90;
/** Nobody reads more of them. */
const MOST_QUOTED = 5;

const dayOf = (time: number, { now, timeZone }: Moment) => describeDay(time, now, timeZone);

const quoted = ({ recap, text }: Evidence, moment: Moment): InsightPassage => ({
  heading: `On ${dayOf(recap.started_at, moment)}`,
  content: `${inQuotes(text)}\n\n${recapLink(recap)}`,
});

const quotes = (evidence: readonly Evidence[], moment: Moment): InsightTexts['thinking'] => [
  { style: 'steps', items: evidence.map((each) => quoted(each, moment)) },
];

/** "“Printing review” is tomorrow, Friday, January 1, at 10:00 am." Its title is from whoever sent the invitation. */
const announce = ({ title, startsAt }: KnownMeeting, { now, timeZone }: Moment): string =>
  `${inQuotes(title)} is ${describeMoment(startsAt, now, timeZone)}.`;

/** Each is a message that the assistant can carry out. */
const steps = (...labels: readonly string[]): InsightTexts['next_actions'] =>
  labels.map((label, place) => ({ id: `step:${place}`, label, message: label }));

/** What a matter is called in plain words, with the capitals of the names in what was said of it. */
const nameFrom = (words: string, evidence: readonly Evidence[]): string =>
  withNames(withNamesInCapitals(words), namesIn(evidence.map(({ text }) => text)));

const collect = (name: string) => `Collect everything about “${name}”`;
const show = (name: string) => `Show me what was said about “${name}”`;
const remind = (name: string) => `Remind me tomorrow to talk about “${name}”`;

/** Something came up in several sessions. */
export function writeSignals(
  words: string,
  sessions: number,
  evidence: readonly Evidence[],
  meeting: KnownMeeting | undefined,
  moment: Moment,
): InsightTexts {
  const name = nameFrom(words, evidence);
  const last = evidence.at(-1);
  const [from, to] = [evidence[0], last].map((each) => (each ? dayOf(each.recap.started_at, moment) : ''));
  return {
    name,
    title: `“${capitalized(name)}” came up in ${countInWords(sessions)} meetings`,
    summary: `You spoke of it ${from === to ? `on ${to}` : `from ${from} to ${to}`}. Is there something to settle?`,
    why_now: {
      content: meeting ? announce(meeting, moment) : last ? `It came up last in ${inQuotes(titleOf(last.recap))}.` : '',
    },
    hero: { content: meeting ? 'Ask there what the next step is, and who takes it.' : 'Ask what the next step is, and who takes it.' },
    thinking: quotes(evidence.slice(-MOST_QUOTED), moment),
    next_actions: steps(collect(name), show(name), remind(name)),
  };
}

/** Words that may stand between those that name one thing. */
const JOINING = /^(?:of|for|the|an?|in|at|on|our|with)$/;
const LONGEST_NAME = 6;

/** What a text is about: "launch of the website" where these words stand together, else the things that it names. */
export function nameOfMatter(text: string, isMeant: (word: string) => boolean, things: readonly string[]): string {
  const words: readonly string[] = text.toLowerCase().match(/[\p{L}\p{N}'’-]+/gu) ?? [];
  const whole = words.slice(words.findIndex(isMeant), words.findLastIndex(isMeant) + 1);
  const isOne = whole.length > 1 && whole.length <= LONGEST_NAME && whole.every((word) => isMeant(word) || JOINING.test(word));
  return isOne ? whole.join(' ') : listed(things.length > 0 ? things.slice(0, 2) : words.filter(isMeant).slice(0, 2));
}

const writtenMark = ({ said }: Mark) => withNamesInCapitals(said);

/** A later session named another day or number than the one before. */
export function writeChange(
  words: string,
  [before, after]: readonly [Mark, Mark],
  evidence: readonly Evidence[],
  meeting: KnownMeeting | undefined,
  moment: Moment,
): InsightTexts {
  const name = nameFrom(words, evidence);
  const [earlier, later] = evidence.slice(-2).map(({ recap }) => dayOf(recap.started_at, moment));
  const days = earlier === later ? ['First', 'then'] : [`On ${earlier}`, `on ${later}`];
  return {
    name,
    title: capitalized(`${name}: ${writtenMark(before)}, or ${writtenMark(after)}?`),
    summary: `${days[0]} it was ${inQuotes(writtenMark(before))}, ${days[1]} ${inQuotes(writtenMark(after))}. Which one holds?`,
    why_now: {
      content: meeting ? announce(meeting, moment) : 'Whoever was only in one of these meetings may still count on what was said there.',
    },
    hero: { content: meeting ? 'Ask there which one holds.' : 'Ask those who were there which one holds.' },
    thinking: quotes(evidence.slice(-MOST_QUOTED), moment),
    next_actions: steps(show(name), `Remind me tomorrow to ask which one holds for “${name}”`, collect(name)),
  };
}

/** A question that nobody has answered, or something that the user wanted to do. */
export function writeOpen(
  open: Evidence & { readonly isQuestion: boolean },
  words: string,
  meeting: KnownMeeting | undefined,
  moment: Moment,
): InsightTexts {
  const { recap, text, isQuestion } = open;
  const name = nameFrom(words, [open]);
  const since = dayOf(recap.started_at, moment);
  return {
    name,
    title: shorten(`Still open: ${text}`, LONGEST_TITLE),
    summary: isQuestion
      ? `This was asked on ${since}, and I find no answer in your meetings since then.`
      : `This has been on your to-dos since ${since}.`,
    why_now: { content: meeting ? announce(meeting, moment) : `It has been open since ${since}, for more than a week.` },
    hero: {
      content: meeting ? 'Bring it up there.' : isQuestion ? 'Ask once more, or settle it yourself.' : 'Do it, hand it over, or let it go.',
    },
    thinking: quotes([open], moment),
    next_actions: steps(`Remind me tomorrow of “${text.replace(/[.?!]$/, '')}”`, show(name), collect(name)),
  };
}
