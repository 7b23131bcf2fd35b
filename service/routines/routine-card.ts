import type { RoutineEntry } from '../../common/services/routine/routine.ts';
import type { Card } from '../chat/reply.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { say, sayAsPages } from '../i18n/texts.ts';
import type { Routines } from './routines.ts';

/**
 * A routine in a chat. Its message keeps only which one it is; whoever reads the message gets the routine as it stands,
 * and gets it again when that changes.
 */

const TYPE = 'SidekickCard';

export const routineCard = (cardId: string, routine: string): Card => ({ cardId, type: TYPE, routine });

/** Asks whether a routine is to be deleted, until it is. */
export const deletionCard = (cardId: string, routine: string): Card => ({ ...routineCard(cardId, routine), isDeletion: true });

interface Kept extends Card {
  readonly routine?: string;
  readonly isDeletion?: boolean;
}

/** The routine that such a card shows. */
export function routineIn(cardJson: string): string | undefined {
  if (!cardJson.includes(TYPE)) return undefined;
  const { type, routine }: Kept = JSON.parse(cardJson);
  return type === TYPE ? routine : undefined;
}

/** The routine that a card asks to delete. */
export const deletedBy = (cardJson: string): string | undefined =>
  showsRoutine(cardJson) && (JSON.parse(cardJson) as Kept).isDeletion ? routineIn(cardJson) : undefined;

/** Such a card, of one routine or of any. */
export function showsRoutine(cardJson: string, id?: string): boolean {
  const routine = routineIn(cardJson);
  return routine !== undefined && (id === undefined || routine === id);
}

/** The card as pages draw it. Every other card stays as it is. */
export function drawRoutineCard(cardJson: string, account: number, routines: Pick<Routines, 'find'>): string {
  if (!showsRoutine(cardJson)) return cardJson;
  const { routine = '', isDeletion, ...card }: Kept = JSON.parse(cardJson);
  const { id, name, goal, tagline, status, icon, iconUrl, triggerText } = routines.find(account, routine, spokenLanguage()) ?? {
    id: routine,
    status: 'closed',
  };
  if (isDeletion) return JSON.stringify({ ...card, ...drawDeletion({ id, name, status }) });
  return JSON.stringify({ ...card, props: { id, name, goal, tagline, status, icon, iconUrl, triggerText } });
}

function drawDeletion({ id, name = '', status }: Partial<RoutineEntry>): Omit<Card, 'cardId'> {
  const type = 'GenericCard';
  if (status === 'closed') return { type, shell: { headline: say('routine.deletion.done'), subline: name } };
  const action = `zelu://action/sidekick-update-status?${new URLSearchParams({ id: String(id), status: 'closed' })}`;
  return {
    type,
    shell: { headline: say('routine.deletion.ask'), subline: name },
    cta: { buttons: [{ label: sayAsPages('common.delete'), action, variant: 'destructive' }] },
  };
}
