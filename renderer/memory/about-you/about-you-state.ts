import { useCallback, useEffect, useState } from 'react';
import { parseJson } from '../../../common/loose-values.ts';
import { Store, useStore } from '../../store.ts';

/** What the page about the user keeps for each account. */

type AccountId = number | null;

const keyOf = (part: string, accountId: number) => `zelu.about-you.${part}.${accountId}`;

export const aboutYouLinesKey = (accountId: AccountId) => (accountId === null ? undefined : keyOf('lines', accountId));

function read(part: string, accountId: AccountId): unknown {
  try {
    return accountId === null ? undefined : parseJson(localStorage.getItem(keyOf(part, accountId)) ?? '');
  } catch {
    return undefined;
  }
}

function write(part: string, accountId: AccountId, value: unknown): void {
  try {
    if (accountId !== null) localStorage.setItem(keyOf(part, accountId), JSON.stringify(value));
  } catch {
    // It holds for as long as the page.
  }
}

// Folded sections

export function readCollapsed(accountId: AccountId): ReadonlySet<string> {
  const keys = read('collapsed', accountId);
  return new Set(Array.isArray(keys) ? keys.filter((key) => typeof key === 'string') : []);
}

export function useAboutYouCollapsedSections(accountId: AccountId) {
  const [state, setState] = useState(() => ({ accountId, collapsed: readCollapsed(accountId) }));
  const current = state.accountId === accountId ? state : { accountId, collapsed: readCollapsed(accountId) };
  if (current !== state) setState(current);
  const { collapsed } = current;
  /** Answers whether the section is open now. */
  const toggle = (key: string): boolean => {
    const next = new Set(collapsed);
    const opens = next.delete(key);
    if (!opens) next.add(key);
    setState({ accountId, collapsed: next });
    write('collapsed', accountId, [...next]);
    return opens;
  };
  return { collapsed, toggle };
}

// Whether something was added since the document was last looked at

/** Counts the changes of the stored times. */
const views = new Store(0);

const readViewedAt = (accountId: AccountId): number | null => {
  const time = read('viewed-at', accountId);
  return typeof time === 'number' ? time : null;
};

export function markAboutYouViewed(accountId: AccountId, updatedAt: number | null): void {
  if (updatedAt === null || updatedAt === readViewedAt(accountId)) return;
  write('viewed-at', accountId, updatedAt);
  views.set(views.getSnapshot() + 1);
}

/** A document that is met for the first time holds no news. */
export function useAboutYouNewness(accountId: AccountId, updatedAt: number | null) {
  useStore(views);
  const viewedAt = readViewedAt(accountId);
  const markViewed = useCallback(() => markAboutYouViewed(accountId, updatedAt), [accountId, updatedAt]);
  useEffect(() => {
    if (viewedAt === null) markViewed();
  }, [viewedAt, markViewed]);
  return { unseen: updatedAt !== null && viewedAt !== null && updatedAt > viewedAt, markViewed };
}
