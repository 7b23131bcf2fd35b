export const MOST_ROUTINES = 3;

/** The choice after the switch of one routine was used, in the order of the offer. The fourth changes nothing. */
export function toggleRoutine(offered: readonly string[], chosen: readonly string[], routineId: string): readonly string[] {
  if (chosen.includes(routineId)) return chosen.filter((id) => id !== routineId);
  if (chosen.length >= MOST_ROUTINES) return chosen;
  return offered.filter((id) => id === routineId || chosen.includes(id));
}
