import Check from 'lucide-react/icons/check';
import Copy from 'lucide-react/icons/copy';
import { Button } from '../ui/controls/button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import styles from './agents.module.css';

interface CopyButtonProps {
  label: string;
  /** What to do with the copied text. */
  nextLabel: string;
  copied: boolean;
  pending?: boolean;
  disabled?: boolean;
  onCopy(): void;
  /** The user has turned to something else. */
  onSettle(): void;
}

/** A dialog's main button, which says what to do next once it has copied. It is as wide as the longer of both texts. */
export function CopyButton({ label, nextLabel, copied, pending = false, disabled = false, onCopy, onSettle }: CopyButtonProps) {
  return (
    <Button variant="primary" pending={pending} disabled={disabled} onClick={onCopy} onPointerLeave={onSettle} onBlur={onSettle}>
      <span className={styles.copy}>
        <span data-hidden={copied || undefined}>
          <Copy {...iconStroke(16)} aria-hidden />
          {label}
        </span>
        <span data-hidden={!copied || undefined}>
          <Check {...iconStroke(16)} aria-hidden />
          {nextLabel}
        </span>
      </span>
    </Button>
  );
}
