import { type FileType, fileTypeOf } from '../../common/file-types.ts';
import type { StoredFile } from './files.ts';

/** The name only counts where the type says nothing. */
export const knownTypeOf = ({ name, type }: Pick<StoredFile, 'name' | 'type'>): FileType | undefined =>
  fileTypeOf(type) ?? fileTypeOf(name);

/** What browsers take a file for; nothing where nobody knows. */
export const knownContentType = (file: Pick<StoredFile, 'name' | 'type'>): string | undefined => knownTypeOf(file)?.mediaType;

export const contentTypeOf = (file: Pick<StoredFile, 'name' | 'type'>): string => knownContentType(file) ?? 'application/octet-stream';
