import { useEffect, useRef, useState } from 'react';
import PAINTING_ART from '../onboarding-painting.png';
import type { HorizonLook } from './horizon-look.ts';
import { createHorizonRenderer } from './horizon-renderer.ts';
import styles from './onboarding-horizon.module.css';

function useArtwork(): HTMLImageElement {
  const [image] = useState(() => {
    const element = new Image();
    element.decoding = 'async';
    element.src = PAINTING_ART;
    return element;
  });
  return image;
}

/** The moving horizon behind the sign-in screens. Where it can't be painted, the picture stands still. */
export function OnboardingHorizon({ look }: { look: HorizonLook }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [hasFailed, setHasFailed] = useState(false);
  const image = useArtwork();

  useEffect(() => {
    if (!canvas.current) return undefined;
    const dispose = createHorizonRenderer(canvas.current, image, look);
    if (!dispose) setHasFailed(true);
    return dispose ?? undefined;
  }, [image, look]);

  if (hasFailed) return <div className={styles.still} />;
  // biome-ignore lint/a11y/noAriaHiddenOnFocusable: a canvas without a tab index takes no focus
  return <canvas ref={canvas} className={styles.horizon} aria-hidden="true" />;
}
