/** Puts a text on the system's clipboard. Rejects when it can't. */
export async function writeClipboardText(text: string): Promise<void> {
  const { clipboard } = window.zelu ?? {};
  if (!clipboard) throw new Error('There is no clipboard');
  await clipboard.writeText(text);
}
