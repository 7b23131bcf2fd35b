import type { Assistant, Question, Reply } from '../chat/assistant.ts';
import type { StoredFile } from '../files/files.ts';
import { type Finding, type Inquiry, ORDERS, type Request, SEARCHES, type Search, type Sources } from './abilities.ts';
import { isFollowUp, isQuestion, namesIn, sentencesOf, wordsIn, wordsOf } from './language.ts';
import { fileLink, listed, plain, quote } from './markdown.ts';
import { passageOf, sentencesOfFile } from './passage.ts';
import { searchFiles } from './search-files.ts';
import { withStep } from './steps.ts';
import { readWishes } from './take-todos.ts';
import { isDateWord } from './when.ts';

/**
 * The assistant behind the chat. It has no model: it finds what the user has told Zelu, says where that stands, and
 * does what it is plainly asked for. Whatever it answers is quoted, or said by the code below.
 */

const GREETING =
  /^(?:(?:hi|hello|hey|hallo|moin|servus|good (?:morning|afternoon|evening|day)|guten (?:morgen|tag|abend)|how are you|wie geht(?:['’]s| es dir)|zelu|there|again|who are you|what can you do|help(?: me)?|hilfe|was kannst du)[\s,.!?]*)+$/iu;
const THANKS =
  /^(?:(?:ok(?:ay)?|great|perfect|super|cool|many|vielen|thanks?(?: you)?|thx|danke(?: schön)?|zelu|a lot|so much|very much)[\s,.!]*)+$/iu;
/** What only somebody with a mind of their own could do. */
const TASK =
  /^\s*(?:please |bitte )?(?:write|draft|send|book|translate|summari[sz]e|schedule|explain|calculate|schreibe?|übersetze?|buche?)\s/iu;
const WELCOME = 'Hello! Tell me what you want to find again, ask me about it later, or say “Remind me to call Anna tomorrow at 10”.';

const isSmallTalk = (text: string) => GREETING.test(text.trim()) || THANKS.test(text.trim());
const tells = (sentence: string) => !isQuestion(sentence) && !isSmallTalk(sentence);

/** Whether a text tells something that a later question may ask for. Orders and questions don't. */
function isNote(text: string): boolean {
  if (isSmallTalk(text)) return false;
  const { wishes, before } = readWishes(text);
  if (wishes.length === 0 && ORDERS.some((order) => order.isMeant(text))) return false;
  return before.some(tells);
}

/** How many messages back the question may be that a short one goes on with. */
const LAST_MESSAGES = 20;

function toRequest({ chats }: Sources, question: Question): Request {
  const { chat, message, timezone } = question;
  const isAsked = ({ role, text }: { role: string; text: string }) =>
    role === 'user' && isQuestion(text) && !isFollowUp(text) && !ORDERS.some((order) => !order.goesOn && order.isMeant(text));
  const before = isFollowUp(message.text) ? chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)) : [];
  const earlier = before.find(isAsked)?.text ?? '';
  return { question, account: chat.account, text: message.text, earlier, now: message.createAt, timeZone: timezone };
}

const MOST_FINDINGS = 3;
/** What holds less of the question has only a common word with it. */
const LEAST_SHARE = 1 / 3;
const GOOD_SHARE = 1 / 2;

/** The findings that say most about the question, and whether they are more than the next best thing. */
function best(findings: readonly Finding[], words: readonly string[], names: readonly string[]): { findings: Finding[]; isGood: boolean } {
  const judged = findings
    .filter(({ text }) => text !== '')
    .map((finding) => {
      const held = wordsIn(`${finding.subject ?? ''} ${finding.text}`, words);
      const share = held.length / words.length;
      const isGood = names.every((name) => held.includes(name)) && (names.length > 0 || share > GOOD_SHARE);
      return { finding, share, isGood };
    });
  const isGood = judged.some((each) => each.isGood);
  const wanted = judged.filter((each) => (isGood ? each.isGood : each.share >= LEAST_SHARE));
  const top = Math.max(...wanted.map(({ share }) => share));
  const kept = wanted.filter(({ share }) => share === top).toSorted((a, b) => b.finding.createdAt - a.finding.createdAt);
  return { findings: kept.slice(0, MOST_FINDINGS).map(({ finding }) => finding), isGood };
}

const describe = ({ text, source }: Finding) => `> ${quote(text)}  \n> ${source}`;

/** Looks through all that the user has, and quotes what fits. */
async function search(inquiry: Inquiry, searches: readonly Search[], sources: Sources, reply: Reply): Promise<void> {
  const { words, text, earlier } = inquiry;
  const found: Finding[] = [];
  for (const { name, place, find } of searches) {
    const title = `Searching ${place} for “${words.join(' ')}”`;
    const summarize = ({ length }: readonly Finding[]) => (length === 0 ? 'Nothing found' : `${length} found`);
    found.push(...(await withStep(reply, { name, title, summarize }, () => find(inquiry, sources))));
  }
  const { findings, isGood } = best(found, words, namesIn(words, `${text}\n${earlier}`));
  const subject = `“${plain(words.join(' '))}”`;
  const places = listed(searches.map(({ place }) => place));
  if (findings.length === 0) {
    await reply.write(`I found nothing about ${subject}. I looked through ${places}.`);
    return;
  }
  const lead = isGood ? 'Here’s what I found:' : `I found nothing that says this outright in ${places}. This comes closest:`;
  await reply.write([lead, ...findings.map(describe)].join('\n\n'));
}

interface Attached {
  readonly file: StoredFile;
  readonly text: string | undefined;
}

async function readAttached({ question, account }: Request, { files }: Sources): Promise<Attached[]> {
  const found = question.message.refer?.resourceIds.flatMap((id) => files.find(account, id) ?? []) ?? [];
  return Promise.all(found.map(async (file) => ({ file, text: await files.readText(account, file) })));
}

const linksOf = (attached: readonly Attached[]) => listed(attached.map(({ file }) => fileLink(file)));

/** "What does it say?" is answered by how each file begins. */
function begin({ file, text = '' }: Attached): string {
  const start = passageOf(sentencesOfFile(text.slice(0, 5000).replace(/^#{1,6}[ \t].*$/gm, '')), []);
  return start ? `${fileLink(file)} begins like this:\n\n> ${quote(start)}` : `There is nothing to read in ${fileLink(file)}.`;
}

/** The words of a follow-up with those of the question before, where its months and names take the place of others. */
function goOn(own: readonly string[], earlier: string): string[] {
  const names = own.filter((word) => /^\p{Lu}/u.test(word));
  const isReplaced = (word: string) => names.some((name) => isDateWord(name) === isDateWord(word));
  const earlierWords = wordsOf(earlier);
  const earlierNames = namesIn(earlierWords, earlier);
  const kept = earlierWords.filter((word) => !own.includes(word) && !(earlierNames.includes(word) && isReplaced(word)));
  return [...own, ...kept];
}

async function answerQuestion(request: Request, readable: readonly Attached[], sources: Sources, reply: Reply): Promise<void> {
  const { question, text, earlier } = request;
  const asked = sentencesOf(text).filter(isQuestion).join(' ');
  // What the message quotes says what "this" is.
  const own = [asked, question.message.refer?.quotedText ?? '', text].map(wordsOf).find(({ length }) => length > 0) ?? [];
  const words = earlier ? goOn(own, earlier) : own;
  if (words.length === 0) {
    const places = listed(
      SEARCHES.map(({ place }) => place),
      'or',
    );
    if (readable.length > 0) return reply.write(`${readable.map(begin).join('\n\n')}\n\nSay “Show me this file” to see all of it.`);
    return reply.write(`Ask me with a name, a place or a topic, and I’ll look for it in ${places}.`);
  }
  const searches = readable.length > 0 ? [searchFiles] : SEARCHES;
  return search({ ...request, words }, searches, sources, reply);
}

async function answer(sources: Sources, question: Question, reply: Reply): Promise<void> {
  const request = toRequest(sources, question);
  const { text, earlier } = request;
  for (const order of ORDERS) {
    if ((order.isMeant(text) || order.isMeant(earlier)) && (await order.carryOut(request, sources, reply))) return;
  }
  if (GREETING.test(text.trim())) return reply.write(WELCOME);
  if (THANKS.test(text.trim())) return reply.write('You’re welcome.');

  const attached = await readAttached(request, sources);
  const readable = attached.filter((each) => each.text !== undefined);
  const unreadable = attached.filter((each) => each.text === undefined);
  if (unreadable.length > 0) {
    await reply.write(`I’ve stored ${linksOf(unreadable)}, but I can’t read ${unreadable.length > 1 ? 'them' : 'it'} as text.`);
    if (readable.length === 0 && wordsOf(text).length === 0) return;
    await reply.write('\n\n');
  }
  if (sentencesOf(text).some(isQuestion)) return answerQuestion(request, readable, sources, reply);
  if (readable.length > 0) {
    return reply.write(`I’ve read ${linksOf(readable)}. Ask me about ${readable.length > 1 ? 'them' : 'it'} whenever you like.`);
  }
  await reply.write(
    `${TASK.test(text) ? 'I can’t do that for you, but it’s noted' : 'Noted'}. From now on, you can find this again by asking me about it.`,
  );
}

export const createAssistant = (sources: Sources): Assistant => ({
  isNote,
  answer: (question, reply) => answer(sources, question, reply),
});
