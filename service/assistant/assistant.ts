import type { ChatMessage } from '../../common/services/chat/chat.ts';
import type { Assistant, Question, Reply } from '../chat/reply.ts';
import { isFollowUp, isQuestion, wordsOf } from '../language/language.ts';
import { asMeant } from '../language/typing.ts';
import { listed } from '../language/wording.ts';
import { ORDERS, type Request, type Sources } from './abilities.ts';
import { type Attached, answerQuestion } from './answer-question.ts';
import { answerForRoutine } from './ask-routine.ts';
import { fileLink, unreadable } from './links.ts';
import { readWishes } from './read-wishes.ts';
import { chosenSkill, withoutCommand } from './skills.ts';
import { answerSmallTalk } from './small-talk.ts';
import { tellOutputs } from './tell-outputs.ts';
import { readWanted, type Wanted } from './wanted.ts';

/**
 * The assistant behind the chat. It has no model that writes: it finds what the user has told Zelu, says where that
 * stands, and does what it is plainly asked for. Whatever it answers is quoted, or said by the code below.
 */

const DAMAGED =
  'I can’t search now: the index of what you have is damaged. Nothing is lost. Start Zelu again, which builds the index anew, and then tell me this once more.';

/** How many messages back the question may be that a short one goes on with. */
const LAST_MESSAGES = 20;

/** "And eggs", after something was put on the list. */
const MORE = /^(?:oh,? )?(?:and|also|plus|und|auch)(?: also)? (?<task>[^?]{1,80}?)(?: too| as well|,? please)?[.!]*$/iu;

/** What an earlier message asked for that may go on, and is no order. */
const CONTINUED: ReadonlySet<Wanted['want']> = new Set<Wanted['want']>(['find', 'list', 'open']);

async function toRequest({ chats, reader }: Sources, question: Question): Promise<Request> {
  const { chat, message, timezone } = question;
  const request = { question, account: chat.account, text: asMeant(message.text), now: message.createAt, timeZone: timezone };
  const more = MORE.exec(message.text)?.groups?.task;
  const last = more && chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).find(({ role }) => role === 'user');
  const isMore = last && readWishes(last.text).wishes.length > 0;
  const wanted = await readWanted(isMore ? `Add ${more} to my to-dos` : message.text, reader);
  if (!isFollowUp(message.text)) return { ...request, wanted, earlier: '' };
  const isAsked = ({ role, text }: ChatMessage) => role === 'user' && !isFollowUp(text);
  for (const { text } of chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).filter(isAsked)) {
    const before = await readWanted(text, reader);
    if (isQuestion(before.sentence) || CONTINUED.has(before.want)) return { ...request, wanted, earlier: text, continued: before };
  }
  return { ...request, wanted, earlier: '' };
}

async function readAttached({ question, account }: Request, { files }: Sources): Promise<Attached[]> {
  const found = question.message.refer?.resourceIds.flatMap((id) => files.find(account, id) ?? []) ?? [];
  return Promise.all(found.map(async (file) => ({ file, text: await files.readText(account, file) })));
}

const linksOf = (attached: readonly Attached[]) => listed(attached.map(({ file }) => fileLink(file)));

/** Has the first ability do it that takes the request and can. */
async function carryOut(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { wanted, text, continued, earlier } = request;
  for (const order of ORDERS) {
    const isMeant = order.takes(wanted, text) || (order.goesOn === true && continued !== undefined && order.takes(continued, earlier));
    if (isMeant && (await order.carryOut(request, sources, reply))) return true;
  }
  return false;
}

async function answer(sources: Sources, question: Question, reply: Reply): Promise<void> {
  const request = await toRequest(sources, question);
  const { text, wanted } = request;
  const skill = chosenSkill(question.message.refer);
  if (skill) return skill.carryOut({ ...request, text: withoutCommand(text, skill) }, sources, reply);
  const isCarriedOut = await carryOut(request, sources, reply);
  // What could be done was no statement, however it was put.
  if (wanted.isNote && !(isCarriedOut && wanted.want === 'tell')) sources.chats.messages.remember(question.message);
  if (isCarriedOut) return;
  if (await tellOutputs(request, sources, reply)) return;
  const routineAnswer = answerForRoutine(request, sources);
  if (routineAnswer) return reply.write(routineAnswer);

  const attached = await readAttached(request, sources);
  const readable = attached.filter((each) => each.text !== undefined);
  const others = attached.filter((each) => each.text === undefined);
  if (others.length > 0) {
    await reply.write(others.map(({ file }) => `I’ve stored ${fileLink(file)}, but ${unreadable(file)}.`).join(' '));
    if (readable.length === 0 && wordsOf(text).length === 0) return;
    await reply.write('\n\n');
  }
  if (wanted.want !== 'tell' && wanted.want !== 'chat') return answerQuestion(request, readable, sources, reply);
  if (readable.length > 0) {
    return reply.write(`I’ve read ${linksOf(readable)}. Ask me about ${readable.length > 1 ? 'them' : 'it'} whenever you like.`);
  }
  if (text.trim() === '') return reply.write('Ask me something, or tell me what you want to find again.');
  if (wanted.want === 'chat') return reply.write(answerSmallTalk(text));
  await reply.write('Noted. From now on, you can find this again by asking me about it.');
}

export const createAssistant = (sources: Sources): Assistant => ({
  answer: async (question, reply) => {
    try {
      await answer(sources, question, reply);
    } catch (failure) {
      if (!sources.searchIndexes.isDamage(failure)) throw failure;
      await reply.write(DAMAGED);
    }
  },
});
