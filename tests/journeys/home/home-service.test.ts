import { beforeAll, expect, it } from 'vitest';
import type { HomeFeedCheck, HomeFeedItem, HomeFeedSnapshot, HomeMeetingItem, HomeRecapAnswer } from '../../../common/home-feed.ts';
import { ChatMessageReference, SendChatMessageRequest } from '../../../common/services/chat/chat.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient } from '../../support/account.ts';
import { askHome } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { HIRING, storeSessionOf } from '../../support/meeting.ts';
import { until } from '../../support/wait.ts';

/** What the service answers to the home page. These tests build on each other. */

const journey = prepareJourneys({ withService: true, withDesktop: false, isContinued: true });
let client: ZeluClient;
let snapshot: HomeFeedSnapshot;

const ask = <T>(path: string, body: object) => askHome<T>(journey.service, client, path, body);
const check = () => ask<HomeFeedCheck>('for-you-home-feed', { mode: 'check', filter: 'all', presented_snapshot_id: snapshot.snapshot_id });
const isRecap = (item: HomeFeedItem | undefined): item is HomeMeetingItem => item?.kind === 'listening';

beforeAll(async () => {
  client = await startSignedInClient(journey, journey.home.userData);
  snapshot = await ask('for-you-home-feed', { mode: 'snapshot', reason: 'initial', filter: 'all' });
});

/** The recap as the page is told of it, once it has come that far. */
const recapIn = (phase: HomeMeetingItem['phase']) =>
  until(async () => {
    const { replacement_snapshot, item_patches } = await check();
    snapshot = replacement_snapshot ?? snapshot;
    const items = item_patches.flatMap((patch) => (patch.kind === 'presentation' ? patch.item : []));
    return [...items, ...snapshot.items].filter(isRecap).find((item) => item.phase === phase);
  }, `a recap in the phase "${phase}"`);

it('brings the recap of a session by itself, and writes it again where that failed', async () => {
  expect(snapshot).toMatchObject({ items: [], pinned: { need_you: null } });
  await journey.service.control('switch', { failRecap: true });
  await storeSessionOf(journey.service, HIRING, '');
  const { commands } = await recapIn('recap_failed');
  await ask('chat-listening-recap-retry', { ...commands?.[0], listening_id: '1' });
  const { preview, recap, title } = await recapIn('recap_ready');
  expect(preview[0]).toMatchObject({ kind: 'summary', text: expect.stringContaining('candidate') });

  const { display_revision } = recap ?? {};
  const read = await ask<HomeRecapAnswer>('chat-listening-artifact', {
    listening_id: '1',
    recap_id: '',
    expected_display_revision: display_revision,
  });
  expect(read).toMatchObject({
    recap: { title, display_revision, body: expect.stringContaining('candidate') },
    chat: { chat_id: expect.any(Number) },
  });
  expect(await check()).toMatchObject({ entry_patch: { new_recaps: 1 } });
  await ask('chat-listening-recap-viewed', { recap });
  expect(await check()).toMatchObject({ entry_patch: { new_recaps: 0 } });
});

it('takes a message about a recap only while that says what its sender has seen', async () => {
  const { recap, recording } = await recapIn('recap_ready');
  const { chatId } = await client.chat.createChatSession({ chatType: 'main_chat' });
  client.chat.subscribeChatSession({ chatId, pageSize: 0 }, () => {});
  const refer = (content: unknown) => ChatMessageReference.create({ homeContentJson: JSON.stringify(content) });
  const send = (content: unknown) =>
    client.chat.sendChatMessage(SendChatMessageRequest.create({ chatId, text: 'What is still open?', refer: refer(content) }));
  await until(async () => (await send(recap)).accepted, 'a message about the recap');

  const named = { listeningId: '1', chatId: '' };
  const { cards } = await client.recap.fetchRecapCards({ ...named, recapIds: [] });
  const { items } = await client.recap.fetchRecapList(named);
  const text = { title: 'Hiring', summary: cards[0]?.summary ?? '', body: 'We hire Ann.' };
  const edited = await client.recap.editRecap({ ...named, ...text, recapId: '', expectedUpdatedAt: items[0]?.updatedAt ?? 0 });
  expect(edited).toMatchObject({ title: 'Hiring' });
  expect(recording).toMatchObject({ listening_id: '1' });
  await client.chat.interruptChatSend({ chatId, stopToken: '' });
  await expect(send(recap)).rejects.toThrow();
  const fresh = await until(async () => {
    const item = await recapIn('recap_ready');
    return item.title === 'Hiring' && item.recap;
  }, 'the new text');
  await until(async () => (await send(fresh)).accepted, 'a message about the new text');
});
