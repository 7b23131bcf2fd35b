import { object } from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer } from '../input.ts';

/** Tells what kind of chat an id names, for whoever wants to open it. */
export function chatDetail({ agent, chats }: ServiceContext): void {
  agent.on('POST /agent/chat-detail', object({ chat_id: integer }), ({ account, body }) => {
    const chat = chats.find(account, body.chat_id);
    if (!chat) throw new ApiFailure(NOT_FOUND, 'there is no such chat');
    return { chat_id: chat.id, chat_type: chat.type, title: chat.title };
  });
}
