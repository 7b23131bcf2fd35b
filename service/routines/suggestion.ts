import { withCapitals } from '../../common/spoken-words.ts';
import { readWhen } from '../language/when.ts';
import type { Session } from '../listening/sessions.ts';

/** The to-do that the user is offered for a thing to do that was spoken of at that moment of a session. */
export function suggestionOf({ started_at, time_zone }: Session, task: string, startMs: number) {
  const when = readWhen(task, started_at + Math.floor(startMs / 1000), time_zone);
  const rest = when?.rest.replace(/\s+(?:by|until|till|before|on|at)$/u, '').trim();
  const deadline_at = when && when.at > Date.now() / 1000 ? when.at : null;
  return { content: withCapitals(rest || task), deadline_at, stage: 'suggestion' } as const;
}
