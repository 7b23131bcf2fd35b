/*
 * Checks the chat stream of the service with several signed-in clients at once: two devices of one
 * account and another person. The helper open subscribes to a chat and keeps the raw events, from
 * which statuses, outcomes and texts are worked out anew at each call, so a test can wait on them
 * while the stream goes on. The tests compare what reaches the sender, a second device, a stranger
 * and a device that has been signed out.
 */
import { beforeAll, expect, it } from 'vitest';
import type { StreamEvent } from '../../../common/service.ts';
import type { ChatSessionBatch } from '../../../common/services/chat/chat.ts';
import { SendChatMessageRequest } from '../../../common/services/chat/chat.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

/** A conversation as the service keeps it for several devices and people. */

const journey = prepareJourneys({ withDesktop: false, withService: true, isContinued: true });
/**
 * The first two are signed in to the same account, the third under an address of its own.
 */
let ada: ZeluClient;
let phone: ZeluClient;
let grace: ZeluClient;

/**
 * A data directory for each device name keeps the sessions apart, as on separate machines.
 */
const enter = (device: string, email?: string) => startSignedInClient(journey, `${journey.home.userData}-${device}`, email);

beforeAll(async () => {
  ada = await enter('desktop');
  phone = await enter('phone');
  grace = await enter('grace', 'grace@example.com');
});

async function newChat({ chat }: ZeluClient): Promise<string> {
  return (await chat.createChatSession({ chatType: 'main_chat' })).chatId;
}

/** Opens a chat, and answers what its stream has told so far. */
async function open({ chat }: ZeluClient, chatId: string) {
  const events: StreamEvent<ChatSessionBatch>[] = [];
  chat.subscribeChatSession({ chatId, pageSize: 0 }, (event) => void events.push(event));
  // The first event can also be a failure, so a stream that breaks at once does not hang here.
  await until(() => events.length > 0, 'the first batch');
  // Failed and completed events carry no batch and are left out; they can still be seen in events.
  const batches = () => events.flatMap((event) => (event.type === 'message' ? [event.value] : []));
  const kinds = () => batches().flatMap(({ events }) => events.flatMap(({ kind }) => (kind ? [kind] : [])));
  return {
    events,
    statuses: () => kinds().flatMap((kind) => (kind.$case === 'statusChanged' ? [kind.statusChanged.status] : [])),
    outcomes: () => kinds().flatMap((kind) => (kind.$case === 'sendStateChanged' ? [kind.sendStateChanged.outcome] : [])),
    texts: () => kinds().flatMap((kind) => (kind.$case === 'messageChanged' ? [kind.messageChanged.message?.text] : [])),
  };
}

const send = ({ chat }: ZeluClient, chatId: string, text: string) => chat.sendChatMessage(SendChatMessageRequest.create({ chatId, text }));

it('takes a message, also while the service comes and goes', async () => {
  const chatId = await newChat(ada);
  const desktop = await open(ada, chatId);
  const other = await open(phone, chatId);
  // Set before sending, so that the run ends in an error that the test can wait for.
  await journey.service.control('switch', { failRun: true });
  // Accepted means that the message was taken, not that its run succeeds.
  expect(await send(ada, chatId, 'Hello')).toEqual({ accepted: true });
  await until(() => desktop.outcomes().at(-1) === 'error', 'the end of the run');
  await until(() => other.texts().includes('Hello'), 'the message on the phone');
  // The message reaches the other device, but the outcome of sending it is not reported there.
  expect(other.outcomes()).toEqual([]);

  await journey.service.kill();
  // A dying service ends the stream as failed, whereas a stream that the service closes itself
  // ends as completed.
  await until(() => desktop.events.at(-1)?.type === 'failed', 'the end of the stream');
  await journey.restartService();
  const late = await open(ada, chatId);
  // Opened after the restart, the stream tells the message and its outcome again, so both outlived
  // the killed service.
  expect([late.texts(), late.outcomes()]).toEqual([['Hello'], ['error']]);
});

it('shows nobody the chats of others, and ends the stream that they ask for', async () => {
  const chatId = await newChat(ada);
  // Somebody else's chat is answered with another status than the two ids that name no chat.
  for (const [asked, status] of [
    [chatId, 4],
    ['0', 2],
    ['x', 2],
  ] as const) {
    const stream = await open(grace, asked);
    // Exactly two: a batch with the status, then the end. A message from the chat would show up as
    // something more.
    await until(() => stream.events.length === 2, 'the end of the stream');
    expect([stream.statuses(), stream.events.at(-1)]).toEqual([[status], { type: 'completed' }]);
  }
  expect(await send(grace, chatId, 'Hello')).toEqual({ accepted: false });
  expect(await grace.chat.renameChatSession({ chatId, title: 'Mine' })).toMatchObject({ error: 3 });
  expect(await grace.chat.deleteChatSession({ chatId })).toMatchObject({ error: 2 });
  // The owner can still rename the chat, so the stranger's attempt to delete it had no effect.
  // Spaces around the title are cut off.
  expect(await ada.chat.renameChatSession({ chatId, title: ' Mine ' })).toMatchObject({ error: 1, title: 'Mine' });
});

it('tells nothing more to a device that was signed out from elsewhere', async () => {
  const chatId = await newChat(ada);
  await open(ada, chatId);
  // One more device of the same account, so at first it may follow the chat.
  const stolen = await enter('stolen');
  const stream = await open(stolen, chatId);
  const { sessions } = await stolen.user.listDeviceSessions({});
  // Asked from the device itself, as the current session in the list is the one of the client that
  // asks.
  const { sessionId = '' } = sessions.find(({ isCurrent }) => isCurrent) ?? {};
  await ada.user.signOutDevice({ sessionId });
  // Sent after the sign-out, while the test still holds the stream of the other device.
  await send(ada, chatId, 'A secret');
  await until(() => stream.events.at(-1)?.type === 'completed', 'the end of the stream');
  // Checked after the end of the stream, when nothing can arrive any more.
  expect(stream.texts()).toEqual([]);
});
