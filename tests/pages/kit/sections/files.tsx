import { useState } from 'react';
import type { ArtworkKind, FilePreviewKind } from '../../../../renderer/ui/files/artwork-kind.ts';
import { FileArtwork } from '../../../../renderer/ui/files/file-artwork.tsx';
import { FileDirectoryList, FileListSkeletonRow, FileRow, type FileRowRecord } from '../../../../renderer/ui/files/file-row.tsx';
import { ImageFallback } from '../../../../renderer/ui/files/image-fallback.tsx';
import { Row } from '../row.tsx';
import './files.css';

const KINDS: readonly ArtworkKind[] = [
  'recap',
  'insight',
  'text',
  'md',
  'txt',
  'doc',
  'pdf',
  'sheet',
  'presentation',
  'code',
  'audio',
  'backup',
  'note',
  'loading',
  'image',
  'video',
];

const file = (title: string, previewKind: FilePreviewKind, more: Partial<FileRowRecord> = {}): FileRowRecord => ({
  title,
  previewKind,
  ...more,
});

const budget = file('Budget draft.xlsx', 'sheet', {
  summary:
    'Second quarter: people, tools and travel, with everything that was said about them in the last three meetings and what is still open',
  time: '9:41 AM',
  typeLabel: 'Spreadsheet',
  statusLabel: 'Shared',
  versionCount: 3,
});

export function Files() {
  const [opened, setOpened] = useState('');
  const open = ({ title }: FileRowRecord) => setOpened(title);
  const rows = (appearance: 'default' | 'directory' | 'card', size: 'lg' | 'sm' = 'lg') => (
    <>
      <FileRow file={budget} appearance={appearance} size={size} onOpen={open} />
      <FileRow file={file('A title alone', 'text')} appearance={appearance} size={size} onOpen={open} />
      <FileRow
        file={file('Hiring sync', 'text', { listeningChatId: '1', time: 'Yesterday' })}
        {...{ appearance, size }}
        processing
        onOpen={open}
      />
      <FileRow file={{ ...budget, title: 'Old budget.xlsx', deleted: true }} appearance={appearance} size={size} onOpen={open} />
      <FileRow file={file('Lisbon itinerary.pdf', 'pdf', { summary: 'Can’t be opened', typeLabel: 'PDF' })} {...{ appearance, size }} />
    </>
  );
  return (
    <>
      {[60, 48, 40, 36].map((size) => (
        <Row key={size} label={`${size} px`}>
          {KINDS.map((kind) => (
            <FileArtwork key={kind} kind={kind} size={size} file={file(kind, 'unknown')} />
          ))}
        </Row>
      ))}
      <Row label="A picture that can’t be shown">
        <ImageFallback variant="preview" onRetry={() => setOpened('again')} />
      </Row>
      <Row label="Directory">
        <div className="kit-files">
          <FileDirectoryList>
            {rows('directory')}
            <FileListSkeletonRow label="Loading" />
          </FileDirectoryList>
        </div>
        <div className="kit-files" style={{ width: 500 }}>
          <FileDirectoryList>{rows('directory')}</FileDirectoryList>
        </div>
      </Row>
      <Row label="Default">
        <div className="kit-files">{rows('default')}</div>
      </Row>
      <Row label="Cards">
        <div className="kit-files">{rows('card')}</div>
        <div className="kit-files" style={{ width: 400 }}>
          {rows('card', 'sm')}
        </div>
      </Row>
      <output aria-label="Opened file">{opened}</output>
    </>
  );
}
