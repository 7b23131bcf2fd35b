import { recordOf, textOf } from '../../../common/loose-values.ts';
import { PEOPLE_LIST_PATH } from '../../../common/server/api/people.ts';
import { refusalData } from '../../../common/server/errors.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { queryCache } from '../../server/query-cache.ts';
import { createZeluQueryKey, serializeKey } from '../../server/query-keys.ts';

/** Everybody who has a document, as the service lists them. */

export interface PersonListItem {
  readonly id: string;
  readonly name: string;
  /** Who this is to the user. Often empty. */
  readonly headline: string;
  /** In seconds; null for a document without a line. */
  readonly updatedAt: number | null;
  /** Rises with each change of the lines. */
  readonly contentChangedAt: number | null;
  readonly avatarUrl: string | null;
}

/** The search for people in the apps that are connected. */
export type PeopleDiscovery =
  | { readonly state: 'searching'; readonly apps: readonly string[] }
  | { readonly state: 'done'; readonly apps: readonly string[]; readonly completedAt: number | null; readonly found: number | null }
  | { readonly state: 'noApps' };

export interface PeopleListData {
  /** False while the service can't tell people apart. */
  readonly available: boolean;
  readonly people: readonly PersonListItem[];
  readonly discovery: PeopleDiscovery;
}

/** Only addresses of the web lead to a photo. */
export function personAvatarUrl(value: unknown): string | null {
  const url = textOf(value);
  return /^https?:\/\//i.test(url) ? url : null;
}

const numberOf = (value: unknown): number | null => (typeof value === 'number' && Number.isFinite(value) ? value : null);

export function mapPersonListItem(raw: unknown): PersonListItem {
  const item = recordOf(raw);
  return {
    id: textOf(item.person_id),
    name: textOf(item.display_name),
    headline: textOf(item.headline),
    updatedAt: textOf(item.md_state) === 'empty' ? null : (numberOf(item.md_updated_at) ?? numberOf(item.updated_at)),
    contentChangedAt: numberOf(item.content_changed_at),
    avatarUrl: personAvatarUrl(item.avatar),
  };
}

export function mapDiscovery(raw: unknown): PeopleDiscovery {
  const { state, apps: keys, completed_at, found_count } = recordOf(raw);
  const apps = (Array.isArray(keys) ? keys : []).map(textOf).filter(Boolean);
  if (state === 'searching') return { state, apps };
  return state === 'done' ? { state, apps, completedAt: numberOf(completed_at), found: numberOf(found_count) } : { state: 'noApps' };
}

const LIST_PAGE_SIZE = 100;
const LIST_MAX_PAGES = 20;
const UNAVAILABLE: PeopleListData = { available: false, people: [], discovery: { state: 'noApps' } };

const isPeopleUnavailable = (failure: unknown): boolean => refusalData(failure).authoritative_graph_read === false;

export const peopleListQuery = defineZeluQueryOperation('memory.peopleDocumentList.v2', async (): Promise<PeopleListData> => {
  const people = new Map<string, PersonListItem>();
  let discovery: PeopleDiscovery = { state: 'noApps' };
  let cursor: string | null = null;
  try {
    for (let page = 0; page < LIST_MAX_PAGES; page++) {
      const request = { include_candidate: false, cursor, limit: LIST_PAGE_SIZE };
      const answer = recordOf(await zeluServerSdk.http.post<unknown>(PEOPLE_LIST_PATH, request));
      if (page === 0) discovery = mapDiscovery(answer.discovery);
      const { items, next_cursor } = recordOf(answer.people);
      for (const person of (Array.isArray(items) ? items : []).map(mapPersonListItem)) {
        if (person.id && !people.has(person.id)) people.set(person.id, person);
      }
      const next = textOf(next_cursor);
      if (!next || next === cursor) break;
      cursor = next;
    }
  } catch (failure) {
    if (isPeopleUnavailable(failure)) return UNAVAILABLE;
    throw failure;
  }
  return { available: true, people: [...people.values()], discovery };
});

const queryId = () => serializeKey(createZeluQueryKey(peopleListQuery));

/** Reads it anew for all who show it. */
export const readPeopleList = () => queryCache.read(queryId(), peopleListQuery) as Promise<PeopleListData>;

/** Changes what is shown, without a read. */
export function patchPeopleList(change: (people: readonly PersonListItem[]) => readonly PersonListItem[]): void {
  const list = queryCache.stateOf(queryId()).data as PeopleListData | undefined;
  if (list) queryCache.write(queryId(), { ...list, people: change(list.people) });
}
