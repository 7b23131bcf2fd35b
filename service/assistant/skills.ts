import type { ChatMessageReference } from '../../common/services/chat/chat.ts';
import type { Reply } from '../chat/reply.ts';
import type { Request, Sources } from './abilities.ts';
import { findEverywhere } from './find-everywhere.ts';
import { noteTodos } from './note-todos.ts';

/** Something that the assistant does when the user chooses it by its command. */
export interface Skill {
  readonly id: string;
  /** Begins with "/". */
  readonly command: string;
  readonly title: string;
  readonly summary: string;
  readonly icon: string;
  /** The request's text comes without the command. */
  carryOut(request: Request, sources: Sources, reply: Reply): Promise<void>;
}

export const SKILLS: readonly Skill[] = [noteTodos, findEverywhere];

/** The message says which skill it is for. A command that was only typed means nothing. */
export const chosenSkill = (refer: ChatMessageReference | undefined): Skill | undefined =>
  SKILLS.find(({ id }) => refer?.skillIds.includes(id));

export function withoutCommand(text: string, { command }: Skill): string {
  const rest = text.trimStart();
  return rest.startsWith(command) && !/^\S/.test(rest.slice(command.length)) ? rest.slice(command.length).trimStart() : text;
}
