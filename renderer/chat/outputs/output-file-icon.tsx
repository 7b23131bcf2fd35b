import type { LucideIcon } from 'lucide-react';
import File from 'lucide-react/icons/file';
import FileChart from 'lucide-react/icons/file-chart-column';
import FileCode from 'lucide-react/icons/file-code';
import FileHeadphone from 'lucide-react/icons/file-headphone';
import FileImage from 'lucide-react/icons/file-image';
import FilePlay from 'lucide-react/icons/file-play';
import FileSpreadsheet from 'lucide-react/icons/file-spreadsheet';
import FileText from 'lucide-react/icons/file-text';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { type ArtworkKind, fileTypeIconKindForExtension } from '../../ui/files/artwork-kind.ts';

const OWN_KINDS: readonly string[] = ['note', 'text', 'audio', 'image', 'video'] satisfies ArtworkKind[];

/** What kind of file a stored type stands for: a kind by its name, or a file extension, which the title may have too. */
export function outputFileIconKind(resType: unknown, title: string): ArtworkKind | undefined {
  const type = typeof resType === 'string' ? resType.trim().toLowerCase() : '';
  if (OWN_KINDS.includes(type)) return type as ArtworkKind;
  const [, extension = ''] = /\.([^.]+)$/.exec(title) ?? [];
  return fileTypeIconKindForExtension(type) ?? fileTypeIconKindForExtension(extension);
}

type Mark = readonly [glyph: LucideIcon, colour: string];

const MARKS: Partial<Record<ArtworkKind, Mark>> = {
  sheet: [FileSpreadsheet, 'green'],
  pdf: [FileText, 'red'],
  presentation: [FileChart, 'orange'],
  code: [FileCode, 'violet'],
  audio: [FileHeadphone, 'violet'],
  image: [FileImage, 'green'],
  video: [FilePlay, 'red'],
};
const WRITTEN: Mark = [FileText, 'blue'];

/** A file's drawing would be too small to tell anything in a line of text, so a glyph stands for it. */
export function OutputFileIcon({ kind }: { kind: ArtworkKind | undefined }) {
  const [Glyph, colour] = kind ? (MARKS[kind] ?? WRITTEN) : [File, undefined];
  return <Glyph {...iconStroke(16)} color={colour ? `var(--zelu-color-${colour}-600)` : 'var(--zelu-foreground-muted)'} aria-hidden />;
}
