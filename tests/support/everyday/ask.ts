import { createAssistant } from '../../../service/assistant/assistant.ts';
import type { Chat } from '../../../service/chat/chats.ts';
import type { Card, Reply } from '../../../service/chat/reply.ts';
import type { ServiceContext } from '../../../service/context.ts';
import { ZONE } from './load-world.ts';

export interface Said {
  /** All that the user reads, also on cards. */
  readonly answer: string;
  readonly isNote: boolean;
}

/** What the user reads on a card. */
function readCard({ todos }: ServiceContext, account: number, card: Card): string {
  const { todo_id_strs = [] } = (card.dataSource ?? {}) as { todo_id_strs?: string[] };
  return [...todos.some(account, todo_id_strs).map(({ content }) => content), JSON.stringify(card)].join('\n');
}

/** Says something to the assistant, and waits for its answer. */
export async function ask(context: ServiceContext, chat: Chat, text: string): Promise<Said & { readonly cards: readonly Card[] }> {
  const { chats, store } = context;
  const message = chats.messages.add(chat, { role: 'user', text });
  const parts: string[] = [];
  const cards: Card[] = [];
  const reply: Reply = {
    signal: new AbortController().signal,
    write: async (part) => void parts.push(part),
    show: async () => {},
    add: async (card) => void cards.push(card),
    addBelow: (card) => void cards.push(card),
  };
  await createAssistant(context).answer({ chat, message, hiddenText: '', timezone: ZONE }, reply);
  const answer = [parts.join(''), ...cards.map((card) => readCard(context, chat.account, card))].join('\n');
  chats.messages.add(chat, { role: 'assistant', text: parts.join(''), cardsJson: cards.map((card) => JSON.stringify(card)) });
  const isNote = store.prepare('SELECT is_note FROM chat_message WHERE id = ?').pluck().get(message.id) === 1;
  return { answer, isNote, cards };
}
