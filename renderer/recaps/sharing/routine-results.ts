import { isRecord, listOf, parseJson } from '../../../common/loose-values.ts';
import type { RoutineListeningResult, RoutineListeningResultGroup } from '../../../common/services/recap.ts';
import { agentCardsToLocal, type LocalCard } from '../../content/cards/model/local-card.ts';
import { listeningDetailLocalCard, timelineTodoCard } from '../../timeline/timeline-cards.ts';

/** What routines have made during a session, as the recap's page draws it. */

export type RecapRoutineItem =
  /** The card's actions belong to `ownerChatId`. */
  | { readonly kind: 'card'; readonly key: string; readonly ownerChatId: number; readonly card: LocalCard }
  | { readonly kind: 'markdown'; readonly key: string; readonly markdown: string };

export interface RecapRoutineGroup {
  readonly id: string;
  readonly name: string;
  readonly items: readonly RecapRoutineItem[];
}

const isChatId = (id: number | undefined): id is number => Number.isSafeInteger(id) && Number(id) > 0;

/** The result's own cards; else the task or to-do that it is; else its text. Nothing for a result that has none of these. */
export function mapRoutineResultItem(result: RoutineListeningResult, fallbackChatId: number): RecapRoutineItem[] {
  const { outputId, id, type, title, detailJson, cardsJson, chatId, msgId } = result;
  const messageId = msgId === undefined ? outputId || id : String(msgId);
  const ownerChatId = isChatId(chatId) ? chatId : fallbackChatId;
  const cardItem = (key: string, card: LocalCard): RecapRoutineItem => ({ kind: 'card', key, ownerChatId, card });

  const cards = agentCardsToLocal(listOf(parseJson(cardsJson)).filter(isRecord), messageId);
  if (cards.length > 0) return cards.map((card, index) => cardItem([outputId || messageId, card.cardId, index].join(':'), card));

  const identity = outputId || id || messageId;
  const detail = listeningDetailLocalCard(type, detailJson, identity, messageId);
  if (detail) return [cardItem(`${identity}:${detail.cardId}:detail`, detail)];
  if (type === 'todo' && id.trim()) {
    const card = { ...timelineTodoCard(identity, id.trim()), messageId };
    return [cardItem(`${identity}:${card.cardId}:fallback`, card)];
  }
  const markdown = result.markdown.trim() || title.trim();
  return markdown ? [{ kind: 'markdown', key: `${outputId || messageId}:markdown`, markdown }] : [];
}

/** Notes begin with the name of their routine, which already stands above them. */
const withoutName = (item: RecapRoutineItem, name: string): RecapRoutineItem =>
  item.kind === 'markdown' && item.markdown.startsWith(`# ${name}\n`)
    ? { ...item, markdown: item.markdown.slice(name.length + 2).trim() }
    : item;

/** Leaves out routines that have made nothing to show. */
export const mapRecapRoutineGroups = (groups: readonly RoutineListeningResultGroup[], fallbackChatId: number): RecapRoutineGroup[] =>
  groups
    .map(({ routineId, name, items }, index) => ({
      id: routineId || `routine-${index}`,
      name,
      items: items.flatMap((item) => mapRoutineResultItem(item, fallbackChatId)).map((item) => withoutName(item, name)),
    }))
    .filter(({ items }) => items.length > 0);
