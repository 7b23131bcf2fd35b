import type { HomeArtifact, HomeDelivery } from '../../common/home-feed.ts';
import type { Todo } from '../../common/server/api/tasks.ts';
import type { ChatMessage } from '../../common/services/chat/chat.ts';
import { contentTypeOf } from '../files/content-type.ts';
import type { StoredFile } from '../files/files.ts';
import { asDrawn, plain } from '../language/write-markdown.ts';
import { type Output, quoteOf, runIdOf } from '../routines/outputs.ts';
import { describeDue, MEANT_FOR } from '../routines/report.ts';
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
  const { chats, files, routines, todos } = sources;
  const chat = chats.findOfRoutine(account, String(routine));
  const message = chat && chats.messages.find(chat, String(id));
  // What was found in a session is there as long as that is.
  if (!message && output.listening === null) return undefined;
  const { text, cardsJson } = message ?? { text: plain(quoteOf(output)), cardsJson: [] };
  const fileId = routines.outputs.fileOf(output);
  const file = fileId ? files.find(account, fileId) : undefined;
  const shown = todosIn(cardsJson);
  const isReminder = shown.length > 0 && routines.find(account, String(routine))?.isBuiltin === true;
  // What was put off meanwhile isn't due any more, and comes again in its time.
  const isMeant = ({ completed, deadline_at }: Todo) => !completed && !(isReminder && (deadline_at ?? 0) > output.created_at);
  const open = shown.length > 0 ? todos.some(account, shown).filter(isMeant) : [];
  const artifacts = [...(file ? [toFileArtifact(file)] : []), ...open.map(toTodoArtifact)];
  const result = { ...readTold(text), output, chat: chat?.id ?? null, file, artifacts };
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
          ...{ kind: 'routine_delivery', delivery, title, summary: rest.replace(/<\/?quote>/g, '') || null },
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

export const routineResults: HomeSource = {
  name: 'result',
  list: ({ account, routine }, after, limit, sources) =>
    sources.routines.outputs.ofRuns(account, after, limit, routine).map((output) => toEntry(output, sources)),
  find: (account, id, sources) => {
    const output = sources.routines.outputs.find(account, id);
    return output?.type === 'message' ? toEntry(output, sources) : undefined;
  },
};
