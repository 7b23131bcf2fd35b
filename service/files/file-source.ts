import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { quoteOf } from '../routines/outputs.ts';
import { titleOfTask } from '../tasks/tasks.ts';
import { captureIn } from '../timeline/capture-texts.ts';
import type { StoredFile } from './files.ts';
import type { ListedName } from './listed-files.ts';

/** Where something in the list of files comes from, as its page tells it. */
export interface FileSource {
  readonly source_kind: 'calendar' | 'chat' | 'routine' | 'listening_session' | 'uploaded_file';
  readonly title: string;
  /** What was said or written that has led to it. */
  readonly quote: string;
  /** In seconds. */
  readonly occurred_at: number;
}

type Sources = Pick<
  ServiceContext,
  'store' | 'calendar' | 'chats' | 'files' | 'listenings' | 'listedFiles' | 'routines' | 'tasks' | 'timelines' | 'transcripts'
>;

const KINDS: Readonly<Record<string, FileSource['source_kind']>> = { listening_chat: 'listening_session', routine_chat: 'routine' };

function sourceIn(chat: Chat | undefined, quote: string, occurred_at: number): FileSource {
  return { source_kind: chat ? (KINDS[chat.type] ?? 'chat') : 'uploaded_file', title: chat?.title ?? '', quote, occurred_at };
}

export function sourceOf(sources: Sources, account: number, { kind, ref }: ListedName): FileSource | undefined {
  const { chats, files, listedFiles, timelines } = sources;
  if (kind === 'file') {
    const file = files.find(account, ref);
    return file && sourceOfFile(sources, account, file);
  }
  if (kind === 'link') {
    const link = listedFiles.links.find(account, ref);
    return link && sourceIn(chats.find(account, link.chat), link.sentence, link.created_at);
  }
  const note = kind === 'note' ? timelines.captures.find(account, ref) : undefined;
  if (!note) return undefined;
  const said = sources.transcripts.saidAt(Number(note.listeningId), note.markerMs);
  return sourceIn(chats.find(account, Number(note.chatId)), said, note.createdAt);
}

function sourceOfFile(sources: Sources, account: number, file: StoredFile): FileSource {
  const { chats, routines, store, tasks } = sources;
  const { id, source, source_id, created_at } = file;
  if (source === 'artifacts') {
    const [task] = tasks.some(account, [source_id.replace('task/', '')]);
    const ordered = store.prepare<[number, number], string>(
      "SELECT text FROM chat_message WHERE chat = ? AND role = 'user' AND created_at <= ? ORDER BY id DESC LIMIT 1",
    );
    const order = task && (ordered.pluck().get(task.chat, task.created_at) || titleOfTask(task));
    return sourceIn(task && chats.find(account, task.chat), order ?? '', task?.created_at ?? created_at);
  }
  if (source === 'meetings') {
    const title = sources.calendar.find(account, source_id)?.title ?? '';
    return { source_kind: 'calendar', title, quote: '', occurred_at: created_at };
  }
  const chat = chats.find(account, Number(source_id));
  if (chat?.type === 'listening_chat') return sourceIn(chat, spokenBefore(sources, chat, file), created_at);
  if (chat?.type === 'routine_chat' && source === 'routines') {
    return sourceIn(chat, routines.find(account, chat.routine_id)?.goal ?? '', created_at);
  }
  const sentWith = store.prepare<[number, string], string>(
    "SELECT text FROM chat_message WHERE chat = ? AND role = 'user' AND instr(more, CAST(? AS BLOB)) > 0 ORDER BY id LIMIT 1",
  );
  return sourceIn(chat, (chat && sentWith.pluck().get(chat.id, id)) ?? '', created_at);
}

/** What was said when something was captured, or what a routine has found first. */
function spokenBefore({ listenings, routines, timelines, transcripts }: Sources, { id, account }: Chat, file: StoredFile): string {
  const session = listenings.find(account, { chatId: id });
  if (!session) return '';
  const captures = timelines.rows(session, { objectType: 'capture' }).map(captureIn);
  const capture = captures.find((each) => each?.resourceId === file.id);
  if (capture) return transcripts.saidAt(session.id, capture.markerMs);
  const outputs = routines.outputs.ofListening(session);
  const routine = outputs.find(({ object_id }) => object_id === file.id)?.routine;
  const found = outputs.find((output) => output.routine === routine && output.type !== 'file');
  return found ? quoteOf(found) : '';
}
