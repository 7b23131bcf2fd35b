import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { easingCss, timing } from '../../common/motion.ts';
import { Markdown } from '../content/markdown/markdown.tsx';
import { OnboardingWindowHeader } from '../sign-in/step-chrome.tsx';
import { prefersReducedMotion } from '../ui/reduced-motion.ts';
import { useScrollEdgeFade } from '../ui/surfaces/scroll-edge-fade.ts';
import { CrossFade } from '../ui/transitions/cross-fade.tsx';
import { ZeluLogo } from '../ui/zelu-logo.tsx';
import styles from './talk.module.css';

/** The talk of the onboarding: one column of messages, and below it the one thing to do next. */

export interface AssistantMessageProps {
  /** Without it, the message goes on with the one before. */
  showLogo?: boolean;
  /** Answered, so that it steps back. */
  past?: boolean;
  children: ReactNode;
}

export function AssistantMessage({ showLogo = true, past = false, children }: AssistantMessageProps) {
  return (
    <div className={styles.message} data-past={past || undefined}>
      {showLogo && <ZeluLogo className={styles.logo} aria-hidden />}
      {children}
    </div>
  );
}

export const MessageText = ({ text }: { text: string }) => <Markdown text={text} appear={false} className={styles.text} />;

export const UserReply = ({ past, children }: { past: boolean; children: string }) => (
  <p className={styles.reply} data-past={past || undefined} data-surface>
    {children}
  </p>
);

/** Says what went wrong, with the way out beside it. */
export function Notice({ text, onRetry }: { text: string; onRetry?: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <p role="alert" className={styles.notice}>
      {text}{' '}
      {onRetry && (
        <button type="button" onClick={onRetry}>
          {t('common.retry')}
        </button>
      )}
    </p>
  );
}

/** So near to its end, a talk that was scrolled back follows its latest message again. */
const FOLLOW_DISTANCE = 32;

export interface TalkProps {
  /** A new stage brings the latest message back into view. */
  stage: string;
  /** Zelu looks for routines at the place where the roles stood. The messages keep their places until it has found some. */
  holdsStill: boolean;
  /** Names what the footer holds, so that another one fades in at its place. */
  footerKey: string;
  footer: ReactNode;
  children: ReactNode;
}

export function Talk({ stage, holdsStill, footerKey, footer, children }: TalkProps) {
  const { ref: viewport, edges, onScroll } = useScrollEdgeFade<HTMLDivElement>(stage);
  const column = useRef<HTMLDivElement>(null);
  const scrolling = useRef({ follows: true, offset: 0, range: 0, stage, top: undefined as number | undefined });

  useLayoutEffect(() => {
    const [view, messages, state] = [viewport.current, column.current, scrolling.current];
    if (!view || !messages) return;
    if (state.stage !== stage) Object.assign(state, { stage, follows: true });
    if (holdsStill) {
      messages.style.minHeight = `${Math.ceil(state.offset + view.clientHeight)}px`;
      view.scrollTop = state.offset;
    }
    const follow = () => {
      const padding = Number.parseFloat(getComputedStyle(messages).paddingTop);
      if (!holdsStill && state.follows) view.scrollTop = topOf(messages.lastElementChild) - padding;
      state.offset = view.scrollTop;
      state.range = rangeOf(view);
      const top = topOf(messages.firstElementChild) - state.offset;
      if (state.top !== undefined) glide(messages, state.top - top);
      state.top = top;
    };
    follow();
    const observer = new ResizeObserver(follow);
    for (const element of [view, messages]) observer.observe(element);
    return () => {
      observer.disconnect();
      messages.style.minHeight = '';
    };
  }, [viewport, stage, holdsStill]);

  const noteScroll = () => {
    const [view, state] = [viewport.current, scrolling.current];
    onScroll();
    // Only the user's scrolling counts, not the talk's own, nor what comes of another size of the window.
    if (!view || view.scrollTop === state.offset || rangeOf(view) !== state.range) return;
    state.offset = view.scrollTop;
    state.top = topOf(column.current?.firstElementChild) - state.offset;
    state.follows = state.range - view.scrollTop < FOLLOW_DISTANCE;
  };

  return (
    <div className={styles.talk}>
      <OnboardingWindowHeader overlay={false} />
      <div
        ref={viewport}
        className={styles.viewport}
        data-app-region-viewport="true"
        data-fade-top={edges.top}
        data-fade-bottom={edges.bottom}
        onScroll={noteScroll}
      >
        <div ref={column} className={styles.column} data-finding-routines={holdsStill || undefined}>
          {children}
        </div>
      </div>
      <CrossFade phaseKey={footerKey} className={styles.footer}>
        {footer}
      </CrossFade>
    </div>
  );
}

/** How far it can be scrolled. */
const rangeOf = (view: Element) => view.scrollHeight - view.clientHeight;

/** Where it stands in the column, whatever moves there at the moment. */
const topOf = (message: Element | null | undefined) => (message instanceof HTMLElement ? message.offsetTop : 0);

/** Lets the talk come to its new place from where it was. */
function glide(messages: HTMLElement, distance: number): void {
  if (Math.abs(distance) < 1 || prefersReducedMotion()) return;
  const { durationMs, easing } = timing('contentSwap');
  messages.animate({ transform: [`translateY(${distance}px)`, 'none'] }, { duration: durationMs, easing: easingCss(easing) });
}
