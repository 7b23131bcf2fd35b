import type { StoredResource } from './resource-detail.ts';

/** Changes with what a stored file holds: as long as it stays the same, nobody has to read the file again. */
export function resourceRevisionKey({ activeVersion, updateAt, resSize }: Pick<StoredResource, 'activeVersion' | 'updateAt' | 'resSize'>) {
  return `resource:${Number.isFinite(activeVersion) ? activeVersion : 'unknown'}:${updateAt}:${resSize}`;
}
