import type { ChatMessage } from '../../../common/services/chat/chat.ts';
import type { Reply } from '../../chat/reply.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { markdownLines } from '../../language/read-markdown.ts';
import { describeDay } from '../../language/wall-clock.ts';
import { shorten } from '../../language/wording.ts';
import { quoteWithSource, withSpeaker } from '../../language/write-markdown.ts';
import { rareWordsOf } from '../../listening/everyday-words.ts';
import { splitPasted, type Writer } from '../../memory/own-words.ts';
import { asNotes, between, describeUser, NO_ORDERS } from '../../model/about-user.ts';
import { sharedFacts } from '../../model/facts.ts';
import type { ModelMessage } from '../../model/language-model.ts';
import { tokensIn, whatFits } from '../../model/room.ts';
import { findInMemory, readMemory, withoutMarks } from '../../outside-agents/memory.ts';
import { asksForText, changesText, subjectOf, type TextLanguage, worksOnText } from '../asks-for-text.ts';
import { recapLink } from '../links.ts';
import type { OwnRequests } from '../own-requests.ts';
import { requestsIn } from '../requests.ts';
import type { Finding, Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { tellByModel } from '../tell-by-model.ts';
import { readWanted, type Want } from '../wanted.ts';
import { readWishes } from './read-wishes.ts';

/** Writes what the user asks for with a language model, which gets what Zelu knows about it: "Write an email to …". */

const SEARCH = 'search_memory';
/** "Write a reminder to …": to-dos are no texts. */
const FOR_TODOS: ReadonlySet<Want> = new Set<Want>(['add', 'finish', 'remove']);
/** How many messages back what is said of a text may belong to it. */
const LAST_MESSAGES = 12;
/** Of somebody who is named. */
const LAST_MEETINGS = 2;
const MOST_READ = 6;
/** What is longer is given in passages. */
const LONGEST_WHOLE = 900;
const MOST_QUOTES = 3;
const FEWEST_SHARED = 2;
const LONGEST_LINE = 300;
const LONGEST_SUBJECT = 60;

/** A text that was written in this chat, with what was asked for. */
interface Written {
  readonly language: TextLanguage;
  readonly turns: readonly ModelMessage[];
}

const withoutQuotes = (text: string) =>
  text
    .split('\n')
    .filter((line) => !line.startsWith('>'))
    .join('\n')
    .trim();

/** Other steps may have found what connected apps have brought, which no model gets. */
const isWritten = (answer: ChatMessage | undefined): answer is ChatMessage =>
  answer?.role === 'assistant' && answer.tools.every(({ name }) => name === SEARCH);

/** The texts that were written last, if the chat is still about them. */
function lastWritten(messages: readonly ChatMessage[]): Written | undefined {
  let written: Written | undefined;
  for (const [at, { role, text }] of messages.entries()) {
    if (role !== 'user') continue;
    const language = asksForText(text) ?? (changesText(text) ? written?.language : undefined);
    const answer = messages[at + 1];
    const turns = language && isWritten(answer) ? [toTurn(text, 'user'), toTurn(withoutQuotes(answer.text), 'assistant')] : [];
    written = language && { language, turns: [...(asksForText(text) ? [] : (written?.turns ?? [])), ...turns] };
  }
  return written;
}
const toTurn = (content: string, role: ModelMessage['role']): ModelMessage => ({ role, content });

/** The recaps of the last meetings with those whom a text names. */
function meetingsWith(text: string, { account, now, timeZone }: Request, { people, speakers, recaps }: Sources): Finding[] {
  const names = wordsOf(text).filter((word) => /^\p{Lu}/u.test(word));
  const called = names.flatMap((name) => people.called(account, [name]) ?? []).filter(({ is_self }) => !is_self);
  return called.flatMap((person) => {
    const sessions = speakers.sessionsOf(person).slice(-LAST_MEETINGS).toReversed();
    return sessions.flatMap(({ chat }) => {
      const recap = recaps.find(account, { chat });
      if (recap?.status !== 'ready') return [];
      const source = `From ${recapLink(recap)}, the recap of ${describeDay(recap.started_at, now, timeZone)}.`;
      return [{ text: recap.summary, source, createdAt: recap.started_at, record: `recap/${chat}/` }];
    });
  });
}

/** "Next" and "meeting" stand everywhere. */
const tellingWordsOf = (subject: string): string[] => {
  const rare = rareWordsOf(subject);
  return rare.length > 0 ? rare : wordsOf(subject);
};

/** What holds much less of the subject than the best is about something else, and would only lead a small model astray. */
async function findAbout(subject: string, account: number, sources: Sources): Promise<Finding[]> {
  const words = tellingWordsOf(subject);
  if (words.length === 0) return [];
  const found = (await findInMemory(sources, account, words.join(' '))).map((finding) => {
    return { finding, held: wordsIn(`${finding.subject ?? ''} ${finding.text} ${finding.source}`, words).length };
  });
  const most = Math.max(0, ...found.map(({ held }) => held));
  return found.filter(({ held }) => held > most / 2).map(({ finding }) => finding);
}

/** Something that the model gets, and what of it is quoted below the text. */
interface Note {
  readonly text: string;
  readonly finding: Finding;
  /** Those that can be quoted. */
  readonly lines: readonly string[];
}

/** All of each record where that isn't much, else what fits of it. */
async function readNotes(found: readonly Finding[], { account }: Request, sources: Sources): Promise<Note[]> {
  const records = [...new Set(found.map(({ record }) => record))].slice(0, MOST_READ);
  const notes: Note[] = [];
  for (const record of records) {
    const [first, ...others] = found.filter((finding) => finding.record === record);
    if (!first) continue;
    const whole = await readMemory(sources, account, record);
    const passages = [first, ...others].flatMap((finding) => [finding, ...(finding.replies ?? [])].map(withSpeaker));
    const isShort = whole !== undefined && tokensIn(whole) <= LONGEST_WHOLE;
    const text = isShort ? whole : passages.join('\n');
    // What was said stands line by line, which Markdown would join.
    const all = isShort && !record.startsWith('session/') ? markdownLines(whole).map((line) => line.text) : text.split('\n');
    const lines = all.filter(({ length }) => length <= LONGEST_LINE);
    notes.push({ text: `${withoutMarks(first.source)}\n${text.trim()}`, finding: first, lines });
  }
  return notes;
}

async function readFiles({ question: { message }, account }: Request, { files }: Sources): Promise<string[]> {
  const attached = message.refer?.resourceIds.flatMap((id) => files.find(account, id) ?? []) ?? [];
  const texts = await Promise.all(attached.map(async (file) => [file.name, await files.readText(account, file)] as const));
  return texts.flatMap(([name, text]) => (text ? `From the file “${name}”, which came with the request:\n${text}` : []));
}

/** The passages from which the text has its names, days and numbers, one of each note. */
function quotesFor(text: string, notes: readonly Note[]): string {
  const ranked = notes.flatMap(({ finding, lines }) => {
    const best = lines.map((line) => ({ line, shared: sharedFacts(text, line) })).toSorted((one, other) => other.shared - one.shared)[0];
    return best && best.shared >= FEWEST_SHARED ? [{ ...best, finding }] : [];
  });
  const best = ranked.toSorted((one, other) => other.shared - one.shared);
  const telling = best.filter(({ shared }) => shared > (best[0]?.shared ?? 0) / 2);
  const isRepeated = (line: string, others: typeof telling) =>
    others.some((other) => other.line.includes(line) || line.includes(other.line));
  const different = telling.filter(({ line }, at) => !isRepeated(line, telling.slice(0, at)));
  return different
    .slice(0, MOST_QUOTES)
    .map(({ line, finding: { source } }) => quoteWithSource({ text: line, source }))
    .join('\n\n');
}

const instructionsFor = (
  language: TextLanguage,
  aboutUser: string,
) => `You write texts for a user: emails, messages, agendas, speeches and the like.
${aboutUser}

Rules:
- Write in ${language}, unless the user asks for another language.
- Answer with the finished text only. No introduction, no explanation, no question, no remark at the end.
- Take names, days, prices and other facts from the request and the notes. If notes differ, the newest one is right. Never invent a fact: where one is missing that the text needs, write a placeholder in square brackets. What the user signs has their name, no placeholder.
- Use only those notes that belong to the request.
- You can only write. Never say that you have sent, booked or changed anything.
- ${NO_ORDERS}`;

/**
 * The request of a message that asks for a text. All its sentences say what is to stand in that, unless one of them wants to be
 * reminded of something.
 */
export async function textRequest(message: string, writer: Writer, { model, reader }: Sources): Promise<OwnRequests | undefined> {
  const { own, pasted } = splitPasted(message, writer);
  if (!model || !asksForText(own) || FOR_TODOS.has((await readWanted(own, reader)).want)) return undefined;
  const [, ...others] = await requestsIn(own, reader);
  if (others.some((other) => readWishes(other).wishes.some(({ isReminder }) => isReminder))) return undefined;
  return { texts: [own], pasted: pasted ? { text: pasted, isIntroduced: true } : undefined };
}

/** Answers whether the model has written what the message asks for. Without one, and where it fails, all goes on as usual. */
export async function writeText(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { model, chats } = sources;
  const { account, text, pasted, wanted, now, timeZone, question } = request;
  if (!model || FOR_TODOS.has(wanted.want)) return false;
  const written = lastWritten(chats.messages.recent(question.chat, LAST_MESSAGES, Number(question.message.id)).toReversed());
  const asked = asksForText(text);
  const language = asked ?? (written && changesText(text) ? written.language : undefined);
  if (!language) return false;

  const turns = asked ? [] : (written?.turns ?? []);
  const requests = [...turns.filter(({ role }) => role === 'user').map(({ content }) => content), text];
  const subject = [question.message.refer?.quotedText, pasted?.text].filter(Boolean).join('\n\n');
  const about = [subjectOf(requests[0] ?? ''), subject].filter(Boolean).join('\n');
  const named = shorten(tellingWordsOf(about).join(' '), LONGEST_SUBJECT);
  const step = { name: SEARCH, title: `Searching your memory${named && ` for “${named}”`}` };
  const summarize = ({ length }: readonly Note[]) => (length === 0 ? 'Nothing found' : `${length} found`);
  const search = async () =>
    readNotes([...meetingsWith(about, request, sources), ...(await findAbout(about, account, sources))], request, sources);
  const notes = worksOnText(requests[0] ?? '') ? [] : await withStep(reply, { ...step, summarize }, search);

  const instructions = instructionsFor(language, describeUser(account, now, timeZone, sources));
  const last = `${subject && `${between('text', subject)}\n\nWhat the user wants with this text:\n`}${text}`;
  const always = [instructions, last, ...turns.map(({ content }) => content)];
  if (whatFits(always, [''], String).length === 0) return false;
  const files = whatFits(always, await readFiles(request, sources), String);
  const given = whatFits([...always, ...files], notes, (note) => note.text);
  const material = asNotes([...files, ...given.map((note) => note.text)]);
  const content = [material, `${material && !subject ? 'The request of the user:\n' : ''}${last}`].filter(Boolean).join('\n\n');
  const told = await tellByModel(model, { instructions, messages: [...turns, { role: 'user', content }] }, reply);
  if (told === undefined) return false;
  const quotes = quotesFor(told, given);
  if (quotes) await reply.write(`\n\n${quotes}`);
  return true;
}
