import { useLayoutEffect } from 'react';
import { motionCssVars } from '../../common/motion.ts';

/** Gives the motion table to the style sheets while the page's root component is there. */
export function useMotionVariables(): void {
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    for (const [name, value] of Object.entries(motionCssVars)) style.setProperty(name, value);
    return () => {
      for (const name of Object.keys(motionCssVars)) style.removeProperty(name);
    };
  }, []);
}
