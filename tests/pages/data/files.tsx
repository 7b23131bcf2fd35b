/*
 * Uploads chosen files through the application's bridge and keeps a record of each. Both lists
 * draw on the same records, so each resource is shown twice at once.
 */
import { useState } from 'react';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import type { FilePreviewKind } from '../../../renderer/ui/files/artwork-kind.ts';
import { FileDirectoryList, FileRow, type FileRowRecord } from '../../../renderer/ui/files/file-row.tsx';

/**
 * A file whose type the browser doesn't know has an empty type, and becomes `unknown`.
 */
const previewKindOf = ({ type }: File): FilePreviewKind =>
  type.startsWith('image/') ? 'image' : type.startsWith('video/') ? 'video' : 'unknown';

/**
 * Reads the whole file into memory. The type is what follows the last dot, so "notes.tar.gz" gives
 * "gz", and a name without a dot is passed whole.
 */
async function upload(file: File): Promise<FileRowRecord> {
  const answer = await window.zelu?.resource.upload({
    content: new Uint8Array(await file.arrayBuffer()),
    fileName: file.name,
    resType: file.name.split('.').at(-1) ?? 'other',
    resFrom: 'uploads',
    resFromId: '0',
  });
  // Covers a refused upload and a page without the bridge, where `answer` is undefined. The throw
  // carries the failure to `add`.
  if (!answer?.ok) throw new Error(answer?.message);
  return { title: file.name, previewKind: previewKindOf(file), resourceId: answer.resourceId };
}

/** Stores the files that are chosen, and lists them twice, as two lists of one page would. */
export function Files() {
  const [files, setFiles] = useState<readonly FileRowRecord[]>([]);
  const [failure, setFailure] = useState('');
  const [isShown, setShown] = useState(false);
  const add = async (chosen: readonly File[]) => {
    try {
      // The results keep the order of choice, however the uploads finish. If one fails, none of
      // this choice is listed, though others may have been stored.
      const stored = await Promise.all(chosen.map(upload));
      setFiles((last) => [...last, ...stored]);
    } catch (error) {
      setFailure((error as Error).message);
    }
  };
  return (
    <section aria-label="Files" data-count={files.length}>
      <h2>Files</h2>
      <input type="file" multiple aria-label="Add files" onChange={({ target }) => void add([...(target.files ?? [])])} />
      <Button onClick={() => setShown(!isShown)}>{isShown ? 'Hide files' : 'Show files'}</Button>
      {failure && <p className="data-note">{failure}</p>}
      {isShown &&
        ['First list', 'Second list'].map((name) => (
          <FileDirectoryList key={name} role="group" aria-label={name} className="data-files">
            {files.map((file) => (
              <FileRow key={file.resourceId} file={file} appearance="directory" onOpen={() => {}} />
            ))}
          </FileDirectoryList>
        ))}
    </section>
  );
}
