import { listed } from '../language/wording.ts';
import type { Found, Task } from './tasks.ts';

/** What there is to say of a task, in the words of the assistant. */

/** What is to be done for it, and what is to come of it. */
export const describeGoal = ({ subject }: Task, searches: readonly { readonly place: string }[]): string =>
  `Look for “${subject}” in ${listed(searches.map(({ place }) => place))}, and put all that there is into one file.`;

/** What the user has to tell before it can go on. */
export const questionOf = ({ subject }: Pick<Task, 'subject'>): string =>
  `I found nothing about “${subject}”. Which other words should I look for?`;

/** What came of it; nothing while it has found nothing. */
export function summaryOf({ found }: Pick<Task, 'found'>): string {
  const places = found.filter(({ findings }) => findings.length > 0).map(({ place }) => place);
  const count = found.reduce((sum, { findings }) => sum + findings.length, 0);
  return count === 0 ? '' : `Found ${count === 1 ? 'one thing' : `${count} things`} in ${listed(places)}`;
}

/** What a change to its present state means. */
export function describeStatus(task: Task): string {
  switch (task.status) {
    case 'in_progress':
      return `Looking for “${task.subject}”`;
    case 'needs_you':
      return questionOf(task);
    case 'done':
      return summaryOf(task);
    case 'cancelled':
      return 'Task cancelled';
    default:
      return '';
  }
}

export const describeSearch = ({ subject }: Task, found: Found): string =>
  `Searched ${found.place} for “${subject}”, ${found.findings.length === 0 ? 'found nothing' : `found ${found.findings.length}`}`;
