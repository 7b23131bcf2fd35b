import type { InsightBlock, InsightPassage } from '../../common/insights.ts';
import type { Page } from '../answers.ts';
import type { ServiceContext } from '../context.ts';
import { markdownToHtml } from '../language/read-markdown.ts';
import { describeDay } from '../language/wall-clock.ts';
import { addShareLink, type ShareLink } from '../sharing/links.ts';
import { sharedPage } from '../sharing/page.ts';
import { escapeHtml } from '../site-page.ts';
import { now } from '../store.ts';
import type { Insight } from './insights.ts';

/** Public links to insights. They show the text alone: whoever has one can open nothing in the account. */

export const NO_INSIGHT = 'there is no such insight';

type Sources = Pick<ServiceContext, 'store' | 'insights'>;

/** Makes a new link, or nothing where there is no such insight. */
export function shareInsight({ store, insights }: Sources, account: number, id: string): ShareLink | undefined {
  const insight = insights.find(account, id);
  return insight && addShareLink(store, 'insight', account, insight.id);
}

/** Nothing for a key that never was or isn't valid any more. */
export function sharedInsight({ store, insights }: Sources, key: string): Insight | undefined {
  const find = store.prepare<[string, number], { readonly account: number; readonly insight: number }>(
    'SELECT account, insight FROM insight_link WHERE key = ? AND expires_at > ?',
  );
  const link = find.get(key, Date.now());
  return link && insights.find(link.account, link.insight);
}

/** What stands in the link stays as text. */
const toHtml = (markdown: string) => markdownToHtml(markdown.replace(/\[([^\]]*)\]\(zelu:[^)]*\)/g, '$1'));

const passageToHtml = ({ heading, content }: InsightPassage, usual = '') =>
  `${heading || usual ? `<h2>${escapeHtml(heading || usual)}</h2>` : ''}${toHtml(content)}`;

const blockToHtml = ({ items = [] }: InsightBlock): string => items.map((item) => passageToHtml(item)).join('');

export function insightPage({ title, summary, why_now, hero, thinking, written_at }: Insight, timeZone: string): Page {
  const heading = escapeHtml(title);
  const parts = [
    `<h1>${heading}</h1><time>${describeDay(written_at, now(), timeZone)}</time><div class="summary">${toHtml(summary)}</div>`,
    passageToHtml(why_now, 'Why now'),
    passageToHtml(hero, 'Suggested direction'),
    ...thinking.map(blockToHtml),
  ];
  return sharedPage(heading, parts.join(''));
}
