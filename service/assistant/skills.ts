import type { ChatMessageReference } from '../../common/services/chat/chat.ts';
import type { Reply } from '../chat/reply.ts';
import { noteTodos } from './orders/note-todos.ts';
import { findEverywhere } from './searches/find-everywhere.ts';
import type { Request, Search, Sources } from './searches/searches.ts';

/** How a user wants a skill to work. */
export interface SkillSettings {
  /** The names of the searches that it makes; all that it can make where none is named. */
  readonly places: readonly string[];
  /** How much it shows, or takes at once; as much as it can where nothing is said. */
  readonly most: number | null;
}

/** Something that the assistant does when the user chooses it by its command. */
export interface Skill {
  readonly id: string;
  /** Begins with "/". */
  readonly command: string;
  readonly title: string;
  readonly summary: string;
  readonly icon: string;
  /** Where it can look. */
  readonly searches: readonly Search[];
  /** What can be written behind the command. */
  readonly examples: readonly string[];
  /** What it does with such settings, in sentences without their subject: "Looks in your files". */
  describe(settings: SkillSettings): readonly string[];
  /** The request's text comes without the command. */
  carryOut(request: Request, sources: Sources, reply: Reply, settings: SkillSettings): Promise<void>;
}

export const SKILLS: readonly Skill[] = [noteTodos, findEverywhere];

/** The page from which the user asks about a skill, and doesn't use it. */
const SKILL_PAGE = 'skill_detail';

const named = (ids: readonly string[] | undefined): Skill | undefined => SKILLS.find(({ id }) => ids?.includes(id));

/** The message says which skill it is for. A command that was only typed means nothing. */
export const chosenSkill = (refer: ChatMessageReference | undefined): Skill | undefined =>
  refer?.view?.page === SKILL_PAGE ? undefined : named(refer?.skillIds);

/** The skill that a message is about: its user changes it, or asks what it does. */
export function discussedSkill(refer: ChatMessageReference | undefined): Skill | undefined {
  if (refer?.skillEditId) return named([refer.skillEditId]);
  return refer?.view?.page === SKILL_PAGE ? named(refer.skillIds) : undefined;
}

export function withoutCommand(text: string, { command }: Skill): string {
  const rest = text.trimStart();
  return rest.startsWith(command) && !/^\S/.test(rest.slice(command.length)) ? rest.slice(command.length).trimStart() : text;
}
