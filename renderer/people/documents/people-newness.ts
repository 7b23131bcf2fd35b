import { useEffect, useMemo } from 'react';
import { asRecord, parseJson } from '../../../common/loose-values.ts';
import { Store, useStore } from '../../store.ts';
import type { PersonListItem } from './people-list.ts';

/** Whose document has changed since the user last looked at it. Whom a list shows for the first time counts as seen. */

type AccountId = number | null;

export interface PersonVersion {
  readonly id: string;
  /** Null for a document that never had a line. */
  readonly updatedAt: number | null;
}

export const personContentVersion = ({ id, contentChangedAt }: PersonListItem): PersonVersion => ({ id, updatedAt: contentChangedAt });

const keyOf = (accountId: number) => `zelu.memory.people.viewed-at.${accountId}`;

/** Counts the changes of what is stored. */
const writes = new Store(0);

/** The version of each person that the user has seen. */
function readViewedAt(accountId: AccountId): Readonly<Record<string, unknown>> {
  try {
    return (accountId !== null && asRecord(parseJson(localStorage.getItem(keyOf(accountId)) ?? ''))) || {};
  } catch {
    return {};
  }
}

function record(accountId: AccountId, versions: readonly PersonVersion[], wants: (seen: unknown, version: number) => boolean): void {
  if (accountId === null) return;
  const viewed = readViewedAt(accountId);
  const news = versions.filter(({ id, updatedAt }) => updatedAt !== null && wants(viewed[id], updatedAt));
  if (news.length === 0) return;
  const next = { ...viewed, ...Object.fromEntries(news.map(({ id, updatedAt }) => [id, updatedAt])) };
  try {
    localStorage.setItem(keyOf(accountId), JSON.stringify(next));
  } catch {
    // There is no room. Then people count as new for longer.
  }
  writes.set(writes.getSnapshot() + 1);
}

export const markPersonViewed = (accountId: AccountId, version: PersonVersion): void =>
  record(accountId, [version], (seen, version) => seen !== version);

/** Answers the ids of those who have changed. */
export function usePeopleNewness(accountId: AccountId, versions: readonly PersonVersion[]): ReadonlySet<string> {
  const count = useStore(writes);
  useEffect(() => record(accountId, versions, (seen) => seen === undefined), [accountId, versions]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is stored changes with the count
  return useMemo(() => {
    const viewed = readViewedAt(accountId);
    const isUnseen = ({ id, updatedAt }: PersonVersion) => {
      const seen = viewed[id];
      return updatedAt !== null && typeof seen === 'number' && updatedAt > seen;
    };
    return new Set(versions.filter(isUnseen).map(({ id }) => id));
  }, [accountId, versions, count]);
}
