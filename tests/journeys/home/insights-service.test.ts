import { beforeAll, expect, it } from 'vitest';
import type { DesktopHome } from '../../../common/desktop-home.ts';
import type { HomeFeedSnapshot, HomeInsightItem } from '../../../common/home-feed.ts';
import type { InsightDetail, InsightFeedback, InsightList } from '../../../common/insights.ts';
import { CorrectTextRequest, CorrectTextScope } from '../../../common/services/dictionary.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient } from '../../support/account.ts';
import { askHome } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { askAs } from '../../support/service.ts';
import { until } from '../../support/wait.ts';

/** What the service notices across meetings. These tests build on each other. */

const journey = prepareJourneys({ withService: true, withDesktop: false, isContinued: true });
let client: ZeluClient;

/** By what their recaps are called. */
const MEETINGS = {
  'Final text': ['so let us talk about the flyers', 'the printing company needs the final text this week', 'anna writes the text'],
  Offer: ['good morning everybody', 'the printing company has sent an offer for the flyers', 'the offer is fine'],
  Poster: ['the stand at the fair needs a poster', 'i will ask the printing company about the poster', 'that is all for today'],
};
const DAY = 24 * 60 * 60;

const ask = <T>(path: string, body: object) => askHome<T>(journey.service, client, path, body);
const list = async (status: 'active' | 'archived') => (await ask<InsightList>('insight-list', { status, timezone: 'UTC' })).items;
const open = (id: string) => ask<InsightDetail>('insight-detail', { insight_id: id });

const askApi = async <T>(path: string, body: object) =>
  (await askAs<T>(journey.service, client, `${journey.service.api}${path}`, body)).data;

beforeAll(async () => {
  client = await startSignedInClient(journey, journey.home.userData);
});

it('brings to home what came up in three meetings, by itself', async () => {
  const now = Math.floor(Date.now() / 1000);
  for (const [at, texts] of Object.values(MEETINGS).entries()) {
    const utterances = texts.map((words, place) => ({
      words,
      startMs: place * 10_000,
      endMs: place * 10_000 + 5000,
      speaker: 1 + (place % 2),
    }));
    await journey.service.control('finished-session', { account: 1, startedAt: now - (3 - at) * DAY, utterances });
  }
  const item = await until(async () => {
    const { items } = await ask<HomeFeedSnapshot>('for-you-home-feed', { mode: 'snapshot', reason: 'initial', filter: 'all' });
    return items.find((each): each is HomeInsightItem => each.kind === 'insight');
  }, 'an insight on home');
  expect(item).toMatchObject({ title: '“Printing company” came up in three meetings', read_state: 'unread' });
  const detail = await open(item.insight_id);
  expect(detail.sources.map(({ label }) => label)).toEqual(Object.keys(MEETINGS));
  expect(detail.thinking[0]?.items).toHaveLength(3);
  expect(await list('active')).toMatchObject([{ id: item.insight_id, read: true, source: { count: 3 } }]);
  const { insights } = await ask<DesktopHome>('for-you-home-desktop', { timezone: 'UTC' });
  expect(insights.items).toMatchObject([{ insight_id: item.insight_id, is_read: true }]);
});

it('corrects a name in all of its texts, and links it for others', async () => {
  const answer = await client.dictionary.correctText(
    CorrectTextRequest.create({
      ...{ requestId: 'a', target: { kind: { $case: 'insight', insight: { insightId: '1' } } }, fieldPath: '/thinking/0/items/0/content' },
      ...{ originalText: 'printing', correctedText: 'Prynting', contextBefore: 'The ', contextAfter: ' company' },
      scope: CorrectTextScope.CORRECT_TEXT_SCOPE_ALL,
    }),
  );
  expect(answer).toMatchObject({ message: '', correctedCount: expect.any(Number) });
  expect(await list('active')).toMatchObject([{ title: '“Prynting company” came up in three meetings', display_revision: 1 }]);
  expect(await askApi('share/create', { type: 'insight', insight_id: '1' })).toMatchObject({ path: expect.stringMatching(/^\/s\/./) });
});

it('puts an insight aside that isn’t relevant, and brings no other about its subject', async () => {
  const feedback: InsightFeedback = {
    ...{ client_event_id: 'b', target: { type: 'insight', insight_id: '1' }, feedback_kind: 'negative', reason_codes: ['not_relevant'] },
  };
  await askApi('feedback/content', feedback);
  expect([await list('active'), await list('archived')]).toMatchObject([[], [{ id: '1' }]]);
  await journey.service.control('finished-session', {
    account: 1,
    utterances: [{ words: 'the printing company is late again', startMs: 0, endMs: 5000 }],
  });
  await until(
    async () => (await ask<HomeFeedSnapshot>('for-you-home-feed', { mode: 'snapshot', reason: 'initial', filter: 'all' })).items.length > 3,
    'the recap',
  );
  await journey.service.control('look-for-insights', { account: 1 });
  expect([await list('active'), await list('archived')]).toMatchObject([[], [{ id: '1' }]]);
});
