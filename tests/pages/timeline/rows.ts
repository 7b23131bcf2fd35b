import type { TimelineRow, TimelineRowSource } from '../../../renderer/timeline/timeline-rows.ts';

/** Rows of all kinds, as a session of half an hour brings them forth. */

const START = new Date(2026, 4, 6, 15, 5).getTime();
const MINUTE = 60_000;

const FOLLOW_UPS: TimelineRowSource = { kind: 'sidekick', label: 'Meeting follow-ups', sidekickId: 'r1', icon: 'reply' };
export const QUESTIONS: TimelineRowSource = { kind: 'sidekick', label: 'Question keeper', sidekickId: 'r2', icon: 'circle-help' };

let seq = 0;
function base(minute: number, source: TimelineRowSource, fields: Partial<Omit<TimelineRow, 'kind'>> = {}) {
  seq++;
  return {
    seq,
    id: `row-${seq}`,
    createdAt: START + minute * MINUTE,
    objectType: '',
    objectId: `o${seq}`,
    actorType: source.sidekickId ? 'sidekick' : 'system',
    actorId: source.sidekickId ?? '',
    iconUrl: '',
    title: '',
    source,
    ...fields,
  };
}

export const message = (minute: number, source: TimelineRowSource, text: string, status = 'ready', statusLine = ''): TimelineRow => ({
  ...base(minute, source),
  kind: 'listening_message',
  text,
  status,
  statusLine,
  cards: [],
  outputId: `output-${minute}`,
});

export const chapter = (minute: number, chapterTitle: string): TimelineRow => ({
  ...base(minute, { kind: 'chapter' }),
  kind: 'chapter',
  chapterTitle,
  startMs: minute * MINUTE,
  endMs: (minute + 5) * MINUTE,
  startedAt: START + minute * MINUTE,
});

const capture = (minute: number, captureType: string, fields: object): TimelineRow => ({
  ...base(minute, { kind: 'quick-capture' }),
  kind: 'capture',
  capture: {
    captureId: `c${minute}`,
    captureType,
    title: '',
    heading: '',
    excerpt: '',
    rangeStartMs: 0,
    rangeEndMs: 0,
    resourceId: '',
    fileType: '',
    status: 'ready',
    pending: false,
    ...fields,
  },
});

const todo = (minute: number): TimelineRow => ({
  ...base(minute, { ...FOLLOW_UPS, kind: 'action-spotter' }),
  kind: 'todo',
  card: {
    localId: `todo-${minute}`,
    cardId: `todo-${minute}`,
    messageId: `todo-${minute}`,
    type: 'TodoCard',
    status: 'dynamic',
    raw: {},
    payload: { type: 'TodoCard', dataSource: { todo_id_strs: ['7'] } },
  },
});

const recap = (minute: number, status: string, fields: object = {}): TimelineRow => ({
  ...base(minute, { kind: 'recap' }),
  kind: 'recap',
  recap: {
    recapId: `recap-${minute}`,
    recapKind: 'episode',
    status,
    contentState: '',
    title: '',
    summary: '',
    startedAt: START,
    endAt: START + minute * MINUTE,
    ...fields,
  },
});

export const FULL: readonly TimelineRow[] = [
  message(
    0,
    { kind: 'insight' },
    'Ana gave a reason for this yesterday: “Names and photos can wait until people have seen something useful.”',
  ),
  chapter(5, 'Photo, tablets, recap'),
  capture(7, 'note', { excerpt: 'Let people skip the photo. Ask again after the first recap.' }),
  todo(8),
  capture(8, 'highlight', { excerpt: 'On tablets the photo step loses every third person.' }),
  capture(9, 'file', { title: 'Budget.xlsx', fileType: 'xlsx', resourceId: '9', excerpt: 'The budget of the third quarter' }),
  capture(9, 'file', { pending: true }),
  recap(9, 'ready', { title: 'The photo step', summary: 'It costs people on tablets. You agreed to let people skip it.' }),
  chapter(10, 'Lisbon, workshop, screen'),
  message(11, QUESTIONS, 'Who presents step two at the workshop?'),
];

export const WRITING = message(12, FOLLOW_UPS, '', 'writing', 'Looking for what was promised');
export const ASKING = message(12, QUESTIONS, '', 'writing', 'Waiting for an answer');
export const WITHDRAWN = message(12, QUESTIONS, '', 'withdrawn', 'It was answered');
export const MAKING_RECAP = recap(12, 'processing', { placeholder: true });
