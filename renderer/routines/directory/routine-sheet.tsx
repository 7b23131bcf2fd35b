import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DialogChrome, DialogCloseButton } from '../../ui/dialogs/dialog-chrome.tsx';
import { useHiddenEdges } from '../../ui/hidden-edges.ts';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import styles from './routine-sheet.module.css';

export interface RoutineSheetProps {
  open: boolean;
  label: string;
  /** It stays open until that is done. */
  busy: boolean;
  onClose: () => void;
  children: ReactNode;
}

/** The one sheet for a template, for sharing and for receiving. It shows as long as its page does. */
export function RoutineSheet({ open, label, busy, onClose, children }: RoutineSheetProps) {
  const { t } = useTranslation();
  const isActive = useScreenActive();
  const { ref, edges, onScroll } = useHiddenEdges<HTMLDivElement>('y', children);
  if (!open && !isActive) return null;
  return (
    <DialogChrome
      open={open && isActive}
      onClose={onClose}
      label={label}
      showClose={false}
      busy={busy}
      className={styles.dialog}
      aria-describedby={undefined}
    >
      <div ref={ref} className={styles.scroller} data-more-below={edges.end || undefined} onScroll={onScroll}>
        {children}
      </div>
      <DialogCloseButton className={styles.close} label={t('common.closePlain')} disabled={busy} onClick={onClose} />
    </DialogChrome>
  );
}

/** The last thing that there was: a sheet that closes, or reads again, still shows what it was about. */
export function useLastShown<T>(value: T | null): T | null {
  const [last, setLast] = useState(value);
  if (value && value !== last) setLast(value);
  return value ?? last;
}
