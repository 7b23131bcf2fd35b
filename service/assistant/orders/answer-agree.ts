import { isOnlyTime } from '../../language/moments.ts';
import { equals } from '../../language/phrases.ts';
import { routineIn } from '../../routines/routine-card.ts';
import type { Order } from '../abilities.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { YES } from './answer-which.ts';
import { answerCard, type Deed, deedsOf, lastQuestion, openQuestions, TELL_LATER } from './ask-first.ts';
import { describeRoutine } from './ask-routine.ts';
import { movedTo } from './change-todos.ts';

/** What the user says to a card that asks whether an order was understood: that is as good as its buttons. */

const PLAIN_YES = equals('yes, yeah, yep, yup, yes do, yes do it/that, yes put/add it/that on, yes put/add it/that on my/the list');
/** Just behind a question, these mean the same. Later on, they may only take note of something else. */
const ALSO_YES =
  equals(`y, ya, ok, okay, ok do it/that, sure, sure do it/that, of course, right, that's right, correct, exactly, go ahead, please do,
  do it, do that, put/add it/that on, put/add it/that on my/the list`);
const THUMB = /^\s*(?:👍|👌|✅)\p{Emoji_Modifier}?\s*$/u;
const NO = equals('no, nope, nah, n, not really, not, do not, no do not, no leave it');

const isPlainYes = (text: string) => YES.test(text) || PLAIN_YES.test(text);
const saysYes = (text: string) => isPlainYes(text) || ALSO_YES.test(text) || THUMB.test(text);
/** "Okay, go ahead" */
const isYes = (text: string) => saysYes(text) || text.split(/[,.!]\s+/).every(saysYes);

/** How far back a question may be that is still answered. */
const STILL_ANSWERED = 10;

/** What becomes of a to-do where the user names another time instead of agreeing: it isn't done then, nor called otherwise. */
function withTime({ id, name, fields }: Deed, { account, now, timeZone, wanted }: Request, { todos }: Sources): Deed | undefined {
  const [todo] = id ? todos.some(account, [id]) : [];
  const { recurrence, deadline_at = todo?.deadline_at ?? null } = fields;
  const at = movedTo({ deadline_at }, wanted.sentence, now, timeZone);
  return at === undefined ? undefined : { ...(id && { id }), name, fields: { ...(recurrence && { recurrence }), deadline_at: at } };
}

/** "Yes", "no" or "No, at eight" */
export const answerAgree: Order = {
  takes: ({ want, sentence }, text) => isYes(text) || NO.test(text) || (want === 'change' && isOnlyTime(sentence)),
  carryOut: async (request, sources, reply) => {
    const { question, text } = request;
    const [last] = sources.chats.messages.recent(question.chat, 1, Number(question.message.id));
    // With a card, it was said of the to-do that this one shows.
    const isToldLater = last?.role === 'assistant' && last.text.endsWith(TELL_LATER) && last.cardsJson.length === 0;
    const card = lastQuestion(request, sources) ?? (isToldLater ? openQuestions(request, sources, STILL_ANSWERED)[0] : undefined);
    if (!card) return false;
    const isAnswer = isYes(text) || NO.test(text);
    const deeds = isAnswer ? deedsOf(card) : deedsOf(card).flatMap((deed) => withTime(deed, request, sources) ?? []);
    if (deeds.length === 0) return false;
    await answerCard({ ...card, deeds }, !NO.test(text), request, sources, reply);
    return true;
  },
};

/** The address of a link can hold a question mark, too. */
const QUESTION = /\?(?!\w)/;

/** "Yes", where something else was said since a card has asked. What may answer another question counts for none. */
export const answerEarlier: Order = {
  takes: (_, text) => isPlainYes(text) || NO.test(text),
  carryOut: async (request, sources, reply) => {
    const { question, text } = request;
    const [card, ...others] = openQuestions(request, sources, STILL_ANSWERED);
    if (!card) return false;
    const [last] = sources.chats.messages.recent(question.chat, 1, Number(question.message.id));
    if (others.length > 0 || (last && QUESTION.test([last.text, ...last.cardsJson].join(' ')))) {
      await reply.write('I can’t tell which question you mean. Press “Yes” or “No” in its card.');
      return true;
    }
    await answerCard(card, !NO.test(text), request, sources, reply);
    return true;
  },
};

/** "Yes", where a card offers a routine: that is as good as its "Create". */
export const agreeToCreate: Order = {
  takes: (_, text) => isYes(text),
  carryOut: async (request, { chats, routines }, reply) => {
    const { question, account } = request;
    const [last] = chats.messages.recent(question.chat, 1, Number(question.message.id));
    const [id, ...others] = last?.role === 'assistant' ? last.cardsJson.flatMap((card) => routineIn(card) ?? []) : [];
    if (!id || others.length > 0 || routines.find(account, id)?.status !== 'draft') return false;
    const routine = routines.setStatus(account, id, 'active');
    if (routine) await reply.write(describeRoutine(routine, request));
    return routine !== undefined;
  },
};
