import { SEARCHES, type Search } from '../assistant/searches/searches.ts';
import { type ServiceText, say, sayAsPages } from '../i18n/texts.ts';
import { capitalized } from '../language/wording.ts';
import type { Topic } from '../memory/topics.ts';
import { searchesOf } from './collecting.ts';
import { questionOf } from './describe-task.ts';
import { type Task, type TaskStatus, type TaskVerb, titleOfTask } from './tasks.ts';

/** How a task shows in a chat: what it has come to, what it needs to know, and what can be done about it. */

type Button = readonly [verb: TaskVerb | 'dismiss' | 'view', label: () => string, variant: 'primary' | 'secondary'];

const CANCEL: Button = ['cancel', () => sayAsPages('common.cancel'), 'secondary'];
const VIEW: Button = ['view', () => sayAsPages('task.action.viewTask'), 'secondary'];

/** A card has room for two. What is missing here, the task's page has. */
const BUTTONS: Readonly<Record<TaskStatus, readonly Button[]>> = {
  suggested: [
    ['accept', () => sayAsPages('task.action.accept'), 'primary'],
    ['dismiss', () => sayAsPages('task.action.dismiss'), 'secondary'],
  ],
  in_progress: [['pause', () => sayAsPages('common.pause'), 'secondary'], VIEW],
  needs_you: [['respond', () => say('task.lookAgain'), 'primary'], CANCEL],
  paused: [['resume', () => sayAsPages('common.resume'), 'primary'], CANCEL],
  failed: [['retry', () => sayAsPages('common.retry'), 'primary'], CANCEL],
  done: [VIEW],
  cancelled: [['retry', () => say('task.restore'), 'secondary']],
};

/** Each question is a field of its own, so that what was typed for an earlier one doesn't answer it. */
export const wordsField = ({ questions }: Task): string => `words-${questions}`;

const PLACES = {
  search_about_you: 'task.place.search_about_you',
  search_captures: 'task.place.search_captures',
  search_files: 'task.place.search_files',
  search_meetings: 'task.place.search_meetings',
  search_messages: 'task.place.search_messages',
  search_people: 'task.place.search_people',
  search_recaps: 'task.place.search_recaps',
  search_todos: 'task.place.search_todos',
} as const;

function nameOfPlace({ name, place }: Pick<Search, 'name' | 'place'>): string {
  const key = PLACES[name as keyof typeof PLACES] as ServiceText | undefined;
  return key ? say(key) : capitalized(place);
}

function formOf(task: Task) {
  if (task.status === 'suggested') {
    const options = SEARCHES.map(({ name, place }) => ({ id: name, label: nameOfPlace({ name, place }) }));
    const value = options.map(({ id }) => id);
    return { fields: [{ id: 'places', label: say('task.whereToLook'), mode: 'multi', required: true, options, value }] };
  }
  if (task.status !== 'needs_you') return undefined;
  return { fields: [{ id: wordsField(task), label: questionOf(task), mode: 'text', required: true }] };
}

/** What came of each place so far. */
function progressOf(task: Task) {
  const { status, found } = task;
  return searchesOf(task).map((search, index) => {
    const count = found[index]?.findings.length;
    const isNow = status === 'in_progress' && index === found.length;
    const value =
      count === undefined
        ? say(isNow ? 'task.inProgress' : 'task.notYet')
        : count === 0
          ? say('task.nothingFound')
          : say('task.found', { value: count });
    return { label: nameOfPlace(search), value };
  });
}

export function toTaskCard(task: Task, fileName: string | undefined, topic?: Pick<Topic, 'id' | 'title'>) {
  const { id, status, resource, updated_at } = task;
  const id_str = String(id);
  const hasBegun = status !== 'suggested' && status !== 'needs_you' && (status !== 'cancelled' || task.found.length > 0);
  const file = { type: 'Note', props: { title: fileName, url: `zelu://resource/detail?id=${resource}` }, fallbackText: fileName };
  const progress = { type: 'KVRowGroup', props: { rows: progressOf(task) } };
  const buttons = BUTTONS[status].map(([verb, label, variant]) => ({
    action: `zelu://action/task-${verb}?id_str=${id}`,
    label: label(),
    variant,
  }));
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
