import { useMemo } from 'react';
import { useSignedInAccountId } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { AccountStore, useStore } from '../../store.ts';
import { type PersonListItem, peopleListQuery } from './people-list.ts';
import { personContentVersion, usePeopleNewness } from './people-newness.ts';

/** The people of the account, as every page shows them. */

export interface PersonCardView {
  readonly id: string;
  readonly name: string;
  /** Who this is to the user. Often empty. */
  readonly relationship: string;
  /** In seconds. */
  readonly updatedAt: number | null;
  /** Something was added since the user last looked. */
  readonly unseen: boolean;
  readonly avatarUrl: string | null;
  /** They are becoming one with somebody else. */
  readonly merging: boolean;
}

// Who is being merged or deleted

type PendingKind = 'merging' | 'deleting';
export type PendingPeople = Readonly<Record<PendingKind, ReadonlySet<string>>>;

const pendingPeople = new AccountStore<PendingPeople>({ merging: new Set(), deleting: new Set() });

export function setPending(kind: PendingKind, ids: readonly string[], pending: boolean): void {
  const current = pendingPeople.getSnapshot();
  const next = new Set(current[kind]);
  for (const id of ids) {
    if (pending) next.add(id);
    else next.delete(id);
  }
  pendingPeople.set({ ...current, [kind]: next });
}

// Lists

const NOBODY: readonly PersonListItem[] = [];

/** One list for all pages. */
export const usePeopleListQuery = (enabled = true) =>
  useZeluQuery(peopleListQuery, zeluQueryOptions({ enabled, cacheSettings: { revalidateOnFocus: true } }));

export function usePeopleDocuments(enabled = true): readonly PersonCardView[] {
  const accountId = useSignedInAccountId();
  const people = usePeopleListQuery(enabled).data?.people ?? NOBODY;
  const versions = useMemo(() => people.map(personContentVersion), [people]);
  const unseen = usePeopleNewness(accountId, versions);
  const { merging, deleting } = useStore(pendingPeople);
  return useMemo(() => {
    const shown = people.filter(({ id }) => !deleting.has(id));
    return shown.map(({ headline, contentChangedAt: _, ...person }) => ({
      ...person,
      relationship: headline,
      unseen: unseen.has(person.id),
      merging: merging.has(person.id),
    }));
  }, [people, unseen, merging, deleting]);
}
