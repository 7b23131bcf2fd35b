import { startConnectorConnection } from './connection.ts';

/** Starts to connect the application of that name, for a card or a link that asks for it. */
export const runConnectorConnectAction = (toolkit: string): Promise<void> => startConnectorConnection(toolkit);
