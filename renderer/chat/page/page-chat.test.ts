import { expect, it } from 'vitest';
import { ChatRoutineReference } from '../../../common/services/chat/session.ts';
import type { ChatSessionSummary } from '../chat-sidebar.ts';
import { describePageChat, type PageChatSources } from './page-chat.ts';

const listed = (fields: Partial<ChatSessionSummary>): ChatSessionSummary => ({
  chatId: 1,
  chatType: 'routine_chat',
  title: ' Monday ',
  unread: false,
  responding: false,
  ...fields,
});
const routine = { id: 'r', name: 'Morning briefing', iconUrl: '' };
const reference = ChatRoutineReference.create({ routineId: 'r', name: 'Told', capabilities: { builtin: '', canPause: false } });

it.each<[string, Partial<PageChatSources>, object]>([
  ['is nobody’s before it exists, whatever its link says', { freshSession: true, linkedType: 'routine_chat' }, { isRoutineChat: false }],
  ['is known by its link until it is listed', { linkedType: 'routine_chat', reference }, { isRoutineChat: true, title: 'Told' }],
  ['goes by the list rather than by its link', { linkedType: 'main_chat', listed: listed({ routine }) }, { isRoutineChat: true }],
  ['takes its name from the list', { listed: listed({ routine }), reference }, { title: 'Morning briefing' }],
  ['takes rights from the chat itself', { listed: listed({ routine }), reference }, { capabilities: { builtin: '', canPause: false } }],
  ['keeps its title without a routine', { listed: listed({}) }, { title: 'Monday', routine: undefined }],
  [
    'names the routine that wrote in a plain chat',
    { listed: listed({ chatType: 'main_chat' }), author: { id: 'a', name: 'Author' } },
    { isRoutineChat: false, routine: { id: 'a', name: 'Author' }, title: 'Monday' },
  ],
])('a chat %s', (_, sources, expected) => {
  const nothing = { freshSession: false, listed: undefined, linkedType: undefined, reference: undefined, author: undefined };
  expect(describePageChat({ ...nothing, ...sources })).toMatchObject(expected);
});
