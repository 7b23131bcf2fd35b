import { asList, asNonEmptyString, type JsonRecord, withoutAbsent } from '../../../../common/loose-values.ts';
import { MAX_TODO_ROWS } from '../../../../common/todo-card.ts';
import type { CardPayload } from './card-payload.ts';
import type { LocalCard } from './local-card.ts';

/** What cards without content of their own name in their data source. */

const LISTENING_CARD_TYPES = ['ListeningRecapCard', 'ListeningSummaryCard'];

export interface ListeningRecapRef {
  readonly listeningChatId: number;
  readonly recapId?: string;
  readonly isArtifact?: true;
}

export interface PeopleCardRef {
  readonly chatId: number;
  readonly proposalId: string;
  /** The speaker, as the recognised speech calls them. */
  readonly asrLabel: string;
  readonly name: string;
  readonly quote?: string;
  readonly description?: string;
  readonly speakerIndex?: number;
  readonly tag?: 'Me';
  readonly labelId?: string;
  readonly targetKind?: 'people_self';
  readonly targetId?: 'self';
}

/** A value by its key, which is written in snake case or in camel case. */
function read(source: JsonRecord, key: string): unknown {
  return source[key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)] ?? source[key];
}

const readText = (source: JsonRecord, key: string) => asNonEmptyString(read(source, key));

function readNumber(source: JsonRecord, key: string): number | undefined {
  const number = Number(read(source, key));
  return Number.isFinite(number) ? number : undefined;
}

export const getDynamicTaskCardId = (payload: CardPayload | undefined): string | undefined =>
  payload?.type === 'TaskCard' && payload.dataSource ? readText(payload.dataSource, 'idStr') : undefined;

export const getDynamicConnectorToolkit = (payload: CardPayload | undefined): string | undefined =>
  payload?.type === 'ConnectorCard' && payload.dataSource ? readText(payload.dataSource, 'toolkit') : undefined;

export function getDynamicListeningChatId(payload: CardPayload | undefined): number | undefined {
  if (!payload?.dataSource || !LISTENING_CARD_TYPES.includes(payload.type)) return undefined;
  return readNumber(payload.dataSource, 'listeningChatId');
}

export function getDynamicListeningRecapRef(payload: CardPayload | undefined): ListeningRecapRef | undefined {
  const listeningChatId = getDynamicListeningChatId(payload);
  if (listeningChatId === undefined || !payload?.dataSource) return undefined;
  const isArtifact = payload.dataSource.artifact === true || undefined;
  return withoutAbsent({ listeningChatId, recapId: readText(payload.dataSource, 'recapId'), isArtifact } as const);
}

export function getDynamicTodoCardIds(payload: CardPayload | undefined): string[] | undefined {
  const source = payload?.type === 'TodoCard' ? payload.dataSource : undefined;
  return source && asList(read(source, 'todoIdStrs'), asNonEmptyString)?.slice(0, MAX_TODO_ROWS);
}

export const getDynamicSidekickCardId = (payload: CardPayload | undefined): string | undefined =>
  payload?.type === 'SidekickCard' && payload.dataSource ? readText(payload.dataSource, 'sidekickId') : undefined;

export function getDynamicPeopleCardRef(payload: CardPayload | undefined): PeopleCardRef | undefined {
  const source = payload?.type === 'PeopleCard' ? payload.dataSource : undefined;
  if (!source) return undefined;
  const chatId = readNumber(source, 'chatId');
  const proposalId = readText(source, 'proposalId');
  const asrLabel = readText(source, 'asrLabel');
  const name = readText(source, 'name');
  const speakerIndex = read(source, 'speakerIndex');
  const targetKind = readText(source, 'targetKind');
  const targetId = readText(source, 'targetId');
  const isSelf = targetKind === 'people_self' && targetId === 'self';
  if (chatId === undefined || !proposalId || !asrLabel || !name) return undefined;
  if ((targetKind || targetId) && !isSelf) return undefined;
  return withoutAbsent({
    chatId,
    proposalId,
    asrLabel,
    name,
    quote: readText(source, 'quote'),
    description: readText(source, 'description'),
    speakerIndex: Number.isSafeInteger(speakerIndex) && Number(speakerIndex) > 0 ? Number(speakerIndex) : undefined,
    tag: source.tag === 'Me' ? source.tag : undefined,
    labelId: readText(source, 'labelId'),
    ...(isSelf && { targetKind, targetId }),
  } as const) as PeopleCardRef;
}

/**
 * Older messages of a finished listening session hold its recap without saying that it is a result.
 * Answers the same list where nothing had to be said.
 */
export function normalizeLegacyListeningRecapArtifacts(cards: readonly LocalCard[], messageSystemStatus: string | undefined) {
  if (messageSystemStatus !== 'done' || !cards.some(isUnmarkedRecap)) return cards;
  return cards.map((card) => {
    const { payload } = card;
    return payload && isUnmarkedRecap(card)
      ? { ...card, payload: { ...payload, dataSource: { ...payload.dataSource, artifact: true } } }
      : card;
  });
}

function isUnmarkedRecap({ payload }: LocalCard): boolean {
  const ref = payload?.type === 'ListeningRecapCard' ? getDynamicListeningRecapRef(payload) : undefined;
  return ref !== undefined && !ref.isArtifact;
}
