import { type ConnectorView, isConnected } from '../connectors/connectors.ts';

/** Offered to everybody, connected or not. */
const FEATURED_CONNECTOR_NAMES: readonly string[] = ['outlook'];

/** The rows of the card: bundles first, then what is offered to everybody, then what else is connected and in no bundle. */
export function offeredConnectors(bundles: readonly ConnectorView[], connectors: readonly ConnectorView[]): readonly ConnectorView[] {
  const covered = new Set(bundles.filter(isConnected).flatMap(({ connected_apps }) => connected_apps.map(({ name }) => name)));
  const candidates = [
    ...bundles,
    ...connectors.filter(({ name }) => FEATURED_CONNECTOR_NAMES.includes(name)),
    ...connectors.filter((connector) => isConnected(connector) && !covered.has(connector.name)),
  ];
  return candidates.filter(({ name }, index) => candidates.findIndex((other) => other.name === name) === index);
}

/** One connected app is enough to go on. */
export const hasConnected = (connectors: readonly ConnectorView[]): boolean => connectors.some(isConnected);
