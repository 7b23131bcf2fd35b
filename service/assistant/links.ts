import type { FileKind } from '../../common/file-types.ts';
import type { Chat } from '../chat/chats.ts';
import { knownTypeOf } from '../files/content-type.ts';
import { documentKindOf } from '../files/documents/kind.ts';
import type { Unread } from '../files/documents/order.ts';
import type { Files, StoredFile } from '../files/files.ts';
import { LARGEST_TEXT } from '../files/texts.ts';
import { plain } from '../language/write-markdown.ts';
import type { Person } from '../people/people.ts';
import { addressOf, type Recap, titleOf } from '../recaps/recaps.ts';
import type { OwnSkill } from '../skills/skills.ts';
import type { Sources } from './searches/searches.ts';

/** How answers name what the user has: as links that open it. */

export const fileAddress = ({ id, name }: Pick<StoredFile, 'id' | 'name'>): string =>
  `zelu://resource?${new URLSearchParams({ id, title: name })}`;

export const fileLink = (file: Pick<StoredFile, 'id' | 'name'>): string => `[${plain(file.name)}](${fileAddress(file)})`;

export const recapLink = (recap: Pick<Recap, 'chat' | 'id' | 'title'>): string => `[${plain(titleOf(recap))}](${addressOf(recap)})`;

/** Opens what came of a session. */
export const sessionLink = ({ id, title }: Pick<Chat, 'id' | 'title'>): string => recapLink({ chat: id, id: '', title });

export interface NamedRoutine {
  readonly id: string;
  readonly name: string;
}

/** Opens the chat in which a routine tells what it has found. */
export const routineLink = ({ id, name }: NamedRoutine): string => `[${plain(name)}](zelu://sidekick?${new URLSearchParams({ id })})`;

export const skillLink = ({ id, title }: Pick<OwnSkill, 'id' | 'title'>): string =>
  `[${plain(title)}](zelu://memory/skill?${new URLSearchParams({ id })})`;

export const personLink = ({ id, name }: Pick<Person, 'id' | 'name'>): string =>
  `[${plain(name)}](zelu://memory/people?${new URLSearchParams({ id: String(id) })})`;

/** Opens the chat of the routine that lists them. */
export const todosLink = (account: number, { routines }: Pick<Sources, 'routines'>, name = 'to-dos'): string =>
  routineLink({ ...routines.forTodos(account), name });

const TEXT_KINDS: ReadonlySet<FileKind | undefined> = new Set<FileKind>(['text', 'markdown', 'html', 'sheet']);

/** A photo is never too long to read. */
const isLongText = (file: StoredFile) => file.size > LARGEST_TEXT && !documentKindOf(file) && TEXT_KINDS.has(knownTypeOf(file)?.kind);

/** Why a file can't be quoted, as the end of a sentence that has named it. */
export function unreadable(file: StoredFile, { documents }: Files): string {
  const why = documents.unreadBecause(file) ?? (isLongText(file) ? 'long' : undefined);
  return why ? REASONS[why] : 'I can’t read it as text';
}

const REASONS: Readonly<Record<Unread, string>> = {
  long: 'it’s too long for me to read',
  locked: 'it’s locked with a password',
  broken: 'it’s damaged, so I can’t read it',
  pictures: 'there are only pictures in it, and no text that I could read',
};
