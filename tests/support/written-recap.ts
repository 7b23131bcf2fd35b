import type { ZeluClient } from '../../main/native/client.ts';
import { until } from './wait.ts';

/** Gives the recap of a whole session another text, as somebody does on another device. Waits for the first one. */
export async function rewriteRecap({ recap }: ZeluClient, chatId: number, text: { title?: string; body: string }): Promise<void> {
  const written = await until(async () => {
    const { items } = await recap.fetchRecapList({ chatId: String(chatId), listeningId: '' });
    return items.find(({ recapId, status }) => recapId === '' && status === 'ready');
  }, 'the recap');
  const { title, summary, updatedAt } = written;
  const edit = { chatId: String(chatId), listeningId: '', recapId: '', expectedUpdatedAt: updatedAt, title, summary, ...text };
  const { error } = await recap.editRecap(edit);
  if (error) throw new Error(error);
}
