import type { ServiceContext } from '../context.ts';
import { asDrawn } from '../language/write-markdown.ts';
import { now } from '../store.ts';
import type { Line, Section } from './jobs.ts';
import { toMessageText, withoutSpeaker } from './report.ts';
import type { ActiveRoutine } from './routines.ts';

/** Knows what routines have told of late: nobody wants to read it again. */

type Sources = Pick<ServiceContext, 'chats' | 'routines'>;
type Own = Pick<ActiveRoutine, 'account' | 'id'>;

/** So many of the last messages of all routines are searched for it. */
const MOST_SEARCHED = 100;

/** Knows the lines that other routines have told since then, and not in silence. */
export function toldByOthers({ account, id }: Own, since: number, { chats, routines }: Sources): (line: Line) => boolean {
  const isHeard = (routine: string) => routine !== id && !routines.settings.of(routine).is_silent;
  const others = routines.outputs
    .ofRuns(account, { time: now() + 1, id: 0 }, MOST_SEARCHED)
    .filter(({ routine, created_at }) => created_at >= since && isHeard(String(routine)));
  const texts = others.map(({ routine, message }) => {
    const chat = chats.findOfRoutine(account, String(routine));
    return asDrawn((chat && chats.messages.find(chat, String(message))?.text) ?? '');
  });
  return (line) => texts.some((text) => text.includes(withoutSpeaker(line)));
}

/** Whether the last that the routine has told since then is the same, word for word. What is still due, or in the calendar, is worth that. */
export function hasSaid({ account, id }: Own, sections: readonly Section[], since: number, { chats, routines }: Sources): boolean {
  if (sections.length === 0 || sections.some(({ lines, isInMessage }) => isInMessage || lines.length === 0)) return false;
  const [last] = routines.outputs.ofRuns(account, { time: now() + 1, id: 0 }, 1, id);
  const chat = chats.findOfRoutine(account, id);
  if (!last || !chat || last.created_at < since) return false;
  return chats.messages.find(chat, String(last.message))?.text === toMessageText(sections);
}
