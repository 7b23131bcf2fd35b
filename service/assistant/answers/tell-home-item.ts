import type { Question, Reply } from '../../chat/reply.ts';
import { findHomeContent, type HomeContent } from '../../home/content.ts';
import type { Result } from '../../home/results.ts';
import { quote, quoteRemark, readSigns } from '../../language/write-markdown.ts';
import { rareWordsOf } from '../../listening/everyday-words.ts';
import { type Recap, wholeOf } from '../../recaps/recaps.ts';
import { UNANSWERED } from '../../routines/report.ts';
import { recapLink, routineLink } from '../links.ts';
import { inquiryOf } from '../searches/inquiry.ts';
import { searchFiles } from '../searches/search-files.ts';
import { searchMeetings } from '../searches/search-meetings.ts';
import { searchRecaps } from '../searches/search-recaps.ts';
import type { Finding, Inquiry, Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import type { Wanted } from '../wanted.ts';
import { quoteAnswer, quotesIn, readAsked } from './answer-within.ts';
import { asksForOpen, tellOpenIn } from './tell-open.ts';

/** Answers questions about what the user has before them on the home page: a recap, or what a routine has found. */

type AboutHome = Exclude<HomeContent, { kind: 'task' }>;

/** All else that can be asked for is done as everywhere. */
const ASKING: ReadonlySet<Wanted['want']> = new Set<Wanted['want']>(['find', 'list', 'sum up', 'open']);
const READ_RECAP = { name: 'read_home_item', title: 'Reading the recap' };
const READ_RESULT = { name: 'read_home_item', title: 'Reading what was found' };
/** How far back the message may be with which a chat was begun. */
const LAST_MESSAGES = 20;
/** More than one session or file holds about a few words. */
const MOST_FINDINGS = 200;

/** What the message names. A chat that was begun about something stays about it. */
function contentOf({ chat, message }: Question, sources: Sources): HomeContent | undefined {
  const first = chat.type === 'main_chat' ? sources.chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).at(-1) : undefined;
  const json = message.refer?.homeContentJson ?? first?.refer?.homeContentJson;
  return json ? findHomeContent(chat.account, json, sources) : undefined;
}

function findInRecap({ chat }: Recap, inquiry: Inquiry, sources: Sources): Finding[] {
  const isOwn = ({ record }: Finding) => record.startsWith(`recap/${chat}/`);
  const said = searchMeetings.find({ ...inquiry, chat, isQuick: true }, sources);
  return [...searchRecaps.find(inquiry, sources).filter(isOwn), ...said];
}

function findInResult({ output, text, file, artifacts }: Result, inquiry: Inquiry, sources: Sources): readonly Finding[] {
  if (file) return searchFiles.find({ ...inquiry, files: [file.id] }, sources);
  const routine = sources.routines.find(output.account, String(output.routine));
  const told = {
    source: routineLink({ id: String(output.routine), name: routine?.name ?? '' }),
    createdAt: output.created_at,
    record: `result/${output.id}`,
  };
  const quotes = quotesIn(text).map(readSigns);
  return [...quotes, ...artifacts.map(({ title }) => title)].map((quoted) => ({ ...told, text: quoted }));
}

/** The to-dos that aren't done yet, and the questions that stayed open in meetings. */
function tellOpenOf({ text, artifacts }: Result): string {
  const todos = artifacts.flatMap(({ kind, title }) => (kind === 'todo' ? `- ${quote(title)}` : []));
  const paragraphs = text.split('\n\n');
  const questions = paragraphs.filter((each, place) => [each, paragraphs[place - 1]].some((lead) => lead?.startsWith(UNANSWERED)));
  return [...(todos.length > 0 ? ['This is still to be done:', todos.join('\n')] : []), ...questions].join('\n\n');
}

const tellOpen = (content: AboutHome): string =>
  content.kind === 'recap' ? tellOpenIn(content.recap) : tellOpenOf(content.result) || tellAll(content);

/** A question that stayed open in a session has no answer there, but maybe something that leads to one. */
function describeUnanswered(recap: Recap, asked: string, findings: readonly Finding[]): string {
  const { after = [] } = findings.find((finding) => finding.after && finding.text.includes(asked)) ?? {};
  const next = after.length > 0 ? ['This was said next:', after.map((remark) => `- ${quoteRemark(remark)}`).join('\n')] : [];
  return [`Nobody has answered this in ${recapLink(recap)}.`, ...next].join('\n\n');
}

const tellAll = (content: AboutHome): string =>
  content.kind === 'recap' ? `This is in ${recapLink(content.recap)}:\n\n${wholeOf(content.recap)}` : content.result.text;

/**
 * Answers a question that stayed open in a session, and that pages offer to ask as it was said there. "Can we move the party to
 * Friday?" was meant for others, and maybe said by others: it is never carried out, whatever to-do is called so.
 */
export async function tellUnanswered(question: Question, sources: Sources, reply: Reply): Promise<boolean> {
  const { text, createAt: now } = question.message;
  const content = contentOf(question, sources);
  if (content?.kind !== 'recap' || !content.recap.next_steps.includes(text)) return false;
  const { recap } = content;
  const { account } = question.chat;
  const asked = { account, text, now, timeZone: question.timezone, words: rareWordsOf(text), limit: MOST_FINDINGS };
  const find = () => searchMeetings.find({ ...asked, chat: recap.chat, isQuick: true }, sources);
  await reply.write(describeUnanswered(recap, text, await withStep(reply, READ_RECAP, find)));
  return true;
}

/** Answers false where the item doesn't say it: then it may stand elsewhere. */
export async function tellHomeItem(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { question, text, wanted } = request;
  const content = ASKING.has(wanted.want) ? contentOf(question, sources) : undefined;
  if (!content || content.kind === 'task') return false;
  if (asksForOpen(text)) {
    await reply.write(tellOpen(content));
    return true;
  }
  const asked = await readAsked(text, sources);
  if (wanted.want === 'sum up' || !asked.isTelling) {
    await reply.write(tellAll(content));
    return true;
  }
  const inquiry = { ...inquiryOf(request, asked.words), limit: MOST_FINDINGS };
  const isRecap = content.kind === 'recap';
  const find = () => (isRecap ? findInRecap(content.recap, inquiry, sources) : findInResult(content.result, inquiry, sources));
  const answer = quoteAnswer(await withStep(reply, isRecap ? READ_RECAP : READ_RESULT, find), asked);
  if (!answer) return false;
  await reply.write(answer);
  return true;
}
