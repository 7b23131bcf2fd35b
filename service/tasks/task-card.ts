import { SEARCHES } from '../assistant/searches/searches.ts';
import { capitalized } from '../language/wording.ts';
import type { Topic } from '../memory/topics.ts';
import { searchesOf } from './collecting.ts';
import { questionOf } from './describe-task.ts';
import { type Task, type TaskStatus, type TaskVerb, titleOfTask } from './tasks.ts';

/** How a task shows in a chat: what it has come to, what it needs to know, and what can be done about it. */

type Button = readonly [verb: TaskVerb | 'dismiss' | 'view', label: string, variant: 'primary' | 'secondary'];

const CANCEL: Button = ['cancel', 'Cancel', 'secondary'];
const VIEW: Button = ['view', 'View task', 'secondary'];

/** A card has room for two. What is missing here, the task's page has. */
const BUTTONS: Readonly<Record<TaskStatus, readonly Button[]>> = {
  suggested: [
    ['accept', 'Accept', 'primary'],
    ['dismiss', 'Dismiss', 'secondary'],
  ],
  in_progress: [['pause', 'Pause', 'secondary'], VIEW],
  needs_you: [['respond', 'Look again', 'primary'], CANCEL],
  paused: [['resume', 'Resume', 'primary'], CANCEL],
  failed: [['retry', 'Retry', 'primary'], CANCEL],
  done: [VIEW],
  cancelled: [['retry', 'Restore', 'secondary']],
};

/** Each question is a field of its own, so that what was typed for an earlier one doesn't answer it. */
export const wordsField = ({ questions }: Task): string => `words-${questions}`;

function formOf(task: Task) {
  if (task.status === 'suggested') {
    const options = SEARCHES.map(({ name, place }) => ({ id: name, label: capitalized(place) }));
    const value = options.map(({ id }) => id);
    return { fields: [{ id: 'places', label: 'Where should I look?', mode: 'multi', required: true, options, value }] };
  }
  if (task.status !== 'needs_you') return undefined;
  return { fields: [{ id: wordsField(task), label: questionOf(task), mode: 'text', required: true }] };
}

/** What came of each place so far. */
function progressOf(task: Task) {
  const { status, found } = task;
  return searchesOf(task).map(({ place }, index) => {
    const count = found[index]?.findings.length;
    const isNow = status === 'in_progress' && index === found.length;
    const value = count === undefined ? (isNow ? 'In progress' : 'Not yet') : count === 0 ? 'Nothing found' : `${count} found`;
    return { label: capitalized(place), value };
  });
}

export function toTaskCard(task: Task, fileName: string | undefined, topic?: Pick<Topic, 'id' | 'title'>) {
  const { id, status, resource, updated_at } = task;
  const id_str = String(id);
  const hasBegun = status !== 'suggested' && status !== 'needs_you' && (status !== 'cancelled' || task.found.length > 0);
  const file = { type: 'Note', props: { title: fileName, url: `zelu://resource/detail?id=${resource}` }, fallbackText: fileName };
  const progress = { type: 'KVRowGroup', props: { rows: progressOf(task) } };
  const buttons = BUTTONS[status].map(([verb, label, variant]) => ({ action: `zelu://action/task-${verb}?id_str=${id}`, label, variant }));
  return {
    id_str,
    shell: {
      ...{ id_str, headline: titleOfTask(task), status, timestamp: updated_at },
      ...(topic && { topic: { id: String(topic.id), label: topic.title } }),
    },
    slots: {
      preview: [...(fileName ? [file] : []), ...(hasBegun ? [progress] : [])],
      cta: { buttons },
      form: formOf(task),
    },
  };
}
