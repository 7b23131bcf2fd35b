import { titleOf } from '../../chat/messages.ts';
import type { Reply } from '../../chat/reply.ts';
import type { StoredFile } from '../../files/files.ts';
import { isFollowUp } from '../../language/language.ts';
import { passageOf, sentencesOfFile } from '../../language/passage.ts';
import { asMeant } from '../../language/typing.ts';
import { listed } from '../../language/wording.ts';
import { plain, quote, quoteWithSource } from '../../language/write-markdown.ts';
import { showFileRows } from '../file-rows.ts';
import { fileLink } from '../links.ts';
import { cannotTell } from '../orders/refuse.ts';
import { inquiryOf } from '../searches/inquiry.ts';
import { asksAboutUser, tellAboutUser } from '../searches/search-about-you.ts';
import { searchCalendar } from '../searches/search-calendar.ts';
import { missingApp, offerApp, searchCorrespondence } from '../searches/search-correspondence.ts';
import { searchFiles } from '../searches/search-files.ts';
import { type Finding, QUICK_SEARCHES, type Request, type Search, type Sources, searchesFor } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import type { Kind } from '../wanted.ts';
import { answerInWords } from './answer-in-words.ts';
import { quotesIn } from './answer-within.ts';
import { inEnglish } from './in-english.ts';
import { judge, type Verdict, withoutRepeated } from './judge-findings.ts';
import { type Before, readQuestion, type Sought } from './read-question.ts';

/** Questions are answered with what the user has told Zelu, in the user's own words. */

const OF_KIND: Partial<Record<Kind, (finding: Finding) => boolean>> = {
  note: ({ isTold }) => isTold === true,
  file: ({ file }) => file !== undefined,
};

/** "What did I note about Anna?" asks for notes, unless they say nothing of it. */
function judgeKind(findings: readonly Finding[], sought: Sought, kind: Kind | undefined): Verdict {
  const isMeant = kind && OF_KIND[kind];
  const verdict = isMeant && judge(findings.filter(isMeant), sought);
  return verdict?.isGood ? verdict : judge(findings, sought);
}

/** What they find has come from connected apps. */
const OF_APPS: ReadonlySet<string> = new Set([searchCalendar, searchCorrespondence].map(({ name }) => name));

/** Looks through all that the user has, and quotes what fits. What is `translated` counts where the user's own words find nothing good. */
async function search(
  request: Request,
  asked: readonly Sought[],
  translated: readonly Sought[],
  searches: readonly Search[],
  sources: Sources,
  reply: Reply,
): Promise<void> {
  const weighed = [...asked, ...translated].flatMap(({ weights }) => [...weights]).toSorted(([, one], [, other]) => other - one);
  const words = [...new Set(weighed.map(([word]) => word))];
  const inquiry = inquiryOf(request, words);
  const own = asked.flatMap((each) => each.own);
  const subject = titleOf([...new Set(own.length > 0 ? own : words)].join(' '));
  const found: Finding[] = [];
  for (const { name, place, find } of searches) {
    const title = `Searching ${place} for “${subject}”`;
    const summarize = ({ length }: readonly Finding[]) => (length === 0 ? 'Nothing found' : `${length} found`);
    const findings = await withStep(reply, { name, title, summarize }, () => find(inquiry, sources));
    found.push(...(OF_APPS.has(name) ? findings.map((finding) => ({ ...finding, isOfApps: true })) : findings));
  }
  const judgeAll = (all: readonly Sought[]) => all.map((each) => judgeKind(found, each, request.wanted.kind));
  const judged = judgeAll(asked);
  const isAnswered = translated.length === 0 || judged.some(({ isGood }) => isGood);
  const sought = isAnswered ? asked : translated;
  const verdicts = isAnswered ? judged : judgeAll(sought);
  const findings = withoutRepeated(verdicts.flatMap((verdict) => verdict.findings.slice(0, request.isShort ? 1 : undefined)));
  // "What about the logo, did he like it?" What only points can't tell whether it was answered.
  const isOnlyPointing = sought.every(({ isTelling }) => !isTelling);
  const isGood = verdicts.some((verdict, at) => verdict.isGood && (isOnlyPointing || sought[at]?.isTelling === true));
  // What the user has told may say it in other words.
  const isUnknown = !isGood && request.wanted.isBeyond === true && !findings.some(({ isTold }) => isTold);
  if (isUnknown) return reply.write(cannotTell(request.wanted.sentence));
  const places = listed(searches.map(({ place }) => place));
  if (findings.length === 0) {
    const nothing = `I found nothing about “${plain(subject)}”.`;
    return reply.write(request.isShort ? nothing : `${nothing} I looked through ${places}.`);
  }
  const closest = request.isShort ? 'This comes closest:' : `I found nothing that says this outright in ${places}. This comes closest:`;
  const isInWords = isGood && !sources.efforts.isQuick(request.question.chat.id);
  const answer = isInWords ? await answerInWords(request, findings, sources, reply.signal) : undefined;
  const lead = answer ? [answer] : isGood ? (request.isShort ? [] : ['Here’s what I found:']) : [closest];
  showFileRows(
    findings.flatMap(({ file }) => file ?? []),
    request,
    reply,
  );
  await showTodos(
    findings.flatMap(({ todo }) => todo ?? []),
    request,
    reply,
  );
  await reply.write([...lead, ...findings.map(quoteWithSource)].join('\n\n'), answer !== undefined);
}

/** A file that came with the message, with its text where it can be read. */
export interface Attached {
  readonly file: StoredFile;
  readonly text: string | undefined;
}

/** "What does it say?" is answered by how each file begins. */
function begin({ file, text = '' }: Attached): string {
  const start = passageOf(sentencesOfFile(text.slice(0, 5000).replace(/^#{1,6}[ \t].*$/gm, '')), []);
  return start ? `${fileLink(file)} begins like this:\n\n> ${quote(start)}` : `There is nothing to read in ${fileLink(file)}.`;
}

/** How far back a question may be that another one goes on with. */
const LAST_MESSAGES = 10;

/** The question before this one, with what was quoted to answer it. */
async function readBefore({ question, earlier }: Request, { chats, reader }: Sources): Promise<Before> {
  const messages = chats.messages.recent(question.chat, LAST_MESSAGES, Number(question.message.id));
  const at = messages.findIndex(({ role, text }) => role === 'user' && !isFollowUp(text));
  const answer = messages.slice(0, Math.max(at, 0)).findLast(({ role }) => role === 'assistant');
  const [quoted = ''] = quotesIn(answer?.text ?? '');
  return { asked: earlier || (await asMeant(messages[at]?.text ?? '', reader)), quoted };
}

export async function answerQuestion(request: Request, readable: readonly Attached[], sources: Sources, reply: Reply): Promise<void> {
  const { question, text } = request;
  // Whatever was asked before, this goes on with nothing.
  if (readable.length === 0 && asksAboutUser(text)) return reply.write(tellAboutUser(request.account, sources));
  // What came with the message says what "this" is.
  const before = readable.length > 0 ? { asked: '', quoted: '' } : await readBefore(request, sources);
  const read = (asked: string) => readQuestion(asked, before, sources.reader);
  const quotedText = question.message.refer?.quotedText;
  const sought = await read(quotedText && (await read(text)).length === 0 ? quotedText : text);
  const usual = sources.efforts.isQuick(question.chat.id) ? QUICK_SEARCHES : searchesFor(request.account, sources);
  if (sought.length === 0) {
    const places = listed(
      usual.map(({ place }) => place),
      'or',
    );
    if (readable.length > 0) return reply.write(`${readable.map(begin).join('\n\n')}\n\nSay “Show me this file” to see all of it.`);
    return reply.write(`Ask me with a name, a place or a topic, and I’ll look for it in ${places}.`);
  }
  const missing = readable.length > 0 || usual === QUICK_SEARCHES ? undefined : missingApp(text, request.account, sources);
  const offer = missing && (await offerApp(missing, request, reply));
  const english = usual === QUICK_SEARCHES ? undefined : await inEnglish(request, sources, reply.signal);
  const translated = english ? await readQuestion(english, { asked: '', quoted: '' }, sources.reader) : [];
  await search(request, sought, translated, readable.length > 0 ? [searchFiles] : usual, sources, reply);
  if (offer) await reply.write(`\n\n${offer}`);
}
