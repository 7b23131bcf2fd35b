import type { ListeningRoutine } from '../listening/routines/routine-list.ts';

/** The routines of a session, and what the user does with them in its timeline. */
export interface RoutineRoster {
  /** Null until they are known. */
  readonly routines: readonly ListeningRoutine[] | null;
  /** The user has chosen that routines write nothing unasked for now. */
  readonly paused: boolean;
  /** Opens a routine's chat below the marks, or closes it. */
  onToggleRoutineChat(routineId: string): void;
  onToggleRoutineList(): void;
  onCloseDockPanel(): void;
  /** Without an id, the page of all routines. */
  onOpenRoutinesPage(routineId?: string): void;
}

const nothing = () => {};

export const PENDING_ROUTINES: RoutineRoster = {
  routines: null,
  paused: false,
  onToggleRoutineChat: nothing,
  onToggleRoutineList: nothing,
  onCloseDockPanel: nothing,
  onOpenRoutinesPage: nothing,
};

export const isActive = ({ status }: ListeningRoutine): boolean => status === 'active';

export const listeningRoutinesActive = ({ routines }: RoutineRoster): readonly ListeningRoutine[] => routines?.filter(isActive) ?? [];
