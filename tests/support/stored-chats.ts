import type { ChatMessage } from '../../common/services/chat/chat.ts';
import { Accounts } from '../../service/accounts/accounts.ts';
import { Broker } from '../../service/broker.ts';
import { type Chat, Chats } from '../../service/chat/chats.ts';
import { Banners } from '../../service/events/banners.ts';
import { AccountLanguages } from '../../service/i18n/spoken-language.ts';
import { openStore } from '../../service/store.ts';
import { Todos } from '../../service/todos/todos.ts';
import type { Journey } from './journey.ts';

/** Writes chats of the first account into the service's data, as if they had been there for long. The service starts anew for it. */
async function store(journey: Journey, fill: (chats: Chats, todos: Todos) => void): Promise<void> {
  await journey.service.kill();
  const data = openStore(journey.home.serviceData);
  const broker = new Broker(data, () => {});
  const chats = new Chats(data, broker);
  const todos = new Todos(data, broker, new Banners(broker, new Accounts(data)), new AccountLanguages(data));
  broker.commit(() => fill(chats, todos));
  data.close();
  await journey.restartService();
}

const create = (chats: Chats, title: string): Chat => chats.create(1, { type: 'main_chat', title, isListed: true });

/** The first message is "Message 1.". */
export const storeLongChat = (journey: Journey, title: string, length: number): Promise<void> =>
  store(journey, (chats) => {
    const chat = create(chats, title);
    for (let each = 1; each <= length; each++) chats.messages.add(chat, { role: 'user', text: `Message ${each}.` }, true);
  });

export const storeManyChats = (journey: Journey, count: number): Promise<void> =>
  store(journey, (chats) => {
    for (let each = 1; each <= count; each++) create(chats, `Chat ${each}`);
  });

/** Each chat under its title. */
export const storeConversations = (
  journey: Journey,
  conversations: Readonly<Record<string, readonly Partial<ChatMessage>[]>>,
): Promise<void> =>
  store(journey, (chats) => {
    for (const [title, messages] of Object.entries(conversations)) {
      const chat = create(chats, title);
      for (const message of messages) chats.messages.add(chat, message);
    }
  });

/** Their ids count from 1. */
export const storeTodos = (journey: Journey, count: number): Promise<void> =>
  store(journey, (_, todos) => {
    for (let each = 1; each <= count; each++) todos.create(1, { content: `Errand ${each}` });
  });
