import { type StatusTone, statusTone } from '../dates.ts';

/** Connected services first, then those that need the user. */

export const CONNECTOR_TONE_ORDER: Readonly<Record<StatusTone, number>> = { danger: 0, warning: 1, neutral: 2, success: 3 };

export function isConnectedConnectorStatus(status: string): boolean {
  const word = status.toLowerCase();
  if (word.includes('disconnected') || word.includes('not_connected')) return false;
  return word === 'active' || word.includes('connected');
}

interface Connector {
  readonly status: string;
}

/** For a stable sort: of equal ones the server's order stays. */
export function compareConnectors({ status: first }: Connector, { status: second }: Connector): number {
  const byConnection = Number(isConnectedConnectorStatus(second)) - Number(isConnectedConnectorStatus(first));
  return byConnection || CONNECTOR_TONE_ORDER[statusTone(first)] - CONNECTOR_TONE_ORDER[statusTone(second)];
}
