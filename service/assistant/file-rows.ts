import { type FileKind, fileTypeOf } from '../../common/file-types.ts';
import type { Reply } from '../chat/reply.ts';
import type { StoredFile } from '../files/files.ts';
import type { Request } from './searches/searches.ts';

export type NamedFile = Pick<StoredFile, 'id' | 'name'>;

/** How cards call files. All others are documents. */
const COMPONENT_TYPES: Partial<Record<FileKind, string>> = { pdf: 'Pdf', sheet: 'Sheet' };

/** Puts the files that an answer quotes below it, for the user to open them. */
export function showFileRows(files: readonly NamedFile[], { question }: Pick<Request, 'question'>, reply: Reply): void {
  const names = new Map(files.map(({ id, name }) => [id, name]));
  if (names.size === 0) return;
  const components = [...names].map(([id, name]) => ({
    type: COMPONENT_TYPES[fileTypeOf(name)?.kind ?? 'unknown'] ?? 'Doc',
    props: { title: name, url: `zelu://resource/detail?${new URLSearchParams({ id })}` },
  }));
  reply.addBelow({ cardId: `files-${question.message.id}`, type: 'GenericCard', components });
}
