import type { ChatMessage, ChatMessageReference } from '../../common/services/chat/chat.ts';
import type { Assistant, Question, Reply } from '../chat/reply.ts';
import { isFollowUp, isQuestion, sentencesOf, wordsOf } from '../language/language.ts';
import { listed } from '../language/wording.ts';
import { ORDERS, type Request, type Sources } from './abilities.ts';
import { type Attached, answerQuestion } from './answer-question.ts';
import { answerForRoutine } from './ask-routine.ts';
import { fileLink, unreadable } from './links.ts';
import { chosenSkill, withoutCommand } from './skills.ts';
import { readWishes } from './take-todos.ts';
import { tellOutputs } from './tell-outputs.ts';

/**
 * The assistant behind the chat. It has no model: it finds what the user has told Zelu, says where that stands, and
 * does what it is plainly asked for. Whatever it answers is quoted, or said by the code below.
 */

const GREETING =
  /^(?:(?:hi|hello|hey|hallo|moin|servus|good (?:morning|afternoon|evening|day)|guten (?:morgen|tag|abend)|how are you|wie geht(?:['’]s| es dir)|zelu|there|again|who are you|what can you do|(?:can you )?help(?: me)?|hilfe|was kannst du)[\s,.!?]*)+$/iu;
const REACTION =
  /^(?:(?:ok(?:ay)?|yes|yep|no|nope|sure|fine|alright|got it|ja|nein|gut|great|perfect|super|cool|many|vielen|thanks?(?: you)?|thx|danke(?: schön)?|zelu|a lot|so much|very much|\p{Extended_Pictographic}\p{M}*)[\s,.!]*)+$/iu;
/** What only somebody with a mind of their own could do. */
const TASK =
  /^\s*(?:please |bitte )?(?:write|draft|send|book|translate|summari[sz]e|schedule|explain|calculate|delete|remove|cancel|change|mark|remind|schreibe?|übersetze?|buche?)\s/iu;
const WELCOME = 'Hello! Tell me what you want to find again, ask me about it later, or say “Remind me to call Anna tomorrow at 10”.';

/** One word alone tells nothing: it asks for what there is about it. */
const KEYWORD = /^\s*[\p{L}-]+\s*$/u;

const isSmallTalk = (text: string) => GREETING.test(text.trim()) || REACTION.test(text.trim());
const tells = (sentence: string) => !isQuestion(sentence) && !isSmallTalk(sentence);

/** Whether a text tells something that a later question may ask for. Orders and questions don't. */
function isNote(text: string, refer?: ChatMessageReference): boolean {
  if (chosenSkill(refer) || isSmallTalk(text) || KEYWORD.test(text)) return false;
  const { wishes, before } = readWishes(text);
  if (wishes.length === 0 && ORDERS.some((order) => order.isMeant(text))) return false;
  return before.some(tells);
}

/** How many messages back the question may be that a short one goes on with. */
const LAST_MESSAGES = 20;

function toRequest({ chats }: Sources, question: Question): Request {
  const { chat, message, timezone } = question;
  const isAsked = ({ role, text }: ChatMessage) =>
    role === 'user' && isQuestion(text) && !isFollowUp(text) && !ORDERS.some((order) => !order.goesOn && order.isMeant(text));
  const before = isFollowUp(message.text) ? chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)) : [];
  const earlier = before.find(isAsked)?.text ?? '';
  return { question, account: chat.account, text: message.text, earlier, now: message.createAt, timeZone: timezone };
}

async function readAttached({ question, account }: Request, { files }: Sources): Promise<Attached[]> {
  const found = question.message.refer?.resourceIds.flatMap((id) => files.find(account, id) ?? []) ?? [];
  return Promise.all(found.map(async (file) => ({ file, text: await files.readText(account, file) })));
}

const linksOf = (attached: readonly Attached[]) => listed(attached.map(({ file }) => fileLink(file)));

async function answer(sources: Sources, question: Question, reply: Reply): Promise<void> {
  const request = toRequest(sources, question);
  const { text, earlier } = request;
  const skill = chosenSkill(question.message.refer);
  if (skill) return skill.carryOut({ ...request, text: withoutCommand(text, skill) }, sources, reply);
  for (const order of ORDERS) {
    if ((order.isMeant(text) || order.isMeant(earlier)) && (await order.carryOut(request, sources, reply))) return;
  }
  if (await tellOutputs(request, sources, reply)) return;
  const routineAnswer = answerForRoutine(request, sources);
  if (routineAnswer) return reply.write(routineAnswer);
  if (GREETING.test(text.trim())) return reply.write(WELCOME);
  if (REACTION.test(text.trim())) return reply.write(/thank|thx|danke/i.test(text) ? 'You’re welcome.' : 'All right.');

  const attached = await readAttached(request, sources);
  const readable = attached.filter((each) => each.text !== undefined);
  const others = attached.filter((each) => each.text === undefined);
  if (others.length > 0) {
    await reply.write(others.map(({ file }) => `I’ve stored ${fileLink(file)}, but ${unreadable(file)}.`).join(' '));
    if (readable.length === 0 && wordsOf(text).length === 0) return;
    await reply.write('\n\n');
  }
  if (text.trim() !== '' && (sentencesOf(text).some(isQuestion) || !isNote(text))) {
    return answerQuestion(request, readable, sources, reply);
  }
  if (readable.length > 0) {
    return reply.write(`I’ve read ${linksOf(readable)}. Ask me about ${readable.length > 1 ? 'them' : 'it'} whenever you like.`);
  }
  if (text.trim() === '') return reply.write('Ask me something, or tell me what you want to find again.');
  await reply.write(
    `${TASK.test(text) ? 'I can’t do that for you, but it’s noted' : 'Noted'}. From now on, you can find this again by asking me about it.`,
  );
}

export const createAssistant = (sources: Sources): Assistant => ({
  isNote,
  answer: (question, reply) => answer(sources, question, reply),
});
