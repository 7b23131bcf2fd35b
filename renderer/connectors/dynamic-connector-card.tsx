import { useEffect, useState } from 'react';
import type { JsonRecord } from '../../common/loose-values.ts';
import { type DynamicCardProps, QueriedCard } from '../content/cards/dynamic/queried-card.tsx';
import { CARD_QUERY_SETTINGS, useRevalidateOnDwell } from '../content/cards/dynamic/refresh.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { connectorCardQuery, connectorForView, connectorStatusQuery, isConnected } from './connectors.ts';
import { subscribeConnectorSnapshots } from './snapshots.ts';

const options = zeluQueryOptions({ cacheSettings: CARD_QUERY_SETTINGS });

/** What a card says that asks for an app, and whether the app is connected by now. */
export function useDynamicConnectorCard(toolkit: string, { dwelled }: Pick<DynamicCardProps, 'dwelled'>) {
  const { data: card, error, mutate: readCard } = useZeluQuery(connectorCardQuery, toolkit, options);
  useRevalidateOnDwell(readCard, dwelled);

  const status = useZeluQuery(connectorStatusQuery, toolkit, options);
  const { mutate: changeStatus } = status;
  const [isChecked, setChecked] = useState(false);
  // A status that couldn't be read is read again by its query. What that brings has to be checked, too.
  const isFailing = status.error !== undefined || status.isRetrying;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end of a failure is a reason to look again
  useEffect(() => {
    if (!dwelled || isChecked) return;
    let isCurrent = true;
    changeStatus().then(
      () => isCurrent && setChecked(true),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [dwelled, isChecked, isFailing, changeStatus]);
  useEffect(() => {
    if (!isChecked) return;
    return subscribeConnectorSnapshots((push) => {
      const entry = push.type === 'snapshot' && push.value.connectors.find(({ name }) => name === toolkit);
      if (entry) void changeStatus(connectorForView(entry), { revalidate: false });
    });
  }, [isChecked, toolkit, changeStatus]);

  const connected = isChecked && status.data !== undefined && isConnected(status.data);
  const props: JsonRecord | undefined = card && { ...card, connected, connectionStatusPending: !isChecked };
  return { props, queryError: error };
}

export function DynamicConnectorCard({ toolkit, card, ctx, busy, appearance, dwelled }: DynamicCardProps & { toolkit: string }) {
  const query = useDynamicConnectorCard(toolkit, { dwelled });
  return <QueriedCard card={card} ctx={ctx} busy={busy} appearance={appearance} type="ConnectorCard" {...query} />;
}
