/** Starts to connect the application of that name, for a card or a link that asks for it. */
export async function runConnectorConnectAction(toolkit: string): Promise<void> {
  if (!toolkit.trim()) throw new Error('Missing connector toolkit');
  throw new Error(`No application can be connected yet: ${toolkit}`);
}
