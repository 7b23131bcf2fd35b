import { displayText, type JsonRecord, recordOf, textOf, withoutAbsent } from '../../../common/loose-values.ts';
import type { MessageRefer, SkillItem } from '../../workspace/chat-records.ts';

/**
 * A message can name one skill, whose command stands at the head of the text, and one routine, which shows
 * beside the text. "/" and "@" open the menus from which they are chosen.
 */

export interface RoutineItem {
  readonly id: string;
  readonly title: string;
  readonly description?: string;
  readonly icon?: string;
  readonly iconUrl?: string;
}

// Skills

/** The skills that can be chosen now, and all whose commands are recognised in messages. */
export function mapComposerSkillCatalog(answer: unknown) {
  const { items } = recordOf(answer);
  const pickerItems: SkillItem[] = [];
  const messageItems: SkillItem[] = [];
  for (const record of Array.isArray(items) ? items.map(recordOf) : []) {
    const item = skillItem(record);
    if (!item) continue;
    messageItems.push(item);
    if (textOf(record.activation_status) !== 'paused' && recordOf(record.actions).use === true) pickerItems.push(item);
  }
  return { pickerItems, messageItems };
}

function skillItem(record: JsonRecord): SkillItem | undefined {
  const id = textOf(record.skill_id);
  const command = normalizeSlashCommand(textOf(record.slash_command));
  if (!id || !command) return undefined;
  return withoutAbsent({
    id,
    command,
    title: displayText(record.title) || command,
    description: displayText(record.summary) || undefined,
    icon: textOf(record.icon) || undefined,
    iconUrl: textOf(record.icon_url) || undefined,
  });
}

const normalizeSlashCommand = (command: string) => (command && !command.startsWith('/') ? `/${command}` : command);

/** Commands that begin with the query first, then what contains it. */
export function filterComposerSkills(items: readonly SkillItem[], query: string): SkillItem[] {
  const needle = query.toLowerCase();
  const nameOf = ({ command }: SkillItem) => command.slice(1).toLowerCase();
  const isFirst = (item: SkillItem) => nameOf(item).startsWith(needle);
  const contains = (item: SkillItem) => nameOf(item).includes(needle) || item.title.toLowerCase().includes(needle);
  return [...items.filter(isFirst), ...items.filter((item) => !isFirst(item) && contains(item))];
}

export const slashQueryFromDraft = (draft: string): string | undefined => draft.match(/^\/(\S*)$/)?.[1];

export const draftKeepsSelectedSkill = (draft: string, { command }: SkillItem): boolean => draft.trimStart().split(/\s/, 1)[0] === command;

/** What the user typed behind the command; nothing where the draft doesn't begin with it. */
export function selectedSkillDraftSuffix(draft: string, { command }: SkillItem): string | undefined {
  if (!draft.startsWith(command)) return undefined;
  const rest = draft.slice(command.length);
  return rest === '' || /^\s/.test(rest) ? rest.replace(/^ /, '') : undefined;
}

export const draftFromSelectedSkillSuffix = (suffix: string, { command }: SkillItem): string => `${command} ${suffix}`;

export type InlineSegment = { readonly kind: 'text'; readonly text: string } | { readonly kind: 'skill'; readonly skill: SkillItem };

/** A sent text with the commands in it set apart. */
export function parseInlineSkillSegments(text: string, items: readonly SkillItem[]): InlineSegment[] {
  const skills = new Map(items.map((item) => [item.command, item]));
  const segments: InlineSegment[] = [];
  let end = 0;
  const addText = (to: number) => {
    if (to > end) segments.push({ kind: 'text', text: text.slice(end, to) });
  };
  for (const { 0: command, index } of text.matchAll(/(?<!\S)\/[A-Za-z0-9_-]+/g)) {
    const skill = skills.get(command);
    if (!skill) continue;
    addText(index);
    segments.push({ kind: 'skill', skill });
    end = index + command.length;
  }
  addText(text.length);
  return segments.length > 0 ? segments : [{ kind: 'text', text }];
}

// Routines

/** What stands behind an "@" at the end of the draft, and where that "@" is. */
export function routineQueryFromDraft(draft: string): { readonly query: string; readonly start: number } | undefined {
  const match = draft.match(/(?<!\S)@([^\s@]*)$/);
  return match ? { query: match[1] ?? '', start: match.index ?? 0 } : undefined;
}

export function filterComposerRoutines(items: readonly RoutineItem[], query: string): RoutineItem[] {
  const needle = query.toLocaleLowerCase();
  return items.filter(({ title }) => title.toLocaleLowerCase().includes(needle));
}

export function routineMentionRefer({ id, title }: RoutineItem): MessageRefer {
  return {
    routine_ids: [id],
    ...(title.trim() && { quoted_text: title.trim() }),
    view: { page: 'sidekick_detail', snapshot: { sidekick_id: id } },
  };
}
