/*
 * Turns the service's record of a routine and its outputs into the shapes that the pages work on.
 * `normalizeRoutineDetail` goes from the answer to its groups and from each group to its items,
 * filling in ids, types and nulls on the way. `outputType` and `readCards` are exported because
 * the v2 mapping reads its outputs by the same rules. Nothing here calls the service or keeps
 * state.
 */
import { asWord, parseJson } from '../../common/loose-values.ts';
import type {
  FetchRoutineDetailResponse,
  RoutineOutput,
  RoutineOutputGroup,
  RoutineResource,
} from '../../common/services/routine/routine.ts';
import { routineEntry, type SidekickEntry } from './models.ts';

/** A routine with what it has made, as the pages work on it. */

export interface SidekickDetail {
  readonly proactive: SidekickEntry;
  readonly outputs: readonly SidekickOutputGroup[];
  readonly pagination: { readonly limit: number; readonly offset: number; readonly hasMore: boolean };
}

/** What one run has made. */
export interface SidekickOutputGroup {
  /**
   * Not empty in groups made by `outputGroup`, which falls back to the run id or the place.
   */
  readonly id: string;
  readonly runId: string;
  readonly triggeredAt: number;
  readonly label: string;
  readonly items: readonly SidekickOutput[];
}

/**
 * The one list behind both the type of an output and the check at run time, so a word added here
 * is accepted by both.
 */
const OUTPUT_TYPES = ['task', 'todo', 'artifact', 'chat', 'card', 'listening_message'] as const;

export interface SidekickOutput {
  readonly id: string;
  readonly type: (typeof OUTPUT_TYPES)[number];
  /** The task, to-do, file or message that it stands for. */
  readonly entityId: string;
  readonly title: string;
  readonly markdown: string | null;
  readonly cards: readonly unknown[];
  readonly resource?: SidekickResource;
  readonly createdAt: number;
  readonly chatId: number | null;
  readonly messageId: number | null;
  readonly chatType: string | null;
}

export interface SidekickResource
  extends Pick<RoutineResource, 'id' | 'name' | 'description' | 'resourceType' | 'semanticName' | 'latestVersion'> {
  readonly createdAt: number | null;
  readonly updatedAt: number | null;
}

/**
 * A capture counts as an artifact. Any other word that isn't in the list is judged by its content:
 * "poem" with cards is a card, without them an artifact.
 */
export function outputType(type: string, hasCards: boolean): SidekickOutput['type'] {
  if (type === 'capture') return 'artifact';
  return asWord(type, OUTPUT_TYPES) ?? (hasCards ? 'card' : 'artifact');
}

/** A text holds one card or a list of them. One that can't be read holds none. */
export const readCards = (texts: readonly string[]): unknown[] => texts.flatMap((text) => parseJson(text) ?? []);

/**
 * 0 and negative numbers stand for no id. Numbers beyond the safe integers are refused too, since
 * they may already have been rounded to another id.
 */
const idOrNull = (id: number | undefined) => (id !== undefined && Number.isSafeInteger(id) && id > 0 ? id : null);

/**
 * A record without an id counts as no resource, so `routineOutput` leaves the key out altogether.
 */
export function routineResource(record: RoutineResource | undefined): SidekickResource | undefined {
  if (!record?.id) return undefined;
  const { id, name, description, resourceType, semanticName, latestVersion, createdAt = null, updatedAt = null } = record;
  return { id, name, description, resourceType, createdAt, updatedAt, semanticName, latestVersion };
}

/**
 * The cards are read first because the type may depend on whether there are any. An empty
 * `outputId` falls back to the record's `id`, while `entityId` is that `id` in either case.
 */
export function routineOutput(record: RoutineOutput): SidekickOutput {
  const cards = readCards(record.cardsJson);
  const resource = routineResource(record.resource);
  return {
    id: record.outputId || record.id,
    type: outputType(record.type, cards.length > 0),
    entityId: record.id,
    title: record.title,
    markdown: record.markdown ?? null,
    cards,
    ...(resource && { resource }),
    createdAt: record.createdAt ?? 0,
    chatId: idOrNull(record.chatId),
    messageId: idOrNull(record.msgId),
    chatType: record.chatType ?? null,
  };
}

/**
 * Uses `||` so that an empty id counts as missing. Names made from the place, such as
 * "routine-group-2", are unique within one answer only, as the count starts at 0 each time.
 */
const outputGroup = ({ groupId, runId, triggeredAt = 0, label = '', items }: RoutineOutputGroup, place: number): SidekickOutputGroup => ({
  id: groupId || runId || `routine-group-${place}`,
  runId: runId || groupId || `routine-run-${place}`,
  triggeredAt,
  label,
  items: items.map(routineOutput),
});

export function normalizeRoutineDetail({ routine, outputs, limit, offset, hasMore }: FetchRoutineDetailResponse): SidekickDetail {
  return { proactive: routineEntry(routine), outputs: outputs.map(outputGroup), pagination: { limit, offset, hasMore } };
}

/** Stands for a routine that the service no longer gives to the user. */
export const closedSidekickDetail = (id: string, limit: number, offset: number): SidekickDetail => ({
  proactive: {
    ...{ id, name: '', goal: '', icon: '', iconUrl: '', triggerText: '' },
    status: 'closed',
    isBuiltin: false,
    createdAt: 0,
    updatedAt: 0,
    lastRunAt: null,
  },
  outputs: [],
  pagination: { limit, offset, hasMore: false },
});
