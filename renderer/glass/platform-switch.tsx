import { CssSwitch } from './switch/css-switch.tsx';

/** A switch as the system's own settings have it. */
export const PlatformSwitch = CssSwitch;
