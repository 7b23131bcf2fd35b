import { agentCardToLocal } from '../../../../renderer/content/cards/model/local-card.ts';
import { TaskDetailPage } from '../../../../renderer/tasks/detail/task-detail-page.tsx';
import type { ActivityRow, TaskControls, TaskItem, TaskItemDetail } from '../../../../renderer/tasks/detail/task-item.ts';
import { Row } from '../row.tsx';

const nothing = () => {};
const CONTROLS: TaskControls = {
  onAction: nothing,
  onDelete: nothing,
  onEditTask: nothing,
  onFollowUp: nothing,
  onOpenReference: nothing,
  busyFollowUpIds: new Set(['busy']),
};

const step = (tone: ActivityRow['tone'], title: string, time: string): ActivityRow => ({ tone, title, time });

const item = (status: TaskItem['status'], detailTitle: string, detail?: Partial<TaskItemDetail>): TaskItem => ({
  id: status,
  status,
  topic: 'Lisbon trip',
  topicId: 't1',
  time: '2h ago',
  headline: detailTitle,
  attachments: [],
  detailTitle,
  source: { topicId: 't1' },
  ...(detail && {
    detail: {
      meta: '2h ago · 1 artifacts',
      agentOutputs: [],
      followUps: [],
      activity: [],
      references: [],
      sources: [],
      actions: [],
      ...detail,
    },
  }),
});

const waiting = item('need', 'Find a hotel near the Lisbon office', {
  summaryText:
    'Two notes name a hotel within ten minutes of the office. Which one shall I put into the itinerary?\n\n- **Casa do Largo:** quiet, breakfast from seven\n- **Pátio Nove:** five minutes on foot, small rooms',
  actions: [{ label: 'Choose a hotel', action: 'respond', kind: 'primary' }],
  activity: [
    step('need', 'Need you - Which hotel?', '9:52 am'),
    step('active', 'Searched recaps for “hotel *Lisbon*”, found 4', '9:50 am'),
    step('active', 'Read “Lisbon itinerary”', '9:21 am'),
    step('sugg', 'Created from a chat', '9:20 am'),
  ],
  extractedContext: 'Find a hotel close to the Lisbon office for May 12 to 14, three rooms, within the travel budget.',
});

const card = {
  cardId: 'task-detail-1',
  type: 'TaskCard',
  shell: { id_str: '1', headline: 'Collect everything about Lisbon', status: 'needs_you', timestamp: 1_760_000_000 },
  slots: {
    preview: [],
    cta: { buttons: [{ label: 'Look again', action: 'respond', variant: 'primary' }] },
    form: { fields: [{ id: 'words', label: 'Which other words should I look for?', mode: 'text', required: true }] },
  },
};
const carded = item('need', 'Collect everything about Lisbon', {
  detailCard: agentCardToLocal(card, 'kit', 0),
  activity: [step('need', 'Need you - Which other words should I look for?', 'Just now'), step('active', 'Active', '1m ago')],
  extractedContext: 'Collect everything about Lisbon',
});

const file = { icon: 'file-text', title: 'Interview questions.md', meta: 'md · Yesterday', resType: 'md' } as const;
const done = item('done', 'Questions for the interview', {
  summaryText: 'Five questions about craft and three about teamwork, each with what a good answer would show.',
  activity: [step('done', 'Done - Wrote “Interview questions”', 'Yesterday'), step('active', 'Active', 'Yesterday')],
  references: [
    { ...file, target: { kind: 'resource', id: '1' } },
    { icon: 'file-text', title: '17', meta: 'Missing resource' },
  ],
  sources: [
    { icon: 'target', title: 'Hiring a designer', meta: 'Parent Task Id', target: { kind: 'task', id: '2' } },
    { icon: 'target', title: 'r-17', meta: 'Connector' },
  ],
  followUps: [
    { id: 'made', title: 'Remind me to read the questions', status: 'created', createdTaskId: '3' },
    { id: 'busy', title: 'Collect what was said about the budget', status: 'suggested', createdTaskId: '' },
    { id: 'free', title: 'Collect what was said about the “last brief”', status: 'suggested', createdTaskId: '' },
  ],
});

const PAGES = [
  ['Waits for the user', waiting],
  ['With a card of its own', carded],
  ['Done', done],
  ['Suggested, and nothing else known', item('sugg', 'Book a table for the team dinner')],
] as const;

export function TaskPages() {
  return (
    <>
      {PAGES.map(([label, task]) => (
        <Row key={label} label={label}>
          <div className="kit-task-page">
            <TaskDetailPage task={task} tasks={CONTROLS} />
          </div>
        </Row>
      ))}
      <Row label="While it loads">
        <div className="kit-task-page">
          <TaskDetailPage task={waiting} tasks={CONTROLS} detailLoading />
        </div>
      </Row>
    </>
  );
}
