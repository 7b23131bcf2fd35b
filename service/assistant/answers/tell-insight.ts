import { parseJson } from '../../../common/loose-values.ts';
import type { Reply } from '../../chat/reply.ts';
import type { Insight } from '../../insights/insights.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { inQuotes, quote } from '../../language/write-markdown.ts';
import { ORDERS } from '../abilities.ts';
import { todosLink } from '../links.ts';
import { inquiryOf } from '../searches/inquiry.ts';
import { searchMeetings } from '../searches/search-meetings.ts';
import { searchRecaps } from '../searches/search-recaps.ts';
import type { Finding, Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { quoteAnswer, readAsked } from './answer-within.ts';

/** Answers questions about an insight that the user has before them. */

const PAGE = 'insight_detail';
/** "What does this look like concretely?", "Give me a higher-bar version" */
const POINTS = /\b(?:this|that|it|these|those)\b|\b(?:version|more|details?|examples?|explain)\b/i;
const MOST_FINDINGS = 200;

function insightOf({ account, question }: Request, { insights }: Sources): Insight | undefined {
  const { page, snapshotJson = '' } = question.message.refer?.view ?? {};
  const { insight_id: id } = (parseJson(snapshotJson) ?? {}) as { readonly insight_id?: unknown };
  return page === PAGE && typeof id === 'string' ? insights.find(account, id) : undefined;
}

/** What was said in the meetings that it rests on. */
function findIn(insight: Insight, request: Request, words: readonly string[], sources: Sources): Finding[] {
  const inquiry = { ...inquiryOf(request, words), limit: MOST_FINDINGS };
  const chats = sources.insights.basesOf(insight).flatMap(({ kind, ref }) => (kind === 'recap' ? ref : []));
  const isOwn = ({ record }: Finding) => chats.some((chat) => `${record}/`.startsWith(`recap/${chat}/`) || record === `session/${chat}`);
  return [searchRecaps, searchMeetings].flatMap(({ find }) => find(inquiry, sources)).filter(isOwn);
}

/** All that is known of it: what was said, what is to be done, and what to ask next. */
function tellAll(insight: Insight, { account }: Request, sources: Sources): string {
  const { name, thinking, hero, why_now } = insight;
  const said = thinking.flatMap(({ items = [] }) => items).map(({ heading = '', content }) => `**${heading}**\n\n${content}`);
  const words = wordsOf(name);
  const open = sources.todos
    .search(account, words, MOST_FINDINGS)
    .filter((todo) => !todo.completed && wordsIn(todo.content, words).length === words.length);
  const toDo =
    open.length > 0 ? [`This is on your ${todosLink(account, sources)}:`, open.map(({ content }) => `- ${quote(content)}`).join('\n')] : [];
  return [`This is all that was said about ${inQuotes(name)} there:`, ...said, ...toDo, why_now.content, hero.content].join('\n\n');
}

/** Answers false where the message asks for something else. */
export async function tellInsight(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const insight = insightOf(request, sources);
  const { text, wanted } = request;
  if (!insight || wanted.want === 'add') return false;
  const asked = await readAsked(text, sources);
  const step = { name: 'read_insight', title: 'Looking at what it is based on' };
  const answer = asked.isTelling
    ? quoteAnswer(await withStep(reply, step, () => findIn(insight, request, asked.words, sources)), asked)
    : undefined;
  // "When is my next meeting?" is no question about it, wherever it is asked.
  const isOther = () => asked.isTelling || ORDERS.some((order) => order.takes(wanted, text));
  if (!answer && !POINTS.test(text) && isOther()) return false;
  await reply.write(answer ?? tellAll(insight, request, sources));
  return true;
}
