// @vitest-environment jsdom
import { render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { ListeningTimelineRecapCard, type RecapDetail, timelineRecapFallbackStats } from './recap-card.tsx';
import type { TimelineRecapVM, TimelineRow } from './timeline-rows.ts';

startI18n();

const RECAP: TimelineRecapVM = {
  recapId: '1',
  recapKind: 'episode',
  status: 'ready',
  contentState: '',
  title: '',
  summary: '',
  startedAt: 1000,
  endAt: 2000,
};
const row = (kind: string, createdAt: number, objectType = '') => ({ kind, createdAt, objectType }) as TimelineRow;
const rows = [row('routine', 1000), row('task', 2000), row('todo', 1500), row('todo', 2001), row('unknown', 1500, 'topic')];
const NOTHING = { routines: 0, topics: 0, tasks: 0 };

it.each([
  ['within its time, both ends included', {}, { routines: 1, topics: 1, tasks: 2 }],
  ['of no known beginning', { startedAt: 0 }, NOTHING],
  ['that ends before it begins', { endAt: 999 }, NOTHING],
])('counts the rows of a recap %s', (_, times, stats) => {
  expect(timelineRecapFallbackStats({ ...RECAP, ...times }, rows)).toEqual(stats);
});

const detail: RecapDetail = { title: 'The budget', summary: 'It is too small.', topicCount: 3, taskCount: 0 };

it.each([
  ['ready, with what the service counts', {}, detail, ['The budget', 'It is too small.', '2 Routines', '3 topics'], true],
  ['ready, without anything to count', {}, null, ['Listening session'], true],
  ['being made', { status: 'processing' }, null, [], false],
  ['failed', { status: 'failed', title: 'Lost' }, null, ['Failed to generate recap'], false],
] as const)('draws a recap that is %s', (_, changes, detail, texts, opens) => {
  const fallbackStats = { ...NOTHING, routines: detail ? 2 : 0, tasks: detail ? 5 : 0 };
  const { container, unmount } = render(
    <ListeningTimelineRecapCard recap={{ ...RECAP, ...changes }} detail={detail} fallbackStats={fallbackStats} onOpen={() => {}} />,
  );
  const shown = [...container.querySelectorAll('p')].map(({ textContent }) => textContent).filter((text) => text && !/\d:\d\d/.test(text));
  expect(shown).toEqual(texts);
  expect(screen.queryAllByRole('button').length).toBe(opens ? 1 : 0);
  unmount();
});
