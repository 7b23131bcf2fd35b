import type { HomeFeedItem, HomeFeedSnapshot } from '../../../common/home-feed.ts';

/** A feed with items of all kinds, as they come together in a week. */

const MINUTE = 60;
const now = Math.floor(Date.now() / 1000);

let count = 0;
function item(minutesAgo: number, title: string, fields: object): HomeFeedItem {
  count++;
  const base = {
    item_id: `item-${count}`,
    content_revision: 1,
    lifecycle_id: '',
    can_remove: true,
    detail: { kind: 'listening' },
    chat: {},
  };
  return { ...base, display_at: now - minutesAgo * MINUTE, title, ...fields } as unknown as HomeFeedItem;
}

const ofRoutine = (routine_id: string) => ({ kind: 'routine_delivery', delivery: { kind: 'routine_delivery', routine_id } });
const ofTask = { kind: 'task_result', delivery: { kind: 'task_result', task_id: 't' } };
const heard = { participant_labels: [], preview: [], routine_outputs: [], more_count: 0 };
const recap = { ...heard, kind: 'listening', phase: 'recap_ready' };
const artifact = (kind: string, title: string, fields = {}) => ({
  primary_artifact: { artifact_id: title, kind, title, target: { kind: 'resource', resource_id: 'r' }, ...fields },
});
const chart = (chartType: string, series: readonly number[]) =>
  artifact('chart', 'Sign-ups', { chart: { chartType, series, labels: ['Mon', 'Tue', 'Wed', 'Thu', 'Fri'], title: 'Sign-ups this week' } });

export const newResult = (title: string): HomeFeedItem =>
  item(0, title, { ...ofRoutine('briefing'), summary: 'Tom waits for the draft until six.', unread_delivery_count: 1 });

export const meetings = (): readonly HomeFeedItem[] => [
  item(0, 'Interview: Priya Raman', {
    ...{ ...heard, kind: 'meeting', phase: 'upcoming', starts_at: now + 12 * MINUTE, ends_at: now + 57 * MINUTE },
    ...{
      participant_labels: ['Priya Raman', 'Leah Stern', 'Jonas'],
      calendar_source: 'google_calendar',
      prep_resource: { resource_id: 'p' },
    },
    preview: [{ kind: 'notes', text: 'Leah praised her craft and left teamwork open\nJonas wants to know how she handles unclear briefs' }],
  }),
  item(0, 'Budget check-in', {
    ...{ ...heard, kind: 'meeting', phase: 'upcoming', starts_at: now + 90 * MINUTE, detail: null, chat: null, can_remove: false },
    commands: [{ kind: 'prepare_meeting' }],
  }),
  item(0, 'Stand-up', {
    ...heard,
    kind: 'meeting',
    phase: 'listening',
    starts_at: now - 5 * MINUTE,
    recording: { namespace: 'listening' },
  }),
];

export const week = (): readonly HomeFeedItem[] => [
  item(120, 'Two things are due before tomorrow’s budget review', {
    ...{ ...ofRoutine('briefing'), unread_delivery_count: 1, artifact_count: 3 },
    summary: '**Tom** waits for the draft until six. Ana still needs the drop-off figures for her slides.',
    ...artifact('file', 'Budget draft.xlsx', { size_bytes: 49_152 }),
  }),
  item(300, 'Design review with Lisbon', {
    ...recap,
    ...{ covered_from: now - 330 * MINUTE, covered_to: now - 300 * MINUTE, recap: { recording: { listening_chat_id: 5 } } },
    preview: [
      { kind: 'summary', text: 'The short onboarding ships first: three steps instead of seven. Two questions stay open until Friday.' },
      {
        kind: 'next_steps',
        heading: 'Open questions',
        items: [{ label: 'Who presents step two at the workshop?', action: 'zelu://m' }, { label: 'When?' }],
      },
    ],
    routine_outputs: [
      { routine_id: 'follow-ups', title: 'Three promises, one of them yours', icon_url: null },
      { routine_id: 'unknown', title: 'A question that nobody answered', icon_url: null },
    ],
    more_count: 2,
  }),
  item(400, 'Questions for Priya’s interview', {
    ...{ ...ofTask, summary: 'Five about craft, three about teamwork, each with what a good answer would show.', artifact_count: 1 },
    ...artifact('email', 'Questions for tomorrow', { snippet: 'Hi Leah, here are the questions. I would begin with *how she works*.' }),
  }),
  item(500, 'Weekly planning', { ...recap, phase: 'recap_processing' }),
  item(600, 'Hiring sync', { ...recap, phase: 'recap_failed', commands: [{ kind: 'retry_recap' }] }),
  item(2000, 'Sign-ups have doubled', { ...ofTask, ...chart('bar', [12, 18, 9, 24, 31]) }),
  item(2100, 'Sign-ups go up', { ...ofTask, ...chart('line', [12, 18, 9, 24, 31]) }),
  item(2200, 'Sign-ups, at a glance', { ...ofTask, ...chart('trend', [12, 18, 9, 24, 31]) }),
  item(2300, 'Call the hotel', { ...ofTask, ...artifact('todo', 'Call the hotel in Lisbon') }),
  item(2400, 'Compare the offers', {
    ...ofTask,
    ...artifact('task', 'Compare the three offers', { task_status: 'suggested' }),
    artifact_count: 2,
  }),
  item(3000, 'People decide in the first minute', {
    ...{ kind: 'insight', insight_id: 'n', insight_type: 'deep_think', reading_seconds: 170, cover_url: 'missing.png' },
    summary: 'Three of your last five meetings came back to the same step of the onboarding.',
  }),
  item(3100, '', {
    kind: 'recommendations',
    children: [
      { item_id: 's1', kind: 'routine', title: 'Question keeper', reason: 'You ask for open questions after most meetings.' },
      { item_id: 's2', kind: 'routine', title: 'Travel desk', reason: null },
    ],
  }),
];

export const snapshotOf = (fields: Partial<HomeFeedSnapshot>): HomeFeedSnapshot => ({
  ...{ snapshot_id: 's', filter: 'all', items: [], next_cursor: null, generated_at: now, feed_id: '', policy_version: '' },
  ...{ policy_timezone: Intl.DateTimeFormat().resolvedOptions().timeZone, completeness: 'complete' },
  pinned: { need_you: null, dismiss_scope: null, presentation_snapshot_id: null },
  entries: { new_recaps: null, routine_updates: null, routine_update_icons: null },
  routine_filter_options: [
    { routine_id: 'briefing', name: 'Morning briefing', icon_url: null },
    { routine_id: 'follow-ups', name: 'Meeting follow-ups', icon_url: null },
  ],
  ...fields,
});
