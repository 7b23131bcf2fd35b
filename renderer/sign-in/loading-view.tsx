import { type ComponentProps, useEffect, useId, useState } from 'react';
import { durationMs, motionCssVars } from '../../common/motion.ts';
import { prefersReducedMotion } from '../ui/reduced-motion.ts';
import { PRODUCT_NAME, ZELU_LOGO_PATH } from '../ui/zelu-logo.tsx';
import './startup-splash.css';

const LEAVE_GRACE_MS = 60;

interface LoadingViewProps {
  readonly active: boolean;
  readonly showLogo?: boolean;
  /** The page that comes isn't the sign-in. */
  readonly signedIn?: boolean;
}

/**
 * The start-up splash as the page makes it. The document has the same one before any script runs
 * (see index.html), so that this one takes its place without a visible change.
 */
export function LoadingView({ active, showLogo = true, signedIn }: LoadingViewProps) {
  const [isMounted, setIsMounted] = useState(true);
  if (active && !isMounted) setIsMounted(true);

  useEffect(() => {
    if (active) return undefined;
    const timer = setTimeout(() => setIsMounted(false), prefersReducedMotion() ? 0 : durationMs('splashLeave') + LEAVE_GRACE_MS);
    return () => clearTimeout(timer);
  }, [active]);

  if (!active && !isMounted) return null;
  return (
    <div
      className="zelu-startup-splash"
      data-shell-part="loading-view"
      data-state={active ? 'visible' : 'leaving'}
      data-logo-visible={showLogo}
      data-signed-in={signedIn || undefined}
      aria-hidden={!active}
      style={motionCssVars}
    >
      <ZeluLogoSplash className="zelu-startup-splash__logo" aria-hidden={showLogo ? undefined : true} />
    </div>
  );
}

/** The word mark with a soft band of light that moves across it. */
function ZeluLogoSplash(attributes: ComponentProps<'svg'>) {
  const id = useId().replaceAll(':', '');
  const mask = `zelu-logo-mask-${id}`;
  const shine = `zelu-logo-shine-${id}`;
  return (
    <svg viewBox="0 0 58 36" fill="none" role="img" aria-label={PRODUCT_NAME} {...attributes}>
      <mask id={mask} maskUnits="userSpaceOnUse" x="0" y="0" width="58" height="36">
        <path d={ZELU_LOGO_PATH} fill="white" fillRule="evenodd" />
      </mask>
      <linearGradient id={shine} gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="58" y2="36">
        <stop offset="0.38" stopColor="transparent" />
        <stop offset="0.5" stopColor="rgba(255, 255, 255, 0.5)" />
        <stop offset="0.62" stopColor="transparent" />
      </linearGradient>
      <path d={ZELU_LOGO_PATH} fill="currentColor" fillRule="evenodd" />
      <g mask={`url(#${mask})`}>
        <rect className="zelu-startup-splash__shine" x="-87" y="0" width="232" height="36" fill={`url(#${shine})`} />
      </g>
    </svg>
  );
}
