import { useDrawsGlass } from './draws-glass.ts';
import { CssSwitch } from './switch/css-switch.tsx';
import { MacUiSwitch, type MacUiSwitchProps } from './switch/mac-ui-switch.tsx';

/** A switch as the system's own settings have it. */
export function PlatformSwitch({ capsulePadding, deferChange, ...look }: MacUiSwitchProps) {
  if (!useDrawsGlass()) return <CssSwitch {...look} />;
  return <MacUiSwitch {...look} capsulePadding={capsulePadding} deferChange={deferChange} />;
}
