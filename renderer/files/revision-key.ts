import type { ResourceRecord } from '../../common/services/resource/resource.ts';

/** Changes with what a stored file holds: as long as it stays the same, nobody has to read the file again. */
export function resourceRevisionKey({ activeVersion, updateAt, resSize }: Pick<ResourceRecord, 'activeVersion' | 'updateAt' | 'resSize'>) {
  return `resource:${Number.isFinite(activeVersion) ? activeVersion : 'unknown'}:${updateAt}:${resSize}`;
}
