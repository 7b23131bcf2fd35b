import type { ChatMessage } from '../../common/services/chat/chat.ts';
import { Broker } from '../../service/broker.ts';
import { Chats } from '../../service/chat/chats.ts';
import { openStore } from '../../service/store.ts';
import type { TestHome } from './application.ts';

/** Leaves chats, each under its title, in the data of a service that doesn't run. They are its first user's. */
export function addChats({ serviceData }: TestHome, contents: Readonly<Record<string, readonly Partial<ChatMessage>[]>>): void {
  const store = openStore(serviceData);
  const broker = new Broker(store, () => {});
  const chats = new Chats(store, broker);
  broker.commit(() => {
    for (const [title, messages] of Object.entries(contents)) {
      const chat = chats.create(1, { type: 'main_chat', title, isListed: true });
      for (const message of messages) chats.messages.add(chat, message, message.role === 'user');
    }
  });
  store.close();
}
