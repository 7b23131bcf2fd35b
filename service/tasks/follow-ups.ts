import type { TaskFollowUp } from '../../common/server/api/tasks.ts';
import { askingAddress } from '../chat/messages.ts';
import type { ServiceContext } from '../context.ts';
import { say } from '../i18n/texts.ts';
import { wordsIn, wordsOf } from '../language/language.ts';
import type { LanguageReader } from '../language/reader.ts';
import { thingsIn } from '../language/things.ts';
import { type Task, titleOfTask } from './tasks.ts';

/** What may follow a finished task: to read what came of it, and to look for what else it spoke of. */

/** The only one that makes a task. */
export const NEXT_SEARCH = 'search';

/** So much of a result tells what it is about. */
const MOST_READ = 100;

/** What the findings speak of most that nobody had asked for; nothing where they speak of nothing else. */
export async function nextSubjectOf({ subject, found }: Task, reader: Pick<LanguageReader, 'read'>): Promise<string> {
  const texts = found.flatMap(({ findings }) => findings.map(({ text }) => text));
  const counts = new Map<string, number>();
  for (const thing of (await reader.read(texts.slice(0, MOST_READ))).flatMap(thingsIn)) {
    const other = wordsOf(thing).filter((word) => wordsIn(subject, [word]).length === 0);
    const name = other.join(' ');
    if (name) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  const [most = ['']] = [...counts].toSorted(([, one], [, other]) => other - one);
  return most[0];
}

export function followUpsOf(task: Task, { files, tasks }: Pick<ServiceContext, 'files' | 'tasks'>): TaskFollowUp[] {
  const { account, status, resource, next_subject } = task;
  const file = files.find(account, resource);
  if (status !== 'done' || !file) return [];
  const reading: TaskFollowUp = {
    id: 'reading',
    title: say('task.readTomorrow'),
    status: 'suggested',
    created_task_id: '',
    action: askingAddress(`Remind me tomorrow at 9 am to read “${file.name}”`),
  };
  const made = tasks.followerOf(task);
  if (!made && !next_subject) return [reading];
  const next: TaskFollowUp = {
    id: NEXT_SEARCH,
    title: titleOfTask(made ?? { subject: next_subject }),
    status: made ? 'created' : 'suggested',
    created_task_id: made ? String(made.id) : '',
  };
  return [reading, next];
}
