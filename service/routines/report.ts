import { type Banner, nameAll } from '../events/banners.ts';
import { say } from '../i18n/texts.ts';
import { shorten } from '../language/wording.ts';
import { plain, quote, readSigns } from '../language/write-markdown.ts';
import { OWNER } from '../todos/each-once.ts';
import type { Line, Section } from './jobs.ts';

/** How a routine tells what it has found. */

/** What is told late begins with when it was due. */
export const MEANT_FOR = 'This was meant for';
/** Before the questions that stayed open in a meeting. */
export const UNANSWERED = 'Nobody has answered this in';

/** More is in a file. To-dos and meetings that come are told in any case. */
const MOST_LINES = 20;
/** So many to-dos stand in the card of a message. */
export const MOST_TODOS = 10;

export const describeDue = (count: number): string => (count === 1 ? 'One thing is due.' : `${count} things are due.`);

export const leadToMeetings = (count: number): string => (count === 1 ? 'This was your meeting:' : 'These were your meetings:');

const countLines = (sections: readonly Section[]): number => sections.reduce((sum, { lines }) => sum + lines.length, 0);

/** What of a report is too long for a message. */
export function filedOf(sections: readonly Section[]): readonly Section[] {
  const others = sections.filter(({ isInMessage }) => !isInMessage);
  return countLines(others) > MOST_LINES ? others : [];
}

/** "You: We take the oak." stands in a summary without who has said it. */
export const withoutSpeaker = ({ text }: Line): string => text.replace(OWNER, '');

const SENTENCE = /\S \S.*[.?!]$/su;

/** Without that sentence, where it doesn't belong to who is named before it. */
function without(text: string, sentence: string): string {
  const start = text.indexOf(sentence);
  const before = text.slice(0, Math.max(0, start));
  if (start < 0 || !/(?:^|[.?!…] )$/u.test(before)) return text;
  return `${before}${text.slice(start + sentence.length).trimStart()}`.trim();
}

/** A summary leaves out what stands below it, among the decisions or the open questions, unless it says nothing else. */
export function withoutRepeats(sections: readonly Section[]): Section[] {
  return sections.map((section, place) => {
    const below = sections.slice(place + 1).flatMap(({ lines }) => lines.flatMap(({ text }) => (SENTENCE.test(text) ? text : [])));
    return { ...section, lines: section.lines.map((line) => ({ ...line, text: below.reduce(without, line.text) || line.text })) };
  });
}

export const tellFiled = (filed: readonly Section[], link: string, isAlone: boolean): string =>
  describeFiled(countLines(filed), link, isAlone);

export const describeFiled = (count: number, link: string, isAlone: boolean): string =>
  `I’ve ${isAlone ? '' : 'also '}found ${count === 1 ? 'one thing. It is' : `${count} things. They are`} in ${link}.`;

/** Knows that sentence again. */
export const FILED = /^I’ve (?:also )?found (?:one thing|(?<count>\d+) things)\. (?:It is|They are) in (?<link>.+)\.$/;

/** What comes from one place says so once. */
const quotesFrom = (source: string, lines: readonly Line[]): string =>
  [...lines.filter((line) => line.source === source).map(({ text }) => quote(text)), source].map((line) => `> ${line}`).join('  \n');

const linesOf = (lines: readonly Line[]): string[] => {
  const quotes = lines.filter(({ source, todo }) => source === undefined && todo === undefined).map(({ text }) => `- ${quote(text)}`);
  const sources = new Set(lines.flatMap(({ source }) => source ?? []));
  return [...[...sources].map((source) => quotesFrom(source, lines)), ...(quotes.length > 0 ? [quotes.join('\n')] : [])];
};

/** As a message, beside which to-dos stand in cards. */
export const toMessageText = (sections: readonly Section[]): string =>
  sections.flatMap(({ lead, lines, others }) => [lead, ...linesOf(lines), ...(others ? [others] : [])]).join('\n\n');

/** The rest is in the chat. */
const LONGEST_BANNER = 100;

/** The first thing that was found, and how many there are beside it. */
export function toBannerText(sections: readonly Section[]): string {
  const lines = sections.flatMap((section) => section.lines);
  const [{ text, when } = { text: readSigns(sections[0]?.lead ?? '').replace(/\s+/g, ' ') } as Line] = lines;
  const first = shorten([text, when].filter(Boolean).join(' '), LONGEST_BANNER);
  if (lines.length < 2) return first;
  return `${first}${/[.!?…]$/.test(first) ? ' And' : ', and'} ${lines.length - 1} more`;
}

export const toFileText = (name: string, sections: readonly Section[]): string => {
  const toItem = ({ text, source = '' }: Line) => `- ${plain(text)} ${source}`.trimEnd();
  const parts = sections.map(({ lead, lines }) => `${lead}\n\n${lines.map(toItem).join('\n')}`);
  return `# ${plain(name)}\n\n${parts.join('\n\n')}\n`;
};

/** A banner that can wait for those of other routines. */
export interface News {
  readonly account: number;
  readonly name: string;
  readonly banner: Banner;
}

export function joinNews(news: readonly News[]): Banner {
  const banners = news.map(({ banner }) => banner);
  const [only, ...others] = banners;
  if (only && others.length === 0) return only;
  return {
    title: say('routine.news', { value: news.length }),
    body: nameAll(news.map(({ name }) => name)),
    deepLink: 'zelu://sidekick',
    notificationId: banners.map(({ notificationId }) => notificationId).join(' '),
    isMissed: banners.some(({ isMissed }) => isMissed),
  };
}
