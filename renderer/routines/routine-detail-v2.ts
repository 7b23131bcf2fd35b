/*
 * Asks the bridge for one routine's detail and reshapes the answer into the model that its page
 * reads. `fetchRoutineDetailV2` throws on a refusal, hands the rest to `mapRoutineDetailV2`, and
 * notes the routine as read once the mapping has succeeded. The mapping is synchronous and calls
 * no service: it checks that the message is whole, then turns stream items into runs and runs into
 * outputs. Optional values become null on the way, so that readers of the page needn't tell
 * undefined from null.
 */
import type { RoutineCapabilities } from '../../common/services/core.ts';
import {
  type FetchRoutineDetailV2Response,
  RoutineActivityMode,
  type RoutineDetailV2ActivityItem,
  type RoutineDetailV2Connector,
  type RoutineDetailV2Now,
  type RoutineDetailV2Output,
  type RoutineDetailV2OutputSource,
  type RoutineDetailV2Run,
  RoutineEnvironmentItem,
  type RoutineNeedsAttention,
  RoutineNow,
  RoutineRelatedItem,
  type RoutineSettings,
} from '../../common/services/routine/routine.ts';
import { markdownToSingleLine } from '../content/markdown/single-line.ts';
import { routineStatus, type SidekickEntry } from './models.ts';
import { routineBridge } from './routine-data.ts';
import { outputType, readCards, type SidekickOutput } from './routine-detail.ts';
import { noteRoutinesRead } from './sharing/shared-routines.ts';

/** All that a routine's page says of it: what it is told to do, how it is set, and its runs. */

export interface RoutineDetailPage {
  /**
   * The mapping fills `createdAt` and `updatedAt` with 0 and `icon` with an empty text, so here
   * they tell nothing about the routine.
   */
  readonly sidekick: SidekickEntry;
  /** Its instructions, whole. */
  readonly goalFull: string;
  readonly goalEditable: boolean;
  readonly capabilities: RoutineCapabilities | undefined;
  /**
   * Null where the service gives 0 or less.
   */
  readonly chatId: number | null;
  /** What it keeps current. */
  readonly now: RoutineNow | null;
  /** What it waits for until the user acts. */
  readonly blocker: RoutineNeedsAttention | null;
  readonly references: readonly RoutineEnvironmentItem[];
  readonly connectors: readonly RoutineDetailV2Connector[];
  readonly related: readonly RoutineRelatedItem[];
  /**
   * The mapping sets `listeningBound` to false whatever the service says; the other two settings
   * come from the answer.
   */
  readonly settings: RoutineSettings;
  readonly mode: 'daily' | 'flat';
  /** As in "2027-01-13"; null where the runs aren't told by day. */
  readonly selectedDate: string | null;
  /**
   * Empty in flat mode, even if the service sends dates.
   */
  readonly outputDates: readonly string[];
  readonly activityItems: readonly RoutineActivityItem[];
}

/**
 * `type` tells which of the two it is. The `id` ends with the item's place in the stream, so it is
 * unique within one page but changes when a newer answer puts something before it: "normal:r:0"
 * becomes "normal:r:1".
 */
export type RoutineActivityItem =
  | { readonly type: 'normal'; readonly id: string; readonly run: RoutineRun }
  | {
      readonly type: 'listening';
      readonly id: string;
      readonly chatId: number;
      readonly startAt: number | null;
      readonly endAt: number | null;
      readonly ongoing: boolean;
      readonly runs: readonly RoutineRun[];
    };

/** One run, or several that are told as one. */
export interface RoutineRun {
  readonly id: string;
  readonly at: number | null;
  readonly outcome: string;
  readonly notice: string;
  readonly runCount: number;
  readonly firstAt: number | null;
  readonly watermark: { readonly runId: string; readonly outputId: string } | null;
  /** Of each output, in their order, where it was found. */
  readonly sources: readonly (RoutineOutputPlace | null)[];
  /**
   * Made from the same outputs as `sources` and in the same order, so an index in one fits the
   * other. Filter or sort both together or neither.
   */
  readonly items: readonly { readonly output: SidekickOutput; readonly summary: string }[];
}

export interface RoutineOutputPlace {
  readonly chatId: number | null;
  readonly recapId: string | null;
  readonly at: number | null;
  readonly snippet: string;
}

/** `date` is a day as in "2027-01-13"; without one, the service chooses. */
export async function fetchRoutineDetailV2(id: string, date = ''): Promise<RoutineDetailPage> {
  // `routineBridge` throws when there is no bridge, which reaches the caller as a rejection like
  // the errors below.
  const answer = await routineBridge().fetchDetailV2({ id, date });
  if (!answer.ok) throw new Error(`Routine detail request failed: ${answer.reason}`);
  const page = mapRoutineDetailV2(answer.detail, id);
  // Comes after the mapping, so an answer that is incomplete or has an unknown mode is never
  // noted.
  noteRoutinesRead([page.sidekick]);
  return page;
}

/**
 * Takes the routine's id from the caller, since it goes into the entry as it was asked for. Both
 * checks run before anything is built, so the result is a whole page or an error.
 */
export function mapRoutineDetailV2(detail: FetchRoutineDetailV2Response, id: string): RoutineDetailPage {
  const { info, header, activity, instructions, settings, related } = detail;
  // These five parts may be absent from the message, and the code below reads fields of each
  // without asking again.
  if (!info || !header || !activity || !instructions || !settings) throw new Error('Routine detail v2 is incomplete');
  // A mode that the table doesn't have gives undefined here, which the next line turns into an
  // error rather than a guess at how to show the runs.
  const mode = MODES[activity.mode];
  if (!mode) throw new Error('Routine detail v2 has an unknown activity mode');
  const { name, tagline, iconUrl, status, isBuiltin, lastRunAt = null, shared } = info;
  const { notifications, showOnListeningTimeline } = settings;
  return {
    sidekick: {
      ...{ id, name, goal: instructions.goal, tagline, icon: '', iconUrl, status: routineStatus(status), isBuiltin },
      ...{ createdAt: 0, updatedAt: 0, lastRunAt, triggerText: instructions.when },
      ...(shared !== undefined && { shared }),
    },
    goalFull: instructions.goalFull,
    goalEditable: instructions.goalEditable,
    capabilities: info.capabilities,
    chatId: info.chatId > 0 ? info.chatId : null,
    now: header.now ? nowOf(header.now) : null,
    blocker: header.attention ?? null,
    references: instructions.references.map(({ type, title, ref }) => RoutineEnvironmentItem.create({ type, title, ref })),
    connectors: instructions.connectors,
    related: related.map(({ chatId, chatType, title, subtitle }) =>
      RoutineRelatedItem.create({ kind: 'chat', id: String(chatId), chatId, chatType, title, subtitle }),
    ),
    settings: { notifications, listeningBound: false, showOnListeningTimeline },
    mode,
    selectedDate: (mode === 'daily' && activity.date) || null,
    outputDates: mode === 'daily' ? activity.dates : [],
    activityItems: activity.items.flatMap(activityItem),
  };
}

/**
 * Declared after the function that uses it, which works because it is read when the function is
 * called, not when the module loads. A new mode needs an entry here and in the type of `mode`.
 */
const MODES: Readonly<Record<number, RoutineDetailPage['mode']>> = {
  [RoutineActivityMode.ROUTINE_ACTIVITY_MODE_FLAT]: 'flat',
  [RoutineActivityMode.ROUTINE_ACTIVITY_MODE_DAILY]: 'daily',
};

/**
 * The title and type come apart from the service and are joined here, so "Plan" and "md" are shown
 * as "Plan.md".
 */
const nowOf = ({ changeBrief, resTitle, resType, resId, version, at }: RoutineDetailV2Now): RoutineNow =>
  RoutineNow.create({ changeBrief, title: fileTitle(resTitle, resType), resourceId: resId, version, at });

/** A file's name as people know it, with its ending. */
function fileTitle(title: string, type: string): string {
  // Case doesn't count: "Plan.MD" with the type "md" stays as it is. An empty title also stays
  // empty, instead of turning into ".md".
  const isNamed = !type || title.toLowerCase().endsWith(`.${type.toLowerCase()}`);
  return isNamed || !title ? title : `${title}.${type}`;
}

/** The place in the stream keeps apart what is told twice. */
function activityItem({ kind }: RoutineDetailV2ActivityItem, place: number): RoutineActivityItem[] {
  // Gives a list so that `flatMap` can drop an item by getting an empty one. `place` is the index
  // in the service's list, dropped items included, so two items for run "r" at 0 and 2 keep
  // different ids.
  if (kind?.$case === 'normal') return [{ type: 'normal', id: `normal:${kind.normal.runId}:${place}`, run: mapRun(kind.normal) }];
  // An item with no kind, or with one that this code doesn't know, is left out without an error.
  if (kind?.$case !== 'listening') return [];
  const { chatId, startAt = null, endAt = null, ongoing, runs } = kind.listening;
  return [{ type: 'listening', id: `listening:${chatId}:${place}`, chatId, startAt, endAt, ongoing, runs: runs.map(mapRun) }];
}

/**
 * Walks the outputs twice, once for `sources` and once for `items`, and drops none, which keeps
 * the two lists the same length. An output without a source has null in its place.
 */
export function mapRun({ runId, at, outcome, notice, runCount, firstAt, viewedWatermark, outputs }: RoutineDetailV2Run): RoutineRun {
  return {
    id: runId,
    at: at ?? null,
    outcome,
    notice,
    runCount,
    firstAt: firstAt ?? null,
    watermark: viewedWatermark ? { runId: viewedWatermark.runId, outputId: viewedWatermark.outputId } : null,
    sources: outputs.map(({ source }) => (source ? placeOf(source) : null)),
    items: outputs.map(mapOutput).map((output) => ({ output, summary: sidekickOutputSummary(output) })),
  };
}

/**
 * Only a missing value becomes null here; a 0 or an empty text is kept.
 */
const placeOf = ({ chatId, recapId, at, snippet }: RoutineDetailV2OutputSource): RoutineOutputPlace => ({
  chatId: chatId ?? null,
  recapId: recapId ?? null,
  at: at ?? null,
  snippet,
});

/**
 * An artifact is known by its file: entity id and title come from the `res` fields, and a resource
 * is added if there is a file id. The test is on the service's own word, so an unknown type that
 * `outputType` turns into "artifact" keeps its own id and title and gets no resource. Empty
 * markdown becomes null.
 */
export function mapOutput(output: RoutineDetailV2Output): SidekickOutput {
  const { resId, resTitle, resType, createdAt = 0, chatId = null } = output;
  const isFile = output.type === 'artifact';
  const cards = readCards(output.cardsJson);
  const title = isFile ? fileTitle(resTitle, resType) : output.title;
  return {
    id: output.outputId,
    type: outputType(output.type, cards.length > 0),
    entityId: isFile ? resId : output.id,
    title,
    markdown: output.markdown || null,
    cards,
    ...(isFile &&
      resId && {
        resource: {
          ...{ id: resId, name: title, description: '', resourceType: resType, semanticName: resTitle, latestVersion: 0 },
          ...{ createdAt: null, updatedAt: null },
        },
      }),
    ...{ createdAt, chatId, messageId: null, chatType: null },
  };
}

/** An output in one line: what was written says more than its title, a thing is known by its name. */
export function sidekickOutputSummary({ type, markdown, title }: Pick<SidekickOutput, 'type' | 'markdown' | 'title'>): string {
  // For these three types the markdown is used if there is any; a task, to-do or file always goes
  // by its title. If the single line comes out empty, the title is given unchanged.
  const isWritten = type === 'chat' || type === 'card' || type === 'listening_message';
  return markdownToSingleLine((isWritten && markdown) || title) || title;
}
