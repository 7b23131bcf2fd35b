import { useEffect, useMemo, useState } from 'react';
import { onConnectorStatusChanged } from '../../connectors/use-connector-controls.ts';
import { useSignedInAccountId } from '../../server/auth-state.tsx';
import { PEOPLE_CONNECT_APP_KEYS, type PeopleApp, usePeopleApps } from './people-apps.ts';
import { type PeopleDiscovery, readPeopleList } from './people-list.ts';
import { usePeopleListQuery } from './use-people.ts';

/** What lists of people say of the search for people in the user's work apps. */

export type PeopleDiscoveryNotice =
  | { readonly kind: 'finding'; readonly apps: readonly string[] }
  | { readonly kind: 'connect'; readonly apps: readonly PeopleApp[] }
  | { readonly kind: 'nobody' }
  /** Is told once of each search. */
  | { readonly kind: 'found'; readonly apps: readonly string[]; readonly count: number };

const keyOf = (accountId: number) => `zelu.memory.people.discovery-shown.${accountId}`;

function readShown(accountId: number): number | null {
  try {
    const time = Number(localStorage.getItem(keyOf(accountId)));
    return Number.isFinite(time) && time > 0 ? time : null;
  } catch {
    return null;
  }
}

function markShown(accountId: number, time: number): void {
  try {
    localStorage.setItem(keyOf(accountId), String(time));
  } catch {
    // It is told once more.
  }
}

/** `count` is the number of people who are listed. */
export function usePeopleDiscoveryNotice(discovery: PeopleDiscovery | null, count: number): PeopleDiscoveryNotice | null {
  const accountId = useSignedInAccountId();
  const time = discovery?.state === 'done' ? discovery.completedAt : null;
  const [checked, setChecked] = useState<{ readonly time: number | null; readonly isNews: boolean }>({ time: null, isNews: false });
  let { isNews } = checked;
  if (checked.time !== time) {
    isNews = time !== null && accountId !== null && readShown(accountId) !== time;
    setChecked({ time, isNews });
  }
  // Who comes back to the page has read it.
  useEffect(() => () => setChecked(({ time }) => ({ time, isNews: false })), []);

  const appOf = usePeopleApps(discovery !== null && (discovery.state !== 'done' || isNews));
  const notice = useMemo((): PeopleDiscoveryNotice | null => {
    if (!discovery) return null;
    if (discovery.state === 'noApps') return count === 0 ? { kind: 'connect', apps: PEOPLE_CONNECT_APP_KEYS.map(appOf) } : null;
    const apps = discovery.apps.map((key) => appOf(key).name);
    if (discovery.state === 'searching') return { kind: 'finding', apps };
    if (count === 0) return { kind: 'nobody' };
    return isNews ? { kind: 'found', apps, count: discovery.found ?? count } : null;
  }, [discovery, count, appOf, isNews]);

  const isFound = notice?.kind === 'found';
  useEffect(() => {
    if (isFound && accountId !== null && time !== null) markShown(accountId, time);
  }, [isFound, accountId, time]);
  return notice;
}

/** How often the service is asked whether it has found somebody. */
const SEARCH_INTERVAL_MS = 3000;

export function usePeopleDiscovery(enabled = true): PeopleDiscoveryNotice | null {
  const { data: list } = usePeopleListQuery(enabled);
  const isSearching = enabled && list?.discovery.state === 'searching';
  useEffect(() => {
    if (!enabled) return;
    // The query itself tells of a failure.
    const readAgain = () => void readPeopleList().catch(() => {});
    const stop = onConnectorStatusChanged(readAgain);
    const timer = isSearching ? setInterval(readAgain, SEARCH_INTERVAL_MS) : undefined;
    return () => {
      stop();
      clearInterval(timer);
    };
  }, [enabled, isSearching]);
  return usePeopleDiscoveryNotice(list?.available ? list.discovery : null, list?.people.length ?? 0);
}
