/*
 * Talks to the service through a signed-in client, without a desktop, and checks what the
 * assistant remembers, reads, makes and reminds of. The helper newChat subscribes to a chat and
 * returns a function that sends one message and resolves with the answer, its cards and the steps
 * taken. What is told in one chat is asked for in another, so the tests build on a common store,
 * and the last one also restarts the service in between.
 */
import { beforeAll, expect, it } from 'vitest';
import { type ChatMessage, ChatMessageReference, SendChatMessageRequest } from '../../../common/services/chat/chat.ts';
import { UploadResourceRequest } from '../../../common/services/resource/resource.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

/** A user who tells Zelu things, and counts on them later. */

const journey = prepareJourneys({ withDesktop: false, withService: true, isContinued: true });
let client: ZeluClient;

beforeAll(async () => {
  client = await startSignedInClient(journey, journey.home.userData);
  // A quick pace, as the tests compare finished answers and do not watch them grow.
  await journey.service.control('switch', { answerPace: 1000 });
});

const createMainChat = async () => (await client.chat.createChatSession({ chatType: 'main_chat' })).chatId;

/** Opens a new chat, or the one that is given, where each message gets its answer: the text, and the steps that led to it. */
async function newChat(given?: string) {
  const chatId = given ?? (await createMainChat());
  // Keyed by id, so a later change replaces the earlier state of the same message and a removal
  // drops it.
  const messages = new Map<string, ChatMessage>();
  // A message is reported again with each change, and the set keeps a step from being listed
  // twice.
  const titles = new Set<string>();
  let outcomes = 0;
  let isReady = false;
  client.chat.subscribeChatSession({ chatId, pageSize: 0 }, (event) => {
    if (event.type !== 'message') return;
    isReady = true;
    for (const { kind } of event.value.events) {
      if (kind?.$case === 'messageRemoved') messages.delete(kind.messageRemoved.id);
      // An outcome marks the end of a run; state changes without one are passed over.
      if (kind?.$case === 'sendStateChanged' && kind.sendStateChanged.outcome) outcomes++;
      const message = kind?.$case === 'messageChanged' ? kind.messageChanged.message : undefined;
      if (message) messages.set(message.id, message);
      for (const { title, status } of message?.tools ?? []) if (status === 'calling') titles.add(title);
    }
  });
  // Sending waits for the first batch, so that the subscription is known to work before an outcome
  // is counted.
  await until(() => isReady, 'the chat');
  return async (text: string, resourceIds: string[] = []) => {
    // Read before sending, or a quick run could end unnoticed: with one outcome so far, the wait
    // is for the second.
    const before = outcomes;
    titles.clear();
    const refer = ChatMessageReference.create({ resourceIds });
    expect(await client.chat.sendChatMessage(SendChatMessageRequest.create({ chatId, text, refer }))).toEqual({ accepted: true });
    await until(() => outcomes > before, `the answer to "${text}"`);
    // The map keeps the order of first arrival, which need not be the order of the conversation.
    const inOrder = [...messages.values()].toSorted((a, b) => (a.sortKey < b.sortKey ? -1 : 1));
    // Cards below an answer are an item of their own.
    const last = inOrder.findLast(({ id }) => !id.includes(':'));
    // If the user's own message is the last one, there was no answer, and the text stays empty.
    const answer = last?.role === 'assistant' ? last : undefined;
    return { text: answer?.text ?? '', cards: answer?.cardsJson.map((card) => JSON.parse(card)), steps: [...titles] };
  };
}

it('finds again in one chat what was told in another, and says where it looked in vain', async () => {
  const tell = await newChat();
  expect((await tell('The Lisbon flight leaves on 12 May at 9:40.')).text).toContain('you can find this again');
  // Another chat than the one it was told in, so the answer cannot come from the conversation
  // itself.
  const ask = await newChat();
  const { text, steps } = await ask('When do I fly to Lisbon?');
  expect(steps[0]).toBe('Searching your messages for “fly Lisbon”');
  expect(text).toContain('<quote>The Lisbon flight leaves on 12 May at 9:40.</quote>');
  // The chat is named after its first message. Day and time depend on the run, so just their form
  // is checked.
  expect(text).toMatch(/You, in “The Lisbon flight leaves on 12 May at 9:40\.”, \w+, \d+:\d+ [ap]m/);
  expect((await ask('Where are my skis?')).text).toBe(
    'I found nothing about “skis”. I looked through your messages, your recaps, your meetings, your captures, your files, your to-dos, “About you” and “People”.',
  );
});

it('reads a file that was added, and shows it whole', async () => {
  const content = '# Hotel\n\nWe stay at the Aurora.\n';
  const upload = {
    content: Buffer.from(content),
    fileName: 'Trip.md',
    resName: 'Trip.md',
    resType: 'md',
    resFrom: 'uploads',
    resFromId: '1',
  };
  const { resourceId } = await client.resource.uploadResource(UploadResourceRequest.create(upload));
  const say = await newChat();
  const { text } = await say('Which hotel is it?', [resourceId]);
  expect(text).toContain('<quote>We stay at the Aurora.</quote>');
  expect(text).toContain(`[Trip.md](zelu://resource?id=${resourceId}&title=Trip.md)`);
  // No file is passed this time: “this file” is the one sent with the message before. The
  // comparison is exact, so a shortened or reworded text would fail.
  expect((await say('Show me this file')).text).toBe(content);
});

it('gives a routine one chat, and keeps what is made there for it', async () => {
  await (await newChat())('Turn on the weekly review');
  const { routines } = await client.routine.listRoutines({ policy: 0 });
  // The routine just made is taken to be the last in the list.
  const { id = '' } = routines.at(-1) ?? {};
  const { routine } = await client.routine.updateRoutineStatus({ id, status: 'active' });
  const created = await client.chat.createChatSession({ chatType: 'routine_chat', routineId: id });
  // The routine already has its chat once it is active, and asking for one returns that same chat.
  // Its id is turned into a string for the comparison.
  expect(created).toMatchObject({
    chatId: String(routine?.chatId),
    routineRef: { name: 'Weekly review', capabilities: { canPause: true } },
  });
  // An unknown routine gives an empty chat id, and the call itself does not fail.
  expect(await client.chat.createChatSession({ chatType: 'routine_chat', routineId: '99' })).toMatchObject({ chatId: '' });

  await (await newChat(created.chatId))('Collect everything about Lisbon');
  // The work was proposed but not accepted, so there is a task and still no file.
  const tasks = [{ title: 'Collect everything about Lisbon', status: 'suggested' }];
  expect(await client.routine.fetchRoutineArtifacts({ id })).toMatchObject({ error: 1, files: [], tasks });
});

it('reminds in time, and knows after a restart what there is to do', async () => {
  // Both subscriptions write into this one list, so it shows the order across them.
  const events: unknown[] = [];
  client.events.subscribeTodo({ modules: [] }, (event) => event.type === 'message' && events.push(event.value.kind));
  client.events.subscribePush({ modules: [] }, (event) => event.type === 'message' && events.push(event.value.kind));
  const order = await newChat();
  expect((await order('Remind me to call Anna tomorrow at 10.')).text).toMatch(/“Call Anna” .*tomorrow, .*, at 10:00 am\.$/);
  await order('Remind me in 2 seconds to stretch');
  const banner = { title: 'Reminder', body: 'Stretch', deepLink: 'zelu://sidekick?id=1' };
  await until(() => events.length === 4, 'the reminder');
  // The first two events come before the reminder falls due and are not examined; the last two are
  // the reminder and its banner, in this order.
  expect(events.slice(2)).toMatchObject([{ reminderDue: { content: 'Stretch' } }, { $case: 'banner', banner }]);

  await journey.service.kill();
  await journey.restartService();
  // Tried through until, as the client may need a moment to reach the restarted service.
  const ask = await until(() => newChat(), 'a new chat');
  // Two: the call to Anna and the stretching, which still counts although its reminder has gone
  // off.
  expect(await ask('What do I have to do?')).toMatchObject({ text: 'You have 2 things to do.', cards: [{ type: 'TodoCard' }] });
});
