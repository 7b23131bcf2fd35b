import type { Todo } from '../../common/server/api/tasks.ts';
import type { LanguageReader } from '../language/reader.ts';
import { newTasks } from '../language/talk/same-tasks.ts';

/** "Paul: send the texts" is something else than to send them. */
export const OWNER = /^[\p{L}\p{N}.’' -]{1,40}: /u;

/** What sets two to-dos apart, however alike their words are: whose they are, and each number in them. */
const apartIn = (content: string): string => [OWNER.exec(content)?.[0] ?? '', ...(content.match(/\d+/g) ?? [])].join(' ');

/**
 * One thing to do stands among others once, though it was told twice in other words: the one that says more. What has the very same
 * words was meant twice, such as the pills in the morning and in the evening.
 */
export async function eachOnce<T extends Pick<Todo, 'content'>>(todos: readonly T[], reader: Pick<LanguageReader, 'read'>): Promise<T[]> {
  const contents = [...new Set(todos.map(({ content }) => content))].toSorted((a, b) => b.length - a.length);
  const told = new Set<string>();
  for (const apart of new Set(contents.map(apartIn))) {
    const alike = contents.filter((content) => apartIn(content) === apart);
    const tasks = alike.map((content) => ({ content, task: content.replace(OWNER, '') }));
    for (const { content } of await newTasks(tasks, [], reader)) told.add(content);
  }
  return todos.filter(({ content }) => told.has(content));
}
