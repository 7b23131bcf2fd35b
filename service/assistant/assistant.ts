import type { ChatMessage, ChatMessageReference } from '../../common/services/chat/chat.ts';
import type { Assistant, Card, Question, Reply } from '../chat/reply.ts';
import type { StoredFile } from '../files/files.ts';
import { isAsking, isFollowUp, isQuestion, wordsOf } from '../language/language.ts';
import { asMeant } from '../language/typing.ts';
import { listed } from '../language/wording.ts';
import { splitPasted } from '../memory/own-words.ts';
import { isOnlyToKeep } from '../memory/personal-facts.ts';
import { ANSWERS, ORDERS } from './abilities.ts';
import { type Attached, answerQuestion } from './answers/answer-question.ts';
import { tellHomeItem, tellUnanswered } from './answers/tell-home-item.ts';
import { tellInsight } from './answers/tell-insight.ts';
import { tellOutputs } from './answers/tell-outputs.ts';
import { tellTask } from './answers/tell-task.ts';
import { showTopic, tellTopic } from './answers/tell-topic.ts';
import { asksForText } from './asks-for-text.ts';
import { inShort, withName } from './in-tone.ts';
import { fileLink, unreadable } from './links.ts';
import { areApart, kindOf, withKind } from './message-kinds/with-kind.ts';
import { answerForRoutine } from './orders/ask-routine.ts';
import { createRoutine } from './orders/create-routine.ts';
import { discussSkill, runSkill } from './orders/discuss-skill.ts';
import { hasMarkedPassages } from './orders/edit-passages.ts';
import { prepareAskedMeeting, prepareNamedMeeting } from './orders/prepare-meeting.ts';
import { readWishes } from './orders/read-wishes.ts';
import { refuseBeyond } from './orders/refuse.ts';
import { textRequest, writeText } from './orders/write-text.ts';
import { asksForDeed, type OwnRequests, ownRequests } from './own-requests.ts';
import type { Request, Sources } from './searches/searches.ts';
import { chosenSkill, discussedSkill } from './skills.ts';
import { answerSmallTalk, NOT_OWN, noted } from './small-talk.ts';
import { withSpelling } from './spelling.ts';
import { readWanted, type Wanted } from './wanted.ts';

/**
 * The assistant behind the chat. It has no model that writes: it finds what the user has told Zelu, says where that
 * stands, and does what it is plainly asked for. Whatever it answers is quoted, or said by the code below.
 */

const DAMAGED =
  'I can’t search now: the index of what you have is damaged, and is being built anew. Nothing is lost. Tell me this once more in a moment.';

/** How many messages back the question may be that a short one goes on with. */
const LAST_MESSAGES = 20;
/** Of so many files, each can be asked for by its name. */
const LAST_FILES = 500;

/** "And eggs", after something was put on the list. */
const MORE = /^(?:oh,? )?(?:and|also|plus|und|auch)(?: also)? (?<task>[^?]{1,80}?)(?: too| as well|,? please)?[.!]*$/iu;

/** "And make it weekly" is no other thing. */
const CHANGES: ReadonlySet<Wanted['want']> = new Set<Wanted['want']>(['change', 'finish', 'remove', 'add']);

/** What an earlier message asked for that may go on, and is no order. */
const CONTINUED: ReadonlySet<Wanted['want']> = new Set<Wanted['want']>(['find', 'list', 'open']);

/** What is to be done or kept stays as the user has written it. */
const OWN_WORDS: ReadonlySet<Wanted['want']> = new Set<Wanted['want']>(['add', 'do', 'tell', 'chat']);

/** They come along with what is copied from elsewhere, and nobody sees them. */
const UNSEEN = /(?!\s)\p{Cc}/gu;

/** "So you know what's going on: …" asks whether Zelu knows anything as little as "By the way" does. */
const ANNOUNCED = /^(?:just |only )?so (?:that )?you (?:know|are aware|understand)(?: [^:.!?,;]{1,40})?[:,;] (?=\S)/iu;

/** Its text goes by rules of its own. */
const isForSkill = (refer: ChatMessageReference | undefined): boolean =>
  chosenSkill(refer) !== undefined || Boolean(refer?.skillEditId && discussedSkill(refer));

async function readText(
  sources: Sources,
  { chat, message, timezone }: Question,
  asked: string,
  isWhole: boolean,
): Promise<Pick<Request, 'text' | 'wanted'>> {
  const { chats, reader } = sources;
  const wanted = await readWanted(asked, reader);
  const more = MORE.exec(asked)?.groups?.task;
  const last = more && chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).find(({ role }) => role === 'user');
  if (last && !CHANGES.has(wanted.want) && readWishes(last.text).wishes.length > 0) {
    return { text: asked, wanted: await readWanted(`Add ${more} to my to-dos`, reader) };
  }
  const isOwn =
    OWN_WORDS.has(wanted.want) || isForSkill(message.refer) || (sources.model !== undefined && asksForText(asked) !== undefined);
  const text = isOwn ? asked : await withSpelling(asked, chat.account, sources);
  const spelled = text === asked ? wanted : await readWanted(text, reader);
  // There, "Take a break until Monday" is said to the routine. The one for to-dos takes what is to be done.
  const isToRoutine = chat.routine_id && !sources.routines.find(chat.account, chat.routine_id)?.isBuiltin;
  const kind = isToRoutine ? undefined : await kindOf(isWhole ? message.text : text, chat.account, sources);
  const by = { account: chat.account, now: message.createAt, timeZone: timezone };
  return { text, wanted: await withKind(text, spelled, kind, by, sources) };
}

/** Whose words a request is in. */
interface Source extends Omit<OwnRequests, 'texts'> {
  /** The message asks for nothing else. */
  readonly isWhole: boolean;
}

async function toRequest(sources: Sources, question: Question, asked: string, { pasted, foreign, isWhole }: Source): Promise<Request> {
  const { chats, reader, tones } = sources;
  const { chat, message, timezone } = question;
  const { text, wanted } = foreign ? { text: asked, wanted: foreign } : await readText(sources, question, asked, isWhole);
  const { isShort } = tones.mannerFor(chat.account);
  const request = { question, account: chat.account, text, pasted, now: message.createAt, timeZone: timezone, isShort };
  if (!isFollowUp(text)) return { ...request, wanted, earlier: '' };
  const isAsked = ({ role, text }: ChatMessage) => role === 'user' && !isFollowUp(text);
  for (const before of chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).filter(isAsked)) {
    const continued = await readWanted(await asMeant(before.text, reader), reader);
    if (isQuestion(continued.sentence) || CONTINUED.has(continued.want)) return { ...request, wanted, earlier: before.text, continued };
  }
  return { ...request, wanted, earlier: '' };
}

/** "What does plan.pdf say?" is asked about that file alone, like "What does it say?" about one that comes with the question. */
function askedByName(text: string, account: number, { files }: Sources): StoredFile | undefined {
  const asked = text.toLowerCase();
  return files.recent(account, LAST_FILES).find(({ name }) => {
    const parts = asked.split(name.toLowerCase());
    return parts.length > 1 && wordsOf(parts.join('it')).length === 0;
  });
}

async function readAttached({ question, account }: Request, { files }: Sources, named?: StoredFile): Promise<Attached[]> {
  const attached = question.message.refer?.resourceIds.flatMap((id) => files.find(account, id) ?? []) ?? [];
  const found = attached.length === 0 && named ? [named] : attached;
  return Promise.all(found.map(async (file) => ({ file, text: await files.readText(account, file) })));
}

const linksOf = (attached: readonly Attached[]) => listed(attached.map(({ file }) => fileLink(file)));

async function answerRequest(sources: Sources, question: Question, asked: string, source: Source, reply: Reply): Promise<void> {
  let request = await toRequest(sources, question, asked, source);
  const { text, wanted, continued } = request;
  const isForeign = source.foreign !== undefined;
  const isOnPage = sources.aboutYou.hasFrom(request.account, question.message.id);
  // "Sorry, I mean gluten" changes no to-do: what is kept by now needs no order.
  const isDone =
    (isOnlyToKeep(text) && wanted.want !== 'add') ||
    (!isAsking(text) && sources.aboutYou.isCorrectedBy(request.account, question.message.id));
  if (isOnPage && !isForeign && isDone) return reply.write(request.isShort ? inShort(noted(text, true)) : noted(text, true));
  for (const tell of [runSkill, discussSkill, tellTask, tellHomeItem, tellInsight, tellTopic, prepareAskedMeeting])
    if (await tell(request, sources, reply)) return;
  const isChosen = wanted.aim?.chosen !== undefined;
  if (!isForeign && !isChosen && ((await writeText(request, sources, reply)) || (await refuseBeyond(request, sources, reply)))) return;
  for (const order of isForeign ? ANSWERS : ORDERS) {
    const isMeant =
      order.takes(wanted, text, question.message.refer) ||
      (order.goesOn === true && continued !== undefined && order.takes(continued, request.earlier));
    if (isMeant && (await order.carryOut(request, sources, reply))) return;
  }
  // What an order was carried out for is none.
  if (wanted.isNote) sources.chats.messages.remember(question.message);
  if (await tellOutputs(request, sources, reply)) return;
  const routineAnswer = answerForRoutine(request, sources);
  if (routineAnswer) return reply.write(routineAnswer);

  const isTold = wanted.want === 'tell' || wanted.want === 'chat' || (wanted.isTold && !isQuestion(text));
  const named = isTold ? undefined : askedByName(text, request.account, sources);
  if (named) request = { ...request, text: 'What does it say?' };
  const attached = await readAttached(request, sources, named);
  const readable = attached.filter((each) => each.text !== undefined);
  const others = attached.filter((each) => each.text === undefined);
  if (others.length > 0) {
    await reply.write(others.map(({ file }) => `I’ve stored ${fileLink(file)}, but ${unreadable(file, sources.files)}.`).join(' '));
    if (readable.length === 0 && wordsOf(request.text).length === 0) return;
    await reply.write('\n\n');
  }
  if (!isTold) {
    await showTopic(request, sources, reply);
    return answerQuestion(request, readable, sources, reply);
  }
  if (readable.length > 0) {
    return reply.write(`I’ve read ${linksOf(readable)}. Ask me about ${readable.length > 1 ? 'them' : 'it'} whenever you like.`);
  }
  if (text.trim() === '') return reply.write('Ask me something, or tell me what you want to find again.');
  const isUndone = isForeign && (await asksForDeed(text, sources.reader));
  const said = wanted.isNote || isOnPage ? [noted(text, isOnPage), isUndone && NOT_OWN].filter(Boolean).join(' ') : answerSmallTalk(text);
  await reply.write(request.isShort ? inShort(said) : said);
}

/** A message can ask for several things, of which each gets an answer with cards of its own. */
async function answer(sources: Sources, question: Question, reply: Reply): Promise<void> {
  const { refer } = question.message;
  if (await tellUnanswered(question, sources, reply)) return;
  if (await prepareNamedMeeting(question, sources, reply)) return;
  const writer = sources.identity.accounts.profile(question.chat.account);
  // No routine is offered for what somebody else's mail asks for.
  const isAboutRoutine = question.hiddenText !== '' || sources.routineEntryPoints.find(question.chat) !== undefined;
  const isPasted = !isAboutRoutine && splitPasted(question.message.text, writer).pasted !== '';
  const written = isPasted ? question.message.text : await createRoutine(question, sources, reply);
  if (written === undefined) return;
  const text = written.replace(UNSEEN, '').replace(ANNOUNCED, '');
  const isOne = isForSkill(refer) || hasMarkedPassages(refer);
  const meant = isOne ? text : await asMeant(text, sources.reader);
  const { texts, ...own }: OwnRequests = isOne
    ? { texts: [text] }
    : ((await textRequest(text, writer, sources)) ?? (await ownRequests(meant, writer, sources.reader)));
  const isSplit = texts.length > 1 && (own.pasted || (await areApart(meant, texts, question.chat.account, sources)));
  const [first = '', ...others] = isSplit || texts.length < 2 ? texts : [meant];
  // "3" may have chosen what was offered.
  const isWritten = written === question.message.text;
  const source = { ...own, isWhole: isWritten && others.length === 0 && !own.pasted };
  await answerRequest(sources, question, first, source, reply);
  for (const [at, asked] of others.entries()) {
    const own = (card: Card): Card => ({ ...card, cardId: `${card.cardId}-also${at + 1}` });
    await reply.write('\n\n');
    await answerRequest(sources, question, asked, source, {
      signal: reply.signal,
      write: (part, isInTone) => reply.write(part, isInTone),
      show: (tool) => reply.show(tool),
      add: (card) => reply.add(own(card)),
      addBelow: (card) => reply.addBelow(own(card)),
    });
  }
}

export const createAssistant = (sources: Sources): Assistant => ({
  answer: async (question, reply) => {
    try {
      await answer(sources, question, withName(sources.tones.mannerFor(question.chat.account).name, reply));
    } catch (failure) {
      if (!sources.searchIndexes.isDamage(failure)) throw failure;
      await reply.write(DAMAGED);
    }
  },
});
