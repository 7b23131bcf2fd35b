import { CssSwitch, type CssSwitchProps } from './css-switch.tsx';
import { UiSwitch } from './ui-switch.tsx';
import { useSwitchColors } from './use-switch-colors.ts';

export interface MacUiSwitchProps extends CssSwitchProps {
  /** The gap around the knob, in multiples of the usual one. */
  capsulePadding?: number | undefined;
  /** The knob moves only when the owner has changed `checked`. */
  deferChange?: boolean | undefined;
}

/** The drawn switch, or that of the style sheet where it can't be drawn or isn't wanted. */
export function MacUiSwitch({ capsulePadding, deferChange, ...look }: MacUiSwitchProps) {
  const colors = useSwitchColors(look.trackColor);
  if (!colors) return <CssSwitch {...look} />;
  return <UiSwitch {...look} colors={colors} capsulePadding={capsulePadding} deferChange={deferChange} />;
}
