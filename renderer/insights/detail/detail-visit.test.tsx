// @vitest-environment jsdom
import { cleanup, render } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import { trackEvent } from '../../analytics/analytics.ts';
import { type ExitProperties, InsightDetailDwell, useInsightDetailExit } from './detail-visit.ts';

vi.mock('../../analytics/analytics.ts', async (original) => ({ ...(await original()), trackEvent: vi.fn() }));

beforeEach(() => {
  cleanup();
  vi.clearAllMocks();
});

it('counts only the time in sight, and only once', () => {
  let now = 0;
  const dwell = new InsightDetailDwell(() => now);
  dwell.setVisible(true);
  now = 2500.7;
  dwell.setVisible(false);
  now = 12_500;
  expect([dwell.finish(), dwell.finish()]).toEqual([2500, undefined]);
});

function Page({ id, type }: { id: string; type?: string }) {
  const properties: ExitProperties = { insight_id: id, ...(type && { insight_type: type }) };
  useInsightDetailExit(id, properties);
  return null;
}
const ended = () => vi.mocked(trackEvent).mock.calls.map(([, properties]) => [properties?.insight_id, properties?.insight_type]);

it('ends a visit with what was known of its own insight', async () => {
  const view = render(<Page id="a" />);
  view.rerender(<Page id="a" type="signals" />);
  view.rerender(<Page id="b" />);
  await null;
  expect(ended()).toEqual([['a', 'signals']]);
  window.dispatchEvent(new Event('pagehide'));
  view.unmount();
  await null;
  expect(ended()).toEqual([
    ['a', 'signals'],
    ['b', undefined],
  ]);
});

it('goes on with the visit when the page comes back at once', async () => {
  const view = render(<Page key="1" id="a" />);
  view.rerender(<Page key="2" id="a" />);
  await null;
  expect(ended()).toEqual([]);
  view.unmount();
  await null;
  expect(ended()).toHaveLength(1);
});
