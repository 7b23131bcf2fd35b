import type { HomeCredential, HomeFeedItem, HomeFeedSnapshot } from '../../../common/home-feed.ts';

/** What a snapshot offers the user to look at, in the order in which it stands on the page. */

const MOST_REMINDERS = 2;
const LONGEST_INSIGHT_TYPE = 64;

export interface HomeCandidate {
  readonly id: string;
  readonly kind: string;
  readonly section: 'pinned' | 'timeline';
  readonly credential: HomeCredential | undefined;
  /** Counts from 1. */
  readonly visibleRank: number;
  readonly card: object;
}

const known = new WeakMap<HomeFeedSnapshot, ReadonlyMap<string, HomeCandidate>>();

export function homeCandidates(snapshot: HomeFeedSnapshot): ReadonlyMap<string, HomeCandidate> {
  const found = known.get(snapshot) ?? new Map(listed(snapshot).map((each, place) => [each.id, { ...each, visibleRank: place + 1 }]));
  known.set(snapshot, found);
  return found;
}

export const shownReminders = ({ pinned }: HomeFeedSnapshot) => (pinned.need_you ?? []).slice(0, MOST_REMINDERS);

function listed(snapshot: HomeFeedSnapshot): Omit<HomeCandidate, 'visibleRank'>[] {
  const reminders = shownReminders(snapshot).map(({ reminder_id: id, analytics: credential }) => ({
    ...{ id, kind: 'need_you', section: 'pinned' as const, credential, card: {} },
  }));
  const items = snapshot.items.flatMap((item) =>
    shownIn(item).map(({ item_id: id, kind, analytics: credential }) => ({
      ...{ id, kind, section: 'timeline' as const, credential, card: homeCardProperties(item) },
    })),
  );
  return [...reminders, ...items];
}

/** Suggested routines count one by one, the library of routines doesn't. */
export function shownIn(item: HomeFeedItem): readonly (Pick<HomeFeedItem, 'item_id' | 'analytics'> & { readonly kind: string })[] {
  if (item.kind === 'recommendations') return item.children.filter(({ kind }) => kind === 'routine');
  return item.kind === 'routine_library' ? [] : [item];
}

/** What names an item, or a part of one, to the server. */
export function credentialOf({ items }: HomeFeedSnapshot, id: string): HomeCredential | undefined {
  const parts = items.flatMap((item) => [item, ...('children' in item ? item.children : [])]);
  return parts.find(({ item_id }) => item_id === id)?.analytics;
}

const ITEM_TYPES: Readonly<Record<string, string>> = {
  routine_delivery: 'routine_updates',
  task_result: 'task_output',
  meeting: 'meeting_prep',
  need_you: 'needs_attention',
  routine_template: 'routine',
};

export const homeItemType = (kind: string): string => ITEM_TYPES[kind] ?? kind;

function homeCardProperties(item: HomeFeedItem): object {
  const { insight_id, insight_type = '' } = item.kind === 'insight' ? item : {};
  return {
    ...(item.read_state && { is_read: item.read_state === 'read' }),
    ...(insight_id && { insight_id }),
    ...(insight_type && insight_type.length <= LONGEST_INSIGHT_TYPE && { insight_type }),
  };
}
