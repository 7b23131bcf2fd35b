/*
 * Turns the service's untyped answers about skills into views with known fields, putting defaults
 * where a value is missing or of the wrong kind. A list answer goes item by item through
 * `mapSkillCard`, and the finished cards then go to `mapSkillGroups`, which sorts them by their
 * ids and statuses. An opened skill takes its own path through `mapSkillSheet`, which fills gaps
 * from a selection that may carry what a card already knew. Both paths read status, actions and
 * prompts with the same helpers. The last functions search the raw list instead, so that a write
 * can look for its effect there.
 */
import { i18n } from '../../common/i18n/i18n.ts';
import { asBoolean, displayText, isRecord, type JsonRecord, listOf, recordOf, textOf, withoutAbsent } from '../../common/loose-values.ts';
import { formatRelativeTime } from '../ui/relative-time.ts';
import type { SkillMark } from './skill-glyphs.ts';

/** What the pages show of skills, read from the service's loose answers. */

export type SkillStatus = 'loading' | 'error' | 'ready' | 'unavailable';

/** What can be done with a skill at present. */
export interface SkillActions {
  readonly use: boolean;
  readonly pause: boolean;
  readonly resume: boolean;
  readonly edit: boolean;
  readonly delete: boolean;
}

/**
 * Also the default fallback of `mapSkillActions`, so an action that neither the answer nor an
 * earlier view allows stays forbidden.
 */
export const NO_SKILL_ACTIONS: SkillActions = { use: false, pause: false, resume: false, edit: false, delete: false };

export interface SkillPrompt {
  readonly id: string;
  readonly text: string;
}

/** What a list and an opened skill both know. */
interface SkillFacts extends SkillMark {
  readonly title: string;
  readonly activationStatus: string;
  readonly sourceLabel?: string;
  readonly originType?: string;
  readonly hasUnreadDot: boolean;
  readonly actions: SkillActions;
}

export interface SkillCardView extends SkillFacts {
  readonly id: string;
  readonly description?: string;
  /** When it was used last, or what else is worth a short line. */
  readonly proficiency?: string;
  /** The command by which a message names it. */
  readonly examplePrompt?: SkillPrompt;
}

export interface SkillGroup {
  readonly key: string;
  readonly title: string;
  readonly skills: readonly SkillCardView[];
}

/**
 * `skills` has the cards in the order of the answer. A card that no group names, and whose status
 * is neither active nor paused, is in `skills` but in no group.
 */
export interface SkillListView {
  readonly status: SkillStatus;
  readonly skills: readonly SkillCardView[];
  readonly groups: readonly SkillGroup[];
}

export interface LearnedBehavior {
  readonly id: string;
  readonly text: string;
  readonly source?: string;
}

/** An opened skill. */
export interface SkillSheetView extends SkillFacts {
  readonly status: SkillStatus;
  readonly skillId?: string;
  /** In seconds. */
  readonly createdAt?: number;
  /** Markdown. */
  readonly content?: string;
  readonly summary?: string;
  readonly examplePrompts: readonly SkillPrompt[];
  readonly capabilities?: readonly string[];
  readonly learnedBehaviors: readonly LearnedBehavior[];
  readonly performanceSignal?: string;
  /**
   * Follows `actions.edit` in `mapSkillSheet`, so an answer that forbids editing turns this off
   * too.
   */
  readonly askZeluAvailable: boolean;
}

/** What is known of the skill that the page is to show, before its answer is there. */
export type PendingSkillSelection = { readonly id: string } & Partial<Omit<SkillCardView, 'id'>>;

/**
 * These are functions, not constants, so that the text is looked up at each call, once i18n is set
 * up and in the language of that moment.
 */
const fallbackSkillTitle = () => i18n.t('memory.skills.untitledSkill');
const fallbackSheetTitle = () => i18n.t('memory.kind.skill');

/** A skill whose status isn't told counts as it did before, and else as active. */
const skillStatus = (raw: unknown, fallback = 'active'): string => textOf(raw) || fallback;

/**
 * Each action is decided by itself. `??` lets a false in the answer stand and falls back just
 * where nothing usable is given: with a fallback that allows `use` and `edit`, an answer of {
 * edit: false } leaves `use` true and makes `edit` false.
 */
export function mapSkillActions(raw: unknown, fallback: SkillActions = NO_SKILL_ACTIONS): SkillActions {
  const given = recordOf(raw);
  const allows = (name: keyof SkillActions) => asBoolean(given[name]) ?? fallback[name];
  return { use: allows('use'), pause: allows('pause'), resume: allows('resume'), edit: allows('edit'), delete: allows('delete') };
}

/**
 * Takes a bare text or a record. The text serves as id when there is no `example_id`, so 'ask'
 * gives the id 'ask'. An id without a text gives no prompt at all.
 */
export function mapPrompt(raw: unknown): SkillPrompt | undefined {
  const given = isRecord(raw) ? raw : { text: raw };
  const text = textOf(given.text);
  return text ? { id: textOf(given.example_id) || text, text: displayText(text) } : undefined;
}

/**
 * An entry without a prompt becomes an empty list, which `flatMap` drops: ['', 'Lisbon', {}]
 * leaves just Lisbon.
 */
const mapPrompts = (raw: unknown): SkillPrompt[] => listOf(raw).flatMap((each) => mapPrompt(each) ?? []);

// The list

/** As it stands within a sentence: "just now", but "May 4". */
function formatSkillRelativeTime(seconds: unknown, locale: string, now: number): string {
  const text = typeof seconds === 'number' ? formatRelativeTime(seconds, locale, now) : '';
  // The words are recognised by their translations, so this holds in whatever language is set.
  // Other results, such as a date or the empty text for a missing time, pass unchanged.
  const isWord = text === i18n.t('common.justNow') || text === i18n.t('common.yesterday');
  return isWord ? text.charAt(0).toLocaleLowerCase(locale) + text.slice(1) : text;
}

/**
 * The order decides: a paused skill shows its status even if it has a time of use, then comes the
 * time, then the maturity. A `last_used_at` of 0 yields no time, so the maturity 'Refined' is
 * shown.
 */
export function skillMetaLine(raw: unknown, locale: string, now: number): string | undefined {
  const { activation_status, last_used_at, maturity } = recordOf(raw);
  if (textOf(activation_status) === 'paused') return i18n.t('memory.skills.status.paused');
  const value = formatSkillRelativeTime(last_used_at, locale, now);
  return value ? i18n.t('memory.skills.lastUsed', { value }) : displayText(maturity) || undefined;
}

export function mapSkillCard(raw: unknown, index: number, locale: string, now: number): SkillCardView {
  const item = recordOf(raw);
  // The id falls back to the title and then to the place in the list: an item at index 3 with
  // neither becomes `skill-3`, and that id changes when the list is reordered. `|| undefined`
  // turns an empty text into an absent one. The unread dot needs a real true, so a 1 counts as
  // false.
  return withoutAbsent<SkillCardView>({
    id: textOf(item.skill_id) || textOf(item.title) || `skill-${index}`,
    title: displayText(item.title) || fallbackSkillTitle(),
    icon: textOf(item.icon) || undefined,
    iconUrl: textOf(item.icon_url) || undefined,
    description: displayText(item.summary) || undefined,
    activationStatus: skillStatus(item.activation_status),
    sourceLabel: displayText(item.source_label) || undefined,
    originType: textOf(item.origin_type) || undefined,
    hasUnreadDot: item.has_unread_dot === true,
    actions: mapSkillActions(item.actions),
    proficiency: skillMetaLine(item, locale, now),
    examplePrompt: mapPrompt(item.slash_command),
  });
}

/** For the groups that the page makes itself, and those that come without a title. */
function skillGroupFallbackTitle(key: string): string {
  if (key === 'active') return i18n.t('memory.skills.group.active');
  if (key === 'paused') return i18n.t('memory.skills.group.paused');
  return i18n.t('memory.section.skills');
}

/** The service's own groups, of which the first that names a skill has it. What no group has taken goes by its status. */
export function mapSkillGroups(rawGroups: unknown, skills: readonly SkillCardView[]): SkillGroup[] {
  // The skills that no group has yet. `take` removes from it, so the service's groups must be
  // built before the groups by status look at what remains.
  const left = new Map(skills.map((skill) => [skill.id, skill]));
  const take = (id: string): SkillCardView[] => {
    // An id that is unknown or already taken gives an empty list, which adds nothing to the group
    // that names it.
    const skill = left.get(id);
    left.delete(id);
    return skill ? [skill] : [];
  };
  const own = listOf(rawGroups).map((raw, index): SkillGroup => {
    const group = recordOf(raw);
    const key = textOf(group.key) || `group-${index}`;
    const members = listOf(group.skill_ids).flatMap((id) => take(textOf(id)));
    return { key, title: displayText(group.title) || skillGroupFallbackTitle(key), skills: members };
  });
  // Filters `skills` rather than reading `left`, so members keep the order of the list.
  const byStatus = ['active', 'paused'].map((status): SkillGroup => {
    const members = skills.filter(({ id, activationStatus }) => left.has(id) && activationStatus === status);
    return { key: status, title: skillGroupFallbackTitle(status), skills: members };
  });
  // Empty groups go last of all, after the indexes in the fallback keys have been given out.
  return [...own, ...byStatus].filter((group) => group.skills.length > 0);
}

/**
 * `now` is in milliseconds. An answer that isn't a record gives an empty list, which still has the
 * given status.
 */
export function mapSkillList(data: unknown, locale: string, now = Date.now(), status: SkillStatus = 'ready'): SkillListView {
  const { items, groups } = recordOf(data);
  const skills = listOf(items).map((item, index) => mapSkillCard(item, index, locale, now));
  return { status, skills, groups: mapSkillGroups(groups, skills) };
}

export const createEmptySkillListView = (status: SkillStatus): SkillListView => ({ status, skills: [], groups: [] });

// An opened skill

export const createPendingSkillSelection = (skillId: string): PendingSkillSelection => ({ id: skillId });

interface SkillSheetOptions {
  readonly status?: SkillStatus;
  readonly fallbackSkill?: PendingSkillSelection;
}

/** What the answer doesn't tell is taken from what is known of the skill already. */
export function mapSkillSheet(data: unknown, { status = 'ready', fallbackSkill }: SkillSheetOptions = {}): SkillSheetView {
  const answer = recordOf(data);
  const [skill, sections] = [recordOf(answer.skill), recordOf(answer.sections)];
  // Without a selection the second argument is undefined, so the default applies and nothing is
  // allowed that the answer doesn't allow.
  const actions = mapSkillActions(skill.actions, fallbackSkill?.actions);
  // [' looks ', 5] leaves ['looks']. If nothing is left, the field is made absent below.
  const capabilities = listOf(sections.capability).map(displayText).filter(Boolean);
  const createdAt = skill.created_at;
  // Texts use `||`, since an empty one tells nothing, but the unread dot uses `??`, so that a
  // false in the answer isn't overruled by an older true. `createdAt` and `content` have no
  // fallback, as a selection doesn't hold them.
  return withoutAbsent<SkillSheetView>({
    status,
    skillId: textOf(skill.skill_id) || fallbackSkill?.id || undefined,
    title: displayText(skill.title) || displayText(fallbackSkill?.title) || fallbackSheetTitle(),
    icon: textOf(skill.icon) || fallbackSkill?.icon,
    iconUrl: textOf(skill.icon_url) || fallbackSkill?.iconUrl,
    activationStatus: skillStatus(skill.activation_status, fallbackSkill?.activationStatus),
    sourceLabel: displayText(skill.source_label) || fallbackSkill?.sourceLabel,
    originType: textOf(skill.origin_type) || fallbackSkill?.originType,
    hasUnreadDot: asBoolean(skill.has_unread_dot) ?? fallbackSkill?.hasUnreadDot ?? false,
    actions,
    createdAt: typeof createdAt === 'number' && Number.isFinite(createdAt) ? createdAt : undefined,
    content: textOf(recordOf(sections.content_preview).content) || undefined,
    summary: displayText(sections.description) || displayText(skill.summary) || fallbackSkill?.description,
    examplePrompts: mapPrompts(sections.example_use_cases),
    capabilities: capabilities.length > 0 ? capabilities : undefined,
    learnedBehaviors: [],
    askZeluAvailable: actions.edit,
  });
}

export const createEmptySkillSheetView = (status: SkillStatus = 'loading', title?: string, skillId?: string): SkillSheetView =>
  withoutAbsent<SkillSheetView>({
    status,
    skillId,
    title: title || fallbackSheetTitle(),
    activationStatus: 'active',
    hasUnreadDot: false,
    actions: NO_SKILL_ACTIONS,
    examplePrompts: [],
    learnedBehaviors: [],
    askZeluAvailable: false,
  });

// The raw list, as writes look for their effect in it

const itemOf = (data: unknown, skillId: string): JsonRecord | undefined =>
  listOf(recordOf(data).items)
    .map(recordOf)
    .find((item) => textOf(item.skill_id) === skillId);

/**
 * Goes by `skill_id` alone, so an item whose card took its id from the title isn't found here.
 */
export const skillListHasSkill = (data: unknown, skillId: string): boolean => itemOf(data, skillId) !== undefined;

/**
 * Empty both when the skill isn't in the list and when its status isn't told, unlike a card, which
 * counts the latter as active.
 */
export const skillListStatus = (data: unknown, skillId: string): string => textOf(itemOf(data, skillId)?.activation_status);
