import { PICTURE } from './card-components.ts';

/** Cards with a look of their own. */

type Card = Readonly<Record<string, unknown>>;

const actions = [
  { label: 'Open', action: 'open', variant: 'primary' },
  { label: 'Later', action: 'later' },
];

/** One card of each simple type, and one that nobody knows. */
const SIMPLE_CARDS: readonly Card[] = [
  {
    type: 'TopicCard',
    props: { title: 'Lisbon office', summary: 'The move, the lease and who sits where.', topic_id: '7', timestamp: 1_790_000_000 },
  },
  {
    type: 'SuggestionCard',
    props: { title: 'Ask Anna about the lease', quote: 'We need an answer by Friday.', author: 'Anna', topic: 'Lisbon', actions },
  },
  {
    type: 'SidekickCard',
    props: {
      id: '1',
      name: 'Morning brief',
      tagline: 'What the day holds',
      triggerText: 'Every day at 8:00',
      icon: 'sunrise',
      status: 'draft',
    },
  },
  { type: 'SidekickCard', props: { id: '2', name: 'Weekly review', status: 'closed' } },
  {
    type: 'MeetingCard',
    props: { headline: 'Design review', timeRange: '10:00 – 11:00', participants: ['Ana', 'Joana', 'Miguel'], actions },
  },
  {
    type: 'AlertCard',
    props: { severity: 'critical', headline: 'The backup failed', message: 'No room left on the disk', timestamp: 1_790_000_000, actions },
  },
  {
    type: 'StatusCard',
    props: {
      headline: 'New website',
      progress: 42.6,
      meta: { owner: 'Joana', deadline: '12 May' },
      milestones: [{ label: 'Draft', status: 'done' }, { label: 'Texts', status: 'in_progress' }, { label: 'Launch' }],
    },
  },
  {
    type: 'MessageCard',
    props: { unread: true, sender: 'Miguel', content: 'Can we move the call to three?', time: 1_790_000_000, actions },
  },
  { type: 'WeatherCard', props: { city: 'Lisbon', temperature: 21, high: 24, low: 15, aqi: 32, condition: 'sunny' } },
  { type: 'AudioCard', props: { name: 'Interview.m4a', duration: '12:40' } },
  { type: 'ResearchCard', props: { headline: 'Office space', status: 'running', probes: ['Reading three listings'] } },
  {
    type: 'TodoCard',
    props: {
      todos: [
        { id_str: '1', content: 'Send Ana the drop-off figures', flagged: true, deadline_at: 1_790_000_000 },
        { id_str: '2', content: 'File the travel expenses', deadline_at: 1_790_000_000, overdue: true, recurrence: 'weekly' },
        { id_str: '3', content: 'Book the workshop room in Lisbon', completed: true },
        { content: 'Only to be read' },
      ],
    },
  },
  { type: 'TodoCard', props: { todos: [{ id_str: '4', content: 'Ask Leah about the second round', stage: 'suggestion' }] } },
  { type: 'TodoCard', props: { todos: [] } },
  { type: 'UnknownCard', props: { title: 'From tomorrow' } },
];

const capture = (capture_type: string, props: Card, file: Card = {}): Card => ({
  type: 'CaptureCard',
  props: { capture_type, capture_id: '1', ...props },
  components: [{ type: 'Text', props: file }],
});

const CAPTURE_CARDS: readonly Card[] = [
  capture('note', { subline: 'Lisbon', timestamp: 1_790_000_000 }, { text: 'Ask for **two keys**\nand the code of the gate' }),
  capture('highlight', {}, { spans: [{ text: 'We take the office' }, { text: 'from the first of June.' }] }),
  capture('note', { status: 'processing' }),
  capture('photo', { subline: 'Terrace.jpg', resource_id: 'Terrace' }),
  capture('photo', { subline: 'A photo that is gone, with a name that is far too long for one line.jpg', resource_id: 'missing' }),
  capture('video', { subline: 'A walk through the office.mp4' }, { url: '/agent/resource/8' }),
  capture('recording', { subline: 'Interview.m4a', file_type: 'm4a' }),
  capture('other', { capture_id: undefined }),
];

const connector = (props: Card): Card => ({ type: 'ConnectorCard', props: { connectAction: 'zelu://action/connect?name=mail', ...props } });

const CONNECTOR_CARDS: readonly Card[] = [
  connector({ displayName: 'Mail', logoUrl: PICTURE }),
  connector({ displayName: 'Calendar', logoUrl: 'file:///etc/hostname', connectionStatusPending: true }),
  connector({ connected: true, message: 'Zelu may read your files' }),
];

const recap = (view: Card): Card => ({ type: 'ListeningRecapCard', props: { view } });
const retryTarget = { listeningChatId: 1 };
const ready = {
  kind: 'ready',
  isEpisode: false,
  duration: '2h 5m',
  title: 'Where to open the office',
  summary: 'The team compared three offices in Lisbon and agreed on the one with the terrace. '.repeat(4),
  timeRange: '10:00 – 12:05',
  navigationTarget: retryTarget,
  detailDensity: 'full',
  stats: [
    { kind: 'duration', value: 125 },
    { kind: 'topics', value: 2 },
    { kind: 'tasks', value: 1 },
  ],
  topics: [{ id: '7', title: 'Lisbon office' }, { title: 'Budget' }],
};
const reason = 'The talk turned from the budget to the new office.';
const SEGMENT_PHASES = ['awaiting-confirmation', 'validating', 'generating', 'failed', 'cancelled', 'rejected'];

const RECAP_CARDS: readonly Card[] = [
  recap({ kind: 'divider', phase: 'processing', duration: '2h 5m' }),
  recap({ kind: 'divider', phase: 'failed', duration: '2h 5m', retryTarget }),
  recap({ kind: 'divider', phase: 'no-speech' }),
  recap(ready),
  recap({ ...ready, isEpisode: true, detailDensity: 'summary-only', summary: 'A short talk.' }),
  ...SEGMENT_PHASES.map((phase) => recap({ kind: 'episode-interaction', phase, reason })),
  recap({ kind: 'episode-receipt' }),
  ...['generating', 'failed', 'skipped'].map((phase) => recap({ kind: 'episode-artifact', phase })),
];

const messages = [
  { sender: 'Anna', text: 'The one with the terrace has room for twelve.' },
  { role: 'Guest', text: 'And it is free from June on.' },
];

const SUMMARY_CARDS: readonly Card[] = [
  {
    title: 'Where to open the office',
    timeRange: '10:00 – 12:05',
    segments: [
      { title: 'Three offices', summary: 'What each costs, and who would sit where.', messages },
      { title: 'The lease', messages: [{ text: 'Who signs?' }] },
    ],
  },
  { status: 'loading' },
  { status: 'error' },
].map((props) => ({ type: 'ListeningSummaryCard', props }));

/** All of them, in each of their states. */
export const TYPED_CARDS = {
  'Simple types': SIMPLE_CARDS,
  Captures: CAPTURE_CARDS,
  'Access to a service': CONNECTOR_CARDS,
  'Recaps of a listening': RECAP_CARDS,
  'Summaries of a listening': SUMMARY_CARDS,
};
