import { fileTypeOf } from '../../common/file-types.ts';
import type { StoredFile } from './files.ts';

/** What browsers take a file for; nothing where nobody knows. */
export const knownContentType = ({ name, type }: Pick<StoredFile, 'name' | 'type'>): string | undefined =>
  (fileTypeOf(type) ?? fileTypeOf(name))?.mediaType;

export const contentTypeOf = (file: Pick<StoredFile, 'name' | 'type'>): string => knownContentType(file) ?? 'application/octet-stream';
