import { Switch, type SwitchProps } from '../../ui/controls/switch.tsx';
import styles from './css-switch.module.css';
import type { CaptionSide } from './switch-layout.ts';

export interface CssSwitchProps extends SwitchProps {
  /** Stands beside the switch. */
  caption?: string;
  captionSide?: CaptionSide;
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
