import type { ChatSessionSummary } from '../chat/chat-sidebar.ts';

/** The chat in which a routine reports. The first who asks for it creates it. */
export async function routineChatId(routineId: string, sessions: readonly ChatSessionSummary[]): Promise<number> {
  const listed = sessions.find(({ chatType, routine }) => chatType === 'routine_chat' && routine?.id === routineId);
  if (listed) return listed.chatId;
  const created = await window.zelu?.chat.createSession({ chatType: 'routine_chat', routineId });
  if (!created?.ok) throw new Error('The Routine chat could not be created.');
  const chatId = Number(created.chatId);
  if (!Number.isSafeInteger(chatId) || chatId <= 0) throw new Error('The Routine chat id is invalid.');
  return chatId;
}
