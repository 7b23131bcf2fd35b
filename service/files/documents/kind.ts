import { lookUp } from '../../../common/loose-values.ts';
import type { StoredFile } from '../files.ts';

/** Documents of other programs, whose text can be read and searched, but not edited. */
export type DocumentKind = 'pdf' | 'sheet' | 'docx' | 'slides';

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
export const DOCUMENT_ENDINGS = Object.keys(KINDS);

export function documentKindOf({ name, type }: Pick<StoredFile, 'name' | 'type'>): DocumentKind | undefined {
  const ending = /\.(\w+)$/.exec(name)?.[1] ?? '';
  return lookUp(KINDS, type.toLowerCase()) ?? lookUp(KINDS, ending.toLowerCase());
}
