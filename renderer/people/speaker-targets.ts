import { zeluServerSdk } from '../../common/server/runtime.ts';

/** Whom a speaker can be: the people that the account knows, the user, or somebody new. */

export type AssignTarget =
  | { readonly kind: 'label'; readonly labelId: string }
  | { readonly kind: 'self' }
  | { readonly kind: 'create'; readonly displayName: string };

/** A row of the list to choose from. "unlabeled" is who the meeting's program says it is, and can't be chosen. */
export interface AssignMatch {
  readonly id: string;
  readonly displayName: string;
  readonly kind: AssignTarget['kind'] | 'unlabeled';
  readonly labelId?: string;
  readonly badge?: 'me';
}

export const labelMatchId = (labelId: string): string => `label:${labelId}`;
export const SELF_MATCH_ID = 'people_self:self';

/** The row that stands for this choice. */
export function assignTargetMatchId(target: AssignTarget): string {
  if (target.kind === 'label') return labelMatchId(target.labelId);
  return target.kind === 'self' ? SELF_MATCH_ID : `create:${target.displayName}`;
}

export function assignMatchToTarget({ kind, labelId = '', displayName }: AssignMatch): AssignTarget {
  if (kind === 'self') return { kind };
  return kind === 'label' ? { kind, labelId } : { kind: 'create', displayName };
}

/** A person as the search finds them. */
export interface SpeakerTarget {
  readonly target_kind: string;
  readonly display_name: string;
  readonly label_id?: string;
}

interface SpeakerTargetPage {
  readonly items: readonly SpeakerTarget[];
  readonly next_cursor: string | null;
}

/** All pages of the search, one after the other. */
export async function searchAllSpeakerTargets(query: string, signal: AbortSignal): Promise<SpeakerTarget[]> {
  const found: SpeakerTarget[] = [];
  const seen = new Set<string | null>();
  let cursor: string | null = null;
  do {
    seen.add(cursor);
    const page = (await zeluServerSdk.memory.speakerTargetsSearch({ query, cursor }, { signal })) as unknown as SpeakerTargetPage;
    found.push(...page.items);
    cursor = page.next_cursor;
  } while (cursor !== null && !seen.has(cursor) && !signal.aborted);
  return found;
}

export function speakerSearchItemsToAssignMatches(items: readonly SpeakerTarget[]): AssignMatch[] {
  return items.map(({ target_kind, display_name: displayName, label_id: labelId = '' }) =>
    target_kind === 'people_self'
      ? { id: SELF_MATCH_ID, displayName, kind: 'self', badge: 'me', ...(labelId && { labelId }) }
      : { id: labelMatchId(labelId), displayName, kind: 'label', labelId },
  );
}

export const searchAssignMatches = async (query: string, signal: AbortSignal): Promise<AssignMatch[]> =>
  speakerSearchItemsToAssignMatches(await searchAllSpeakerTargets(query, signal));
