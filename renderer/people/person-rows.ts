import { type AssignMatch, labelMatchId } from './speaker-targets.ts';

/** Puts who is chosen first, or the fallback where the list doesn't have them. */
export function leadWithSelected(
  matches: readonly AssignMatch[],
  isSelected: (match: AssignMatch) => boolean,
  fallback?: AssignMatch,
): readonly AssignMatch[] {
  const selected = matches.find(isSelected) ?? fallback;
  if (!selected || selected === matches[0]) return matches;
  return [selected, ...matches.filter((match) => match !== selected)];
}

export interface CurrentPerson {
  readonly selectedId?: string | undefined;
  readonly selectedLabelId?: string | undefined;
  readonly selectedName?: string | undefined;
}

/** The row for who the speaker is now. Who is only a name of the meeting's program can't be chosen. */
export function currentMatch({ selectedId, selectedLabelId: labelId, selectedName }: CurrentPerson): AssignMatch | undefined {
  if (!selectedName) return undefined;
  if (!labelId) return { id: `unlabeled:${selectedName}`, displayName: selectedName, kind: 'unlabeled' };
  return { id: selectedId ?? labelMatchId(labelId), displayName: selectedName, kind: 'label', labelId };
}
