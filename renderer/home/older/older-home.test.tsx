// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DesktopHome } from '../../../common/desktop-home.ts';
import * as analytics from '../../analytics/analytics.ts';
import { startI18n } from '../../i18n/language.ts';
import { pendingMeetingPrepView, trackMeetingPrepOpened, trackPrepDocumentViewed } from '../preparation-reports.ts';
import { mapDesktopInsights, mapDesktopRoutines, mapDesktopTasks } from './desktop-home.ts';
import { reportTaskSuggestionImpressions } from './impressions.ts';
import { ForYouRoutineUpdates } from './routine-updates.tsx';

startI18n();
const track = vi.spyOn(analytics, 'trackEvent');
beforeEach(() => void track.mockClear());
afterEach(cleanup);

const NOW = Date.UTC(2026, 4, 6, 12);

const answer = (fields: { tasks?: object[]; groups?: object[]; insights?: object[] }) =>
  ({
    tasks: { status: 'ok', items: fields.tasks ?? [] },
    routine_updates: { status: 'ok', groups: fields.groups ?? [] },
    insights: { status: 'ok', items: fields.insights ?? [] },
  }) as unknown as DesktopHome;

it.each([
  ['completed', '', 'done'],
  ['needs_you', '', 'need'],
  ['needs_you', 'scheduled', 'active'],
  ['novel', '', 'unknown'],
])('shows a task of the kind "%s" with the status "%s" as "%s"', (kind, status, shown) => {
  const tasks = mapDesktopTasks(answer({ tasks: [{ id: '1', title: 'A', kind, task: { status } }] }), 'en', NOW);
  expect(tasks).toEqual([{ id: '1', title: 'A', status: shown, timeLabel: '' }]);
});

it('leaves out what has no name or nothing in it', () => {
  const task = { kind: 'done', task: { status: '' } };
  const output = { output_id: 'o', title: 'O', created_at: NOW / 1000, output_date: '2026-05-06', type: 'message' };
  const home = answer({
    tasks: [
      { ...task, id: ' ', title: 'A' },
      { ...task, id: '1', title: ' ' },
    ],
    groups: [
      { id: ' ', outputs: [output] },
      { id: 'r', outputs: [] },
    ],
    insights: [{ insight_id: 'i', insight_type: 'signals', title: '', summary: '' }],
  });
  expect([mapDesktopTasks(home, 'en', NOW), mapDesktopRoutines(home, 'en', NOW), mapDesktopInsights(home)]).toEqual([[], [], []]);
});

it('shows a picture of an insight only from an address that is safe', () => {
  const insight = { insight_id: 'i', insight_type: 'signals', title: 'T', summary: 'S', is_read: false };
  const urls = ['https://example.com/a.png', 'javascript:alert(1)'];
  const insights = mapDesktopInsights(answer({ insights: urls.map((thumbnail_url) => ({ ...insight, thumbnail_url })) }));
  expect(insights.map(({ thumbnailUrl }) => thumbnailUrl)).toEqual([urls[0], undefined]);
});

const outputs = [
  { output_id: 'file', title: 'File', type: 'artifact_edit', id: ' f ' },
  { output_id: 'task', title: 'Task', type: 'task', id: 't' },
  { output_id: 'text', title: 'Text', type: 'task', id: ' ' },
].map((output) => ({ ...output, markdown: '**Bold** words', created_at: NOW / 1000, output_date: '2026-05-06' }));
const routinesWith = (fields: object) =>
  mapDesktopRoutines(answer({ groups: [{ id: 'r', name: 'Brief', outputs, ...fields }] }), 'en', NOW);

it('opens an output’s own page, or else its routine', () => {
  const opened = vi.fn();
  const actions = Object.fromEntries(
    ['onOpenRoutine', 'onOpenTask', 'onOpenResource', 'onOutputOpen'].map((name) => [name, (...args: unknown[]) => opened(name, ...args)]),
  );
  render(<ForYouRoutineUpdates routines={routinesWith({})} loading={false} failed={false} {...actions} />);
  for (const name of [/^File/, /^Task/, /^Text/, 'Brief', 'View more']) fireEvent.click(screen.getByRole('button', { name }));
  expect(opened.mock.calls).toEqual([
    ['onOutputOpen', 'r', 'file', 'resource'],
    ['onOpenResource', 'f'],
    ['onOutputOpen', 'r', 'task', 'task'],
    ['onOpenTask', 't'],
    ['onOutputOpen', 'r', 'text', 'routine'],
    ['onOpenRoutine', 'r', '2026-05-06'],
    ['onOpenRoutine', 'r'],
    ['onOpenRoutine', 'r'],
  ]);
});

it('offers more only where there is more to see', () => {
  const two = { outputs: outputs.slice(1) };
  const totals = [{ more_count: 3 }, { more_count: -1 }].map((fields) => routinesWith({ ...two, ...fields }));
  expect(totals.map(([routine]) => routine?.totalCount)).toEqual([5, 2]);
  const { rerender } = render(<ForYouRoutineUpdates routines={totals[1] ?? []} loading={false} failed={false} onOpenRoutine={() => {}} />);
  expect(screen.queryByText('View more')).toBeNull();
  rerender(<ForYouRoutineUpdates routines={totals[0] ?? []} loading={false} failed={false} />);
  expect(screen.queryByText('View more')).toBeNull();
  expect(screen.getAllByRole<HTMLButtonElement>('button').map(({ disabled }) => disabled)).toEqual([true, true, true]);
});

it('reports each suggestion once, whenever it becomes one', () => {
  reportTaskSuggestionImpressions([{ id: '1', status: 'active' }]);
  for (const _ of [1, 2]) reportTaskSuggestionImpressions([{ id: '1', status: 'sugg' }]);
  expect(track).toHaveBeenCalledTimes(1);
});

it('reports once that a preparation is read, for its last opening', async () => {
  const context = {
    entry: 'for_you_home',
    documentId: 'd',
    occurrenceKey: 'k',
    startsAt: NOW + 60_000,
    endsAt: NOW + 120_000,
    openedAt: NOW,
  };
  const again = { ...context, openedAt: NOW + 90_000 };
  await trackMeetingPrepOpened('prepare', context);
  expect(pendingMeetingPrepView('d')).toBeUndefined();
  for (const opening of [context, again]) await trackMeetingPrepOpened('view_document', opening);
  expect(pendingMeetingPrepView('d')).toBe(again);
  track.mockClear();
  for (const _ of [1, 2]) await trackPrepDocumentViewed('d', again, NOW + 80_000);
  expect(pendingMeetingPrepView('d')).toBeUndefined();
  expect(track.mock.calls).toEqual([
    [
      'prep_document_viewed',
      {
        ...{ document_id: 'd', entry: 'for_you_home', meeting_id: expect.stringMatching(/^[\da-f]{16}$/), meeting_phase: 'during' },
        ...{ seconds_to_meeting_start: -20, seconds_to_meeting_end: 40, load_duration_ms: 0 },
      },
    ],
  ]);
});
