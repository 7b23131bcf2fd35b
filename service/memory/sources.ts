import { parse } from 'node:path';
import type { ServiceContext } from '../context.ts';
import { isMadeByZelu } from '../files/texts.ts';
import { writtenAll } from '../language/talk/spoken-sentences.ts';
import { titleOfTask } from '../tasks/tasks.ts';
import { ownPartOf } from './own-words.ts';

/** What topics are made of: all that the assistant's searches hold of what the user has said and written. */

/** A note in a chat by its message, a session by its chat, a text file and a task by their own ids. */
export interface SourceName {
  readonly account: number;
  readonly kind: 'note' | 'session' | 'file' | 'task';
  readonly ref: string;
}

/** What a source says. */
export interface SourceText {
  /** The chat with which it goes; 0 for none. */
  readonly chat: number;
  /** In seconds. */
  readonly madeAt: number;
  /** By the user or to them. What Zelu has put together itself repeats what is there anyway. */
  readonly isTold: boolean;
  /** What it is called, which says what it is about; empty where nobody has called it anything. */
  readonly title: string;
  /** Each can be quoted by itself. */
  readonly passages: readonly string[];
  /** Whether somebody else may have said a passage, by its place: their mum isn't the user's. */
  isOfOthers(place: number): boolean;
}

export type SourceStores = Pick<ServiceContext, 'store' | 'chats' | 'listenings' | 'transcripts' | 'files' | 'tasks'>;

interface NoteRow {
  readonly chat: number;
  readonly text: string;
  readonly created_at: number;
}

/** Answers nothing for what is gone, or has no words. */
export function readSource(source: SourceName, stores: SourceStores): SourceText | undefined {
  const read = READERS[source.kind](source, stores);
  return read?.passages.some((passage) => passage.trim()) ? read : undefined;
}

/** The points of a list stand for themselves. */
const linesOf = (text: string): string[] => text.split(/\n\s*(?:(?:[-*•]|\d+[.)]) +)?/u).filter(Boolean);

const READERS: Readonly<Record<SourceName['kind'], (source: SourceName, stores: SourceStores) => SourceText | undefined>> = {
  note({ account, ref }, { store }) {
    const find = store.prepare<[string, number], NoteRow>(
      `SELECT chat, text, created_at FROM chat_message WHERE id = ? AND account = ?
         AND (is_note = 1 OR id IN (SELECT message FROM memory_asked))`,
    );
    const note = find.get(ref, account);
    const passages = note && linesOf(ownPartOf(note.text));
    return passages && { chat: note.chat, madeAt: note.created_at, isTold: true, title: '', passages, isOfOthers: () => false };
  },
  session({ account, ref }, { listenings, transcripts, chats }) {
    const session = listenings.find(account, { chatId: ref });
    if (!session?.end_at) return undefined;
    const speech = transcripts.of(account, session.id);
    const user = transcripts.userIn(session);
    const title = chats.find(account, session.chat)?.title ?? '';
    const isOfOthers = (place: number) => user === undefined || speech[place]?.speaker !== user;
    return { chat: session.chat, madeAt: session.started_at, isTold: true, title, passages: speech.map(writtenAll), isOfOthers };
  },
  file({ account, ref }, { files }) {
    const file = files.find(account, ref);
    const passages = files.texts.of(ref);
    return (
      file && {
        ...{ chat: 0, madeAt: file.created_at, isTold: !isMadeByZelu(file), title: parse(file.name).name },
        ...{ passages, isOfOthers: () => true },
      }
    );
  },
  task({ account, ref }, { tasks }) {
    const [task] = tasks.some(account, [ref]);
    return task && { chat: 0, madeAt: task.created_at, isTold: true, title: '', passages: [titleOfTask(task)], isOfOthers: () => false };
  },
};
