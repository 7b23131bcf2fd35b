import { Switch, type SwitchProps } from '../ui/controls/switch.tsx';
import styles from './platform-switch.module.css';

export interface CssSwitchProps extends SwitchProps {
  /** Stands beside the switch. */
  caption?: string;
  captionSide?: 'leading' | 'trailing';
}

/** The switch that a style sheet draws, with its caption. */
export function CssSwitch({ caption, captionSide = 'leading', ...look }: CssSwitchProps) {
  if (!caption) return <Switch {...look} />;
  return (
    <span className={styles.row}>
      {captionSide === 'leading' && <span>{caption}</span>}
      <Switch {...look} />
      {captionSide === 'trailing' && <span>{caption}</span>}
    </span>
  );
}

/** A switch as the system's own settings have it. */
export const PlatformSwitch = CssSwitch;
