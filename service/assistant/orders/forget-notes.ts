import type { Reply } from '../../chat/reply.ts';
import { withRelated, wordsIn } from '../../language/language.ts';
import { listed, shorten } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import type { Request, Sources } from '../searches/searches.ts';
import type { CardQuestion } from './card-questions.ts';
import type { Aim } from './read-aim.ts';

const LIMIT = 30;
const MOST_OFFERED = 10;
const LONGEST_LABEL = 200;

/** "Forget the wifi password": a card shows what the user told and asks. The message itself stays in its chat. Answers false where nothing fits. */
export async function askToForget(
  aim: Aim,
  { account, question: { chat, message } }: Request,
  { chats }: Sources,
  reply: Reply,
): Promise<boolean> {
  // "What I said about the report was rude, so please forget it."
  const words = aim.words.length > 0 ? aim.words : aim.beside;
  // "Forget what I said" is about the last thing that the user told here.
  const last = chats.messages.notes(account, 1).filter(({ chatId }) => Number(chatId) === chat.id);
  const found =
    words.length === 0
      ? last
      : chats.messages.search(account, withRelated(words), LIMIT).filter(({ messageId }) => messageId !== message.id);
  const count = (text: string) => wordsIn(text, words).length;
  const most = Math.max(0, ...found.map(({ text }) => count(text)));
  if (found.length === 0 || most < words.length / 2) return false;
  const notes = found.filter(({ text }) => count(text) === most).toSorted((a, b) => b.createdAt - a.createdAt);
  const [first, ...others] = notes;
  const headline = others.length > 0 ? 'Which of these shall I forget?' : 'Shall I forget this?';
  const options = notes.slice(0, MOST_OFFERED).map(({ messageId, text }) => ({ id: messageId, label: shorten(text, LONGEST_LABEL) }));
  await reply.add({
    cardId: `forget-${message.id}`,
    type: 'GenericCard',
    shell: { headline, ...(others.length === 0 && { subline: first?.text }) },
    ...(others.length > 0 && { form: { fields: [{ id: 'note', label: headline, mode: 'multi', required: true, options }] } }),
    cta: { buttons: [{ label: 'Forget', action: 'forget-note' }] },
    note: first?.messageId,
  });
  await reply.write('Once you’ve pressed “Forget”, no search finds it any more. Your message stays in its chat.');
  return true;
}

export const forgetQuestion: CardQuestion = {
  action: 'forget-note',
  answer:
    ({ account, card, form }, { chats }) =>
    () => {
      const chosen = [form.note ?? String(card.note)].flat().map((choice) => (typeof choice === 'string' ? choice : choice.id));
      const forgotten = chosen.flatMap((id) => chats.messages.forget(account, id) ?? []);
      if (forgotten.length === 0) return 'I had forgotten that already.';
      return `I’ve forgotten ${listed(forgotten.map((text) => `“${plain(shorten(text, LONGEST_LABEL))}”`))}.`;
    },
};
