import type { Card } from '../chat/reply.ts';
import type { Routines } from './routines.ts';

/**
 * A routine in a chat. Its message keeps only which one it is; whoever reads the message gets the routine as it stands,
 * and gets it again when that changes.
 */

const TYPE = 'SidekickCard';

export const routineCard = (cardId: string, routine: string): Card => ({ cardId, type: TYPE, routine });

interface Kept extends Card {
  readonly routine?: string;
}

/** The routine that such a card shows. */
export function routineIn(cardJson: string): string | undefined {
  if (!cardJson.includes(TYPE)) return undefined;
  const { type, routine }: Kept = JSON.parse(cardJson);
  return type === TYPE ? routine : undefined;
}

/** Such a card, of one routine or of any. */
export function showsRoutine(cardJson: string, id?: string): boolean {
  const routine = routineIn(cardJson);
  return routine !== undefined && (id === undefined || routine === id);
}

/** The card as pages draw it. Every other card stays as it is. */
export function drawRoutineCard(cardJson: string, account: number, routines: Pick<Routines, 'find'>): string {
  if (!showsRoutine(cardJson)) return cardJson;
  const { routine = '', ...card }: Kept = JSON.parse(cardJson);
  const { id, name, goal, tagline, status, icon, iconUrl, triggerText } = routines.find(account, routine) ?? {
    id: routine,
    status: 'closed',
  };
  return JSON.stringify({ ...card, props: { id, name, goal, tagline, status, icon, iconUrl, triggerText } });
}
