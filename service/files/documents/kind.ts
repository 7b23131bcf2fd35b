import { type DocumentKind, documentKindOfType } from '../../../common/file-types.ts';
import { knownTypeOf } from '../content-type.ts';
import type { StoredFile } from '../files.ts';

export function documentKindOf(file: Pick<StoredFile, 'name' | 'type'>): DocumentKind | undefined {
  const type = knownTypeOf(file);
  return type && documentKindOfType(type);
}
