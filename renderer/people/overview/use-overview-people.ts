import { useMemo } from 'react';
import { useLatest } from '../../use-latest.ts';
import { useWorkspaceShellActions } from '../../workspace/shell-actions.tsx';
import { usePeopleDiscovery } from '../documents/people-discovery.ts';
import { usePeopleDocuments } from '../documents/use-people.ts';
import type { OverviewPeople } from './overview-people.tsx';

const OVERVIEW_PEOPLE_LIMIT = 10;

export function useOverviewPeople(enabled: boolean, openPerson: (id: string) => void): OverviewPeople {
  const people = usePeopleDocuments(enabled);
  const notice = usePeopleDiscovery(enabled);
  const onConnect = useWorkspaceShellActions()?.openConnectorsSettings;
  const open = useLatest(openPerson);
  return useMemo(
    () => ({
      people: people.slice(0, OVERVIEW_PEOPLE_LIMIT),
      onOpen: ({ id }) => open.current(id),
      state: notice?.kind === 'connect' ? (onConnect ? { ...notice, onConnect } : null) : notice,
    }),
    [people, notice, onConnect, open],
  );
}
