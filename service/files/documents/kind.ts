import { lookup } from 'mrmime';
import { lookUp } from '../../../common/loose-values.ts';
import type { StoredFile } from '../files.ts';

/** Documents of other programs, whose text can be read and searched, but not edited. */
export type DocumentKind = 'pdf' | 'sheet' | 'docx' | 'slides';

/** By the endings of their names. */
const KINDS: Readonly<Record<string, DocumentKind>> = {
  pdf: 'pdf',
  docx: 'docx',
  pptx: 'slides',
  xlsx: 'sheet',
  xls: 'sheet',
  xlsm: 'sheet',
  xlsb: 'sheet',
  ods: 'sheet',
};

/** The name only counts where the type says nothing. */
export function documentKindOf({ name, type }: Pick<StoredFile, 'name' | 'type'>): DocumentKind | undefined {
  const ofType = lookUp(KINDS, type.toLowerCase());
  if (ofType || lookup(type)) return ofType;
  return lookUp(KINDS, /\.(\w+)$/.exec(name)?.[1]?.toLowerCase() ?? '');
}
