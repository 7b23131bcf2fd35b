import X from 'lucide-react/icons/x';
import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CaptureStatus } from '../../../common/capture.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { usePresence } from '../../ui/transitions/presence.ts';
import { useListeningStatusSnapshot } from '../capture-state.ts';
import { hintClauses } from './hint-clauses.ts';
import styles from './listening-guide.module.css';
import { type GuideAnchor, useGuideAnchor } from './use-guide-anchor.ts';
import { useGuideCompletion } from './use-guide-completion.ts';
import { useModalOpen } from './use-modal-open.ts';

const isSamePhase = (last: CaptureStatus, next: CaptureStatus) => last.phase === next.phase;

export interface ListeningGuideProps {
  userId: number;
  /** The page where it belongs is in sight. */
  canShow: boolean;
}

/** Shows new users once where listening starts. It goes when they close it, or begin to listen. */
export function ListeningGuide({ userId, canShow }: ListeningGuideProps) {
  const { t } = useTranslation();
  const layer = useRef<HTMLDivElement>(null);
  const { pending, complete } = useGuideCompletion(userId);
  const { status, hydrated } = useListeningStatusSnapshot(isSamePhase);
  const isIdle = hydrated && (status.phase === 'idle' || status.phase === 'error');
  const isDue = pending && canShow && isIdle;
  const isBlocked = useModalOpen(isDue);
  const anchor = useGuideAnchor(isDue && !isBlocked, layer);
  const isShown = anchor !== undefined;
  const { mounted, state, onTransitionEnd } = usePresence(isShown, 'guideReveal');
  const [lastAnchor, setLastAnchor] = useState(anchor);
  if (anchor && anchor !== lastAnchor) setLastAnchor(anchor);
  /** It isn't drawn stroke by stroke again when it comes back. */
  const [isDrawn, setIsDrawn] = useState(false);

  useEffect(() => {
    if (pending && status.phase === 'recording') complete();
  }, [pending, status.phase, complete]);

  const closeByKey = useEffectEvent((event: KeyboardEvent) => {
    const { key, defaultPrevented, repeat, metaKey, ctrlKey, altKey, shiftKey } = event;
    if (key !== 'Escape' || defaultPrevented || repeat || metaKey || ctrlKey || altKey || shiftKey) return;
    event.preventDefault();
    complete();
  });
  useEffect(() => {
    if (!isShown) return;
    // Events reach the window last, so a menu over the guide gets the key first and closes.
    const listener = (event: KeyboardEvent) => closeByKey(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, [isShown]);

  const tip = t('listening.guide.tip');
  const { left = 0, top = 0, width = 0, height = 0, radius } = lastAnchor ?? {};
  return (
    <div ref={layer} className={styles.layer} data-shell-part="listening-guide">
      {(mounted || isShown) && (
        <div className={styles.guide} data-state={state} data-drawn={isDrawn || undefined} onTransitionEnd={onTransitionEnd}>
          {/* The sidebar has the same margin on both sides of the control. */}
          <div className={styles.page} style={{ left: left + width + left }} />
          <div className={styles.scrim} style={{ clipPath: aroundPill({ left, top, width, height }, Number.parseFloat(radius ?? '0')) }} />
          <div className={styles.spotlight} style={{ left, top, width, height, borderRadius: radius }} />
          <div
            role="dialog"
            aria-modal="false"
            aria-label={tip}
            aria-hidden={!isShown || undefined}
            data-state={state}
            className={styles.hint}
            style={{ left: left + width, top: top + height / 2 }}
          >
            <svg viewBox="0 0 78 36" className={styles.arrow} aria-hidden>
              <path pathLength={1} d="M2 25C13 10 28 3 42 3C56 3 64 15 64 32" />
              <path pathLength={1} d="M56 24.5L64 33L71.5 24" />
            </svg>
            <p className={styles.tip}>
              {hintClauses(tip).map(({ clause, spaced }, index) => (
                <span key={clause} style={{ '--clause': index } as CSSProperties}>
                  {clause}
                  {spaced && ' '}
                </span>
              ))}
              <button
                type="button"
                aria-label={t('common.closePlain')}
                tabIndex={isShown ? 0 : -1}
                onClick={complete}
                onAnimationEnd={() => setIsDrawn(true)}
              >
                <X {...iconStroke(24)} aria-hidden />
              </button>
            </p>
          </div>
        </div>
      )}
    </div>
  );
}

/** All of the layer but the pill. */
function aroundPill({ left, top, width, height }: Omit<GuideAnchor, 'radius'>, radius: number): string {
  const r = Math.min(radius, height / 2);
  const arc = (x: number, y: number) => `a${r} ${r} 0 0 1 ${x} ${y}`;
  const [across, down] = [width - 2 * r, height - 2 * r];
  const pill = `M${left + r} ${top}h${across}${arc(r, r)}v${down}${arc(-r, r)}h${-across}${arc(-r, -r)}v${-down}${arc(r, -r)}Z`;
  return `path(evenodd, "M0 0H99999V99999H0Z${pill}")`;
}
