import FileGlyph from 'lucide-react/icons/file';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import styles from './file-chip.module.css';

export interface FileChipProps {
  /** Empty where it isn't known. */
  name: string;
  /** In place of the glyph. */
  mark?: ReactNode;
  hint?: string;
  children?: ReactNode;
}

/** A file of a message, sent or about to be. */
export function FileChip({ name, mark, hint, children }: FileChipProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.chip} data-tooltip={hint ?? name}>
      {mark ?? <FileGlyph {...iconStroke(16)} aria-hidden />}
      <span>{name || t('chat.reference.file')}</span>
      {children}
    </div>
  );
}
