import Upload from 'lucide-react/icons/upload';
import type { TransitionEventHandler } from 'react';
import { iconStroke } from '../controls/icon-stroke.ts';
import type { PresenceState } from '../transitions/presence.ts';
import styles from './file-drop-overlay.module.css';

export interface FileDropOverlayProps {
  label: string;
  /** For low hosts: glyph and label stand in one line. */
  compact?: boolean;
  /** "hint" leaves the host visible. */
  appearance?: 'overlay' | 'hint';
  presence?: PresenceState;
  onTransitionEnd?: TransitionEventHandler;
}

/** Asks the user to drop files onto the surface that it covers. The surface itself takes them. */
export function FileDropOverlay({ label, compact = false, appearance = 'overlay', presence, onTransitionEnd }: FileDropOverlayProps) {
  const looseSize = appearance === 'hint' ? 18 : 24;
  return (
    <div
      role="status"
      className={styles.overlay}
      data-compact={compact || undefined}
      data-appearance={appearance}
      data-state={presence}
      onTransitionEnd={onTransitionEnd}
    >
      <div className={styles.frame}>
        <Upload {...iconStroke(compact ? 16 : looseSize)} aria-hidden />
        <span className={styles.label}>{label}</span>
      </div>
    </div>
  );
}
