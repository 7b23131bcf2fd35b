import type { Note } from '../../chat/messages.ts';
import type { Reply } from '../../chat/reply.ts';
import { namesIn, sentencesOf, withRelated, wordsIn } from '../../language/language.ts';
import { listed, shorten } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import type { Request, Sources } from '../searches/searches.ts';
import type { CardQuestion } from './card-questions.ts';
import type { Aim } from './read-aim.ts';

const LIMIT = 30;
const MOST_OFFERED = 10;
const LONGEST_LABEL = 200;

/** Something that the user told: a message, or one line of "About you". */
interface Told {
  /** "message/12" or "fact/3"; several where the same was told more than once. */
  readonly id: string;
  readonly text: string;
  /** In seconds. */
  readonly date: number;
  /** Whether a message of a chat has told it. */
  readonly isSaid: boolean;
}

type Memory = Pick<Sources, 'chats' | 'aboutYou'>;

const toTold = ({ messageId, text, createdAt }: Note): Told => ({ id: `message/${messageId}`, text, date: createdAt, isSaid: true });

/** A message of which "About you" has each sentence is forgotten line by line, and any other one as a whole. */
function findTold(account: number, words: readonly string[], asking: string, { chats, aboutYou }: Memory): Told[] {
  const facts = aboutYou.facts(account);
  const isInLines = (message: string) =>
    facts.filter((fact) => fact.message === message).length >= sentencesOf(chats.messages.note(account, message) ?? '').length;
  const notes = chats.messages
    .search(account, withRelated(words), LIMIT)
    .filter(({ messageId }) => messageId !== asking && !isInLines(messageId))
    .map(toTold);
  const lines = facts
    .filter(({ text, message }) => wordsIn(text, words).length > 0 && (message === '' || isInLines(message)))
    .map(({ id, text, date, message }) => ({ id: `fact/${id}`, text, date, isSaid: message !== '' }));
  return [...notes, ...lines];
}

/** The same words are shown once, and forgotten wherever they stand. */
function eachOnce(told: readonly Told[]): Told[] {
  const found = new Map<string, Told>();
  for (const each of told.toSorted((one, other) => other.date - one.date)) {
    const same = found.get(each.text);
    found.set(each.text, same ? { ...same, id: `${same.id} ${each.id}`, isSaid: same.isSaid || each.isSaid } : each);
  }
  return [...found.values()];
}

/** "Forget the wifi password": a card shows what the user told and asks. Answers false where nothing fits. */
export async function askToForget(
  aim: Aim,
  { account, question: { chat, message }, wanted }: Request,
  sources: Memory,
  reply: Reply,
): Promise<boolean> {
  // "What I said about the report was rude, so please forget it."
  const words = aim.words.length > 0 ? aim.words : aim.beside;
  // "Forget what I said" is about the last thing that the user told here.
  const last = sources.chats.messages.notes(account, 1).filter(({ chatId }) => Number(chatId) === chat.id);
  const found = words.length === 0 ? last.map(toTold) : findTold(account, words, message.id, sources);
  const names = namesIn(words, wanted.sentence);
  const count = (text: string) => (wordsIn(text, names, false).length < names.length ? 0 : wordsIn(text, words).length);
  const most = Math.max(0, ...found.map(({ text }) => count(text)));
  if (found.length === 0 || most < words.length / 2) return false;
  const notes = eachOnce(found.filter(({ text }) => count(text) === most));
  const [first, ...others] = notes;
  const headline = others.length > 0 ? 'Which of these shall I forget?' : 'Shall I forget this?';
  const options = notes.slice(0, MOST_OFFERED).map(({ id, text }) => ({ id, label: shorten(text, LONGEST_LABEL) }));
  await reply.add({
    cardId: `forget-${message.id}`,
    type: 'GenericCard',
    shell: { headline, ...(others.length === 0 && { subline: first?.text }) },
    ...(others.length > 0 && { form: { fields: [{ id: 'note', label: headline, mode: 'multi', required: true, options }] } }),
    cta: { buttons: [{ label: 'Forget', action: 'forget-note' }] },
    note: first?.id,
  });
  const stays = notes.some(({ isSaid }) => isSaid) ? ' Your message stays in its chat.' : '';
  await reply.write(`Once you’ve pressed “Forget”, no search finds it any more.${stays}`);
  return true;
}

/** Answers what it was. */
function forget(account: number, told: string, { chats, aboutYou }: Memory): string | undefined {
  // Cards from before there were lines name a message alone.
  const [kind, id = kind] = told.split('/');
  if (kind !== 'fact') {
    aboutYou.forgetMessages(account, (message) => message === id);
    return chats.messages.forget(account, id ?? '');
  }
  const fact = aboutYou.facts(account).find((each) => String(each.id) === id);
  if (!fact) return undefined;
  aboutYou.forgetFact(account, fact.id);
  // Its other lines stay.
  if (fact.message) chats.messages.forget(account, fact.message);
  return fact.text;
}

export const forgetQuestion: CardQuestion = {
  action: 'forget-note',
  answer:
    ({ account, card, form }, sources) =>
    () => {
      const chosen = [form.note ?? String(card.note)].flat().map((choice) => (typeof choice === 'string' ? choice : choice.id));
      const forgotten = chosen.flatMap((same) => same.split(' ').flatMap((id) => forget(account, id, sources) ?? []));
      if (forgotten.length === 0) return 'I had forgotten that already.';
      return `I’ve forgotten ${listed([...new Set(forgotten)].map((text) => `“${plain(shorten(text, LONGEST_LABEL))}”`))}.`;
    },
};
