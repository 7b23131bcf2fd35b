import { createContext, useContext } from 'react';

export function drawsGlass(): boolean {
  const app = window.zelu?.app;
  return app?.platform === 'darwin' && app.hasGraphicsCard;
}

/** Set where both forms of a control are shown, whatever the computer. */
export const DrawnGlassContext = createContext<boolean | undefined>(undefined);

/** Whether controls are of drawn glass. Elsewhere the style sheet gives them their look, which costs the processor less. */
export const useDrawsGlass = (): boolean => useContext(DrawnGlassContext) ?? drawsGlass();
