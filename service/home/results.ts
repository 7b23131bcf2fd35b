import type { HomeArtifact, HomeDelivery } from '../../common/home-feed.ts';
import type { Todo } from '../../common/server/api/tasks.ts';
import type { ChatMessage } from '../../common/services/chat/chat.ts';
import { contentTypeOf } from '../files/content-type.ts';
import type { StoredFile } from '../files/files.ts';
import { asDrawn, plain } from '../language/write-markdown.ts';
import { type Output, quoteOf, runIdOf } from '../routines/outputs.ts';
import { isSchedule, type JobName, meetingTimeOf } from '../routines/plan.ts';
import { describeDue, MEANT_FOR } from '../routines/report.ts';
import { now, type Position } from '../store.ts';
import { atAGlance } from './at-a-glance.ts';
import type { HomeEntry, HomeSource, HomeSources } from './source.ts';

/** What routines have found at their times and after meetings. */

/** What a run has told, in the words of its message. */
interface Told {
  readonly title: string;
  /** Markdown, as the message is. */
  readonly rest: string;
  readonly text: string;
}

/** The first line is the title, unless that says only how late it comes. */
function readTold(text: string): Told {
  const [first = '', ...others] = text.split('\n\n');
  const [line = '', ...rest] = first.startsWith(MEANT_FOR) && others.length > 0 ? others : [first, ...others];
  return { title: asDrawn(line).replace(/:$/, ''), rest: rest.join('\n\n'), text };
}

export const toFileArtifact = (file: StoredFile): HomeArtifact => {
  const mime_type = contentTypeOf(file);
  return {
    artifact_id: file.id,
    kind: mime_type.startsWith('image/') ? 'image' : 'file',
    title: file.name,
    mime_type,
    size_bytes: file.size,
    target: { kind: 'resource', resource_id: file.id },
  };
};

const todosIn = (cardsJson: ChatMessage['cardsJson']): string[] =>
  cardsJson.flatMap((card) => JSON.parse(card).dataSource?.todo_id_strs ?? []);

/** Those that are open and not put off: these come again in their time. */
function stillDue(shown: readonly string[], output: Output, isReminder: boolean, { chats, routines, todos }: HomeSources): Todo[] {
  const { account, created_at, message } = output;
  const routine = String(output.routine);
  const until = isReminder ? created_at : (routines.findActive(account, routine)?.next_at ?? Infinity);
  const open = todos.some(account, shown).filter(({ completed, deadline_at }) => !completed && (deadline_at ?? 0) <= until);
  const chat = isReminder && open.length > 0 ? chats.findOfRoutine(account, routine) : undefined;
  // Of several reminders of one thing, the last is enough.
  return chat ? open.filter(({ id_str }) => !chats.messages.isShownAgain(chat, String(message), id_str)) : open;
}

const NOTHING_DUE = 'Nothing is due.';
const COUNTED = /^(?:One thing is|(?<count>\d+) things are) due\.$/m;

/** A run has counted what was due at its time. So many of these are done or put off by now. */
function recount(text: string, gone: number): Told {
  const told = readTold(
    text.replace(COUNTED, (_, count = '1') => (Number(count) > gone ? describeDue(Number(count) - gone) : NOTHING_DUE)),
  );
  return told.title === NOTHING_DUE && told.rest ? readTold(told.rest) : told;
}

const toTodoArtifact = ({ id_str, content }: Todo): HomeArtifact => ({
  ...{ artifact_id: `todo-${id_str}`, kind: 'todo', title: content },
  target: { kind: 'todo' },
});

export interface Result extends Told {
  readonly output: Output;
  /** That of the routine; null where it has none yet. */
  readonly chat: number | null;
  readonly file: StoredFile | undefined;
  /** The file comes first. */
  readonly artifacts: readonly HomeArtifact[];
}

/** Reads what a run has told; nothing where its message has gone, or all that it only reminds of is done or put off. */
export function readResult(output: Output, sources: HomeSources): Result | undefined {
  const { account, routine, message: id } = output;
  const { chats, files, routines } = sources;
  const chat = chats.findOfRoutine(account, String(routine));
  const message = chat && chats.messages.find(chat, String(id));
  // What was found in a session is there as long as that is.
  if (!message && output.listening === null) return undefined;
  const { text, cardsJson } = message ?? { text: plain(quoteOf(output)), cardsJson: [] };
  const fileId = routines.outputs.fileOf(output);
  const file = fileId ? files.find(account, fileId) : undefined;
  const shown = todosIn(cardsJson);
  const isReminder = shown.length > 0 && routines.find(account, String(routine))?.isBuiltin === true;
  const open = shown.length > 0 ? stillDue(shown, output, isReminder, sources) : [];
  const artifacts = [...(file ? [toFileArtifact(file)] : []), ...open.map(toTodoArtifact)];
  const result = { ...recount(text, shown.length - open.length), output, chat: chat?.id ?? null, file, artifacts };
  if (!isReminder) return result;
  // It said that they are due now, which was then.
  return open.length > 0 ? { ...result, title: describeDue(open.length), rest: '' } : undefined;
}

function toEntry(output: Output, sources: HomeSources): HomeEntry {
  const { id, account, routine, created_at: time } = output;
  const routine_id = String(routine);
  const delivery: HomeDelivery = { kind: 'routine_delivery', routine_id, delivery_id: String(id) };
  return {
    ...{ id, time },
    show: () => {
      const result = readResult(output, sources);
      if (!result) return undefined;
      const { chat: chat_id, title, rest, artifacts, file } = result;
      // Pages ask whether there is more to see. All that the routine has written can be seen beside its chat.
      const artifact_count = file && sources.routines.outputs.hasManyFiles(routine) ? artifacts.length + 1 : artifacts.length;
      return {
        shown: {
          ...{ kind: 'routine_delivery', delivery, title, summary: atAGlance(rest) || null },
          ...{ primary_artifact: artifacts[0] ?? null, artifact_count },
          ...{ owner_routine: { routine_id, chat_id }, routine_chat_navigation: true },
          detail: { kind: 'delivery', delivery, tab: 'body' },
          chat: {
            ...{ kind: 'delivery', delivery, anchor: { kind: 'body' } },
            chat_id,
            chat_type: 'routine_chat',
            message_id: output.message,
          },
        },
        marks: {
          read_state: output.is_viewed ? 'read' : 'unread',
          // Pages ask whether there is any. To count them would change every row with each new result.
          unread_delivery_count: Number(sources.routines.outputs.hasUnviewed(routine)),
        },
      };
    },
    markRead: () => sources.routines.markViewed(account, routine_id, runIdOf(output), String(id)),
  };
}

const NEWEST: Position = { time: Number.MAX_SAFE_INTEGER, id: Number.MAX_SAFE_INTEGER };

/** What they tell is so on one day only. */
const OF_THE_DAY: readonly JobName[] = ['todos', 'agenda', 'notes', 'preparation'];

/**
 * Says which results of a routine still count. Where it works at set times, nobody needs yesterday's agenda, also if today has none.
 * What it tells before a meeting is for those who are about to go there.
 */
function currentOf({ account, routine }: Output, { routines }: HomeSources): (output: Output) => boolean {
  const id = String(routine);
  const { plan } = routines.instructionsOf(account, id) ?? {};
  if (!plan) return () => true;
  if (!isSchedule(plan.when)) {
    const { side, lead = 0 } = meetingTimeOf(plan.when) ?? {};
    // The meeting's own row shows what was prepared for it.
    if (side === 'before' && plan.jobs.every((job) => job === 'preparation')) return () => false;
    return ({ created_at }) => side !== 'before' || created_at + lead * 60 > now();
  }
  const [newest] = routines.outputs.ofRuns(account, NEWEST, 1, id);
  const since = plan.jobs.some((job) => OF_THE_DAY.includes(job)) ? (routines.find(account, id)?.lastRunAt ?? 0) : 0;
  return (output) => output.id === newest?.id && output.created_at >= since;
}

/** Among everything else, a row is there for what matters now. */
const asNews = (entry: HomeEntry): HomeEntry => ({
  ...entry,
  show: () => {
    const told = entry.show();
    return told?.shown.title === NOTHING_DUE ? undefined : told;
  },
});

export const routineResults: HomeSource = {
  name: 'result',
  list: ({ account, routine }, after, limit, sources) => {
    const outputs = sources.routines.outputs.ofRuns(account, after, limit, routine);
    if (routine !== undefined) return outputs.map((output) => toEntry(output, sources));
    const routines = new Map(outputs.map((output) => [output.routine, output]));
    const isCurrent = new Map([...routines].map(([id, output]) => [id, currentOf(output, sources)]));
    return outputs.map((output) => {
      const entry = toEntry(output, sources);
      return isCurrent.get(output.routine)?.(output) ? asNews(entry) : { ...entry, show: () => undefined };
    });
  },
  find: (account, id, sources) => {
    const output = sources.routines.outputs.find(account, id);
    return output?.type === 'message' ? toEntry(output, sources) : undefined;
  },
};
