import Check from 'lucide-react/icons/check';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import styles from './task-create-dialog.module.css';

export interface ChoiceRowProps {
  isChosen: boolean;
  onChoose(): void;
  children: string;
}

/** One of several choices in a panel. */
export const ChoiceRow = ({ isChosen, onChoose, children }: ChoiceRowProps) => (
  <button type="button" className={styles.choice} aria-pressed={isChosen} onClick={onChoose}>
    {isChosen ? <Check {...iconStroke(16)} aria-hidden /> : <span />}
    {children}
  </button>
);
