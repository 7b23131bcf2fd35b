import * as v from 'valibot';
import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import {
  type ChatListBatch,
  ChatMessageReference,
  type ChatSessionBatch,
  type ChatType,
  CreateChatSessionError,
  DeleteChatSessionError,
  MarkChatSessionReadError,
  RenameChatSessionError,
  SendChatMessageRequest,
} from '../../common/services/chat/chat.ts';
import { answerRequest } from '../bridge/answers.ts';
import { PageStreams } from '../bridge/page-streams.ts';
import {
  MAX_PAGE_SIZE,
  nonEmptyString,
  optionalBoundedNonNegativeInteger,
  optionalString,
  stringArray,
  subscriptionId,
} from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** The pages' chat requests, each one call of the chat service, and the streams that tell what became of them. */

const optionalBoolean = v.optional(v.boolean());
const options = {
  listeningReplaceActive: optionalBoolean,
  listeningProactiveVariant: optionalString,
  listeningEpisodeRecapCapable: optionalBoolean,
  taskId: optionalString,
  routineId: optionalString,
};
const CreateSession = v.variant('chatType', [
  v.object({ ...options, chatType: v.literal('task_chat'), taskId: nonEmptyString }),
  v.object({ ...options, chatType: v.literal('routine_chat'), routineId: nonEmptyString }),
  v.object({ ...options, chatType: v.picklist(['main_chat', 'listening_chat'] satisfies ChatType[]) }),
]);
const RenameSession = v.object({ chatId: nonEmptyString, title: v.string() });
const OneSession = v.object({ chatId: nonEmptyString });

const SubscribeSession = v.object({
  subscriptionId,
  chatId: nonEmptyString,
  pageSize: optionalBoundedNonNegativeInteger(MAX_PAGE_SIZE),
});
const SubscribeList = v.object({ subscriptionId });
const LoadGap = v.object({ chatId: nonEmptyString, gapToken: nonEmptyString });
const InterruptSend = v.object({ chatId: nonEmptyString, stopToken: optionalString });

const Reference = v.object({
  quotedText: optionalString,
  resourceIds: stringArray,
  todoIds: stringArray,
  taskIds: stringArray,
  routineIds: stringArray,
  outputIds: stringArray,
  topicIds: stringArray,
  eventIds: stringArray,
  profileIds: stringArray,
  skillIds: stringArray,
  skillEditId: optionalString,
  homeContentJson: optionalString,
  view: v.optional(v.object({ page: v.string(), snapshotJson: v.string() })),
  editor: v.optional(v.object({ viewJson: v.string(), selectionJson: v.string(), quickAction: v.string() })),
});
const SendMessage = v.object({
  chatId: nonEmptyString,
  text: v.string(),
  chatType: optionalString,
  hiddenText: optionalString,
  refer: v.optional(Reference),
});

/** By the last part of an outcome's name, as its number differs from request to request. */
const REASONS: Readonly<Record<string, string>> = {
  INVALID_CHAT_TYPE: 'invalid-chat-type',
  INVALID_TITLE: 'invalid-title',
  REJECTED: 'rejected',
};

/** The failure in a service's answer. An outcome that isn't known is none that succeeded. */
function refusalIn(
  outcomes: { readonly [value: number]: string },
  { error, message }: { readonly error: number; readonly message: string },
): BridgeFailure | undefined {
  const outcome = outcomes[error]?.split('_ERROR_')[1] ?? '';
  return outcome === 'OK' ? undefined : failure(REASONS[outcome] ?? 'unavailable', message);
}

/** Answers how all streams of the pages are closed. */
export function registerChatIpc(requests: RequestRegistry, { chat }: Pick<ZeluClient, 'chat'>): Disposer {
  const sessions = new PageStreams<ChatSessionBatch>('chat.onSessionEvent', 'chat-subscribe-session');
  const lists = new PageStreams<ChatListBatch>('chat.onListEvent', 'chat-subscribe-list');

  answerRequest(
    requests,
    'chat.createSession',
    CreateSession,
    failure('invalid-chat-type', 'invalid chat creation request'),
    async (request) => {
      const answer = await chat.createChatSession(request);
      const refusal = refusalIn(CreateChatSessionError, answer);
      if (refusal) return refusal;
      return answer.chatId ? { ok: true, chatId: answer.chatId } : failure('unavailable', answer.message);
    },
  );
  answerRequest(requests, 'chat.renameSession', RenameSession, failure('rejected', 'invalid chat rename request'), async (request) => {
    const answer = await chat.renameChatSession(request);
    return refusalIn(RenameChatSessionError, answer) ?? { ok: true, title: answer.title };
  });
  answerRequest(
    requests,
    'chat.deleteSession',
    OneSession,
    failure('rejected', 'invalid chat delete request'),
    async (request) => refusalIn(DeleteChatSessionError, await chat.deleteChatSession(request)) ?? { ok: true },
  );
  answerRequest(requests, 'chat.markSessionRead', OneSession, failure('rejected', 'invalid chat mark-read request'), async ({ chatId }) => {
    const answer = await chat.markChatSessionRead({ chatId, unread: false });
    return refusalIn(MarkChatSessionReadError, answer) ?? { ok: true };
  });

  answerRequest(
    requests,
    'chat.subscribeSession',
    SubscribeSession,
    'invalid chat subscription',
    ({ subscriptionId, chatId, pageSize = 0 }, page) =>
      sessions.subscribe(page, subscriptionId, (callback) => chat.subscribeChatSession({ chatId, pageSize }, callback)),
  );
  requests.handle('chat.unsubscribeSession', sessions.unsubscribe);
  answerRequest(requests, 'chat.subscribeList', SubscribeList, 'invalid chat list subscription', ({ subscriptionId }, page) =>
    lists.subscribe(page, subscriptionId, (callback) => chat.subscribeChatList({}, callback)),
  );
  requests.handle('chat.unsubscribeList', lists.unsubscribe);

  answerRequest(requests, 'chat.loadMore', async () => {
    await chat.loadMoreChats({});
    return { ok: true };
  });
  answerRequest(requests, 'chat.loadGap', LoadGap, 'invalid chat gap request', async (request) => {
    await chat.loadChatGap(request);
    return { ok: true };
  });
  answerRequest(requests, 'chat.sendMessage', SendMessage, 'invalid chat message request', async ({ refer, ...message }) => {
    const request = { ...message, refer: refer && ChatMessageReference.create(refer) };
    const { accepted } = await chat.sendChatMessage(SendChatMessageRequest.create(request));
    return accepted ? { ok: true } : failure('rejected', 'the chat session did not accept the message');
  });
  answerRequest(requests, 'chat.interruptSend', InterruptSend, 'invalid chat id', async ({ chatId, stopToken = '' }) => {
    await chat.interruptChatSend({ chatId, stopToken });
    return { ok: true };
  });

  return () => {
    sessions.dispose();
    lists.dispose();
  };
}
