import { Component, createRef, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { easingCss, timing } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import { CrossFade } from '../../ui/transitions/cross-fade.tsx';
import type { PortraitView } from './document-model.ts';
import styles from './portrait.module.css';

export interface PortraitPart {
  readonly text: string;
  /** One of the phrases that matter. */
  readonly key: boolean;
}

/** Each phrase counts where it first occurs. Of two that overlap, the one that begins earlier does, or else the longer. */
export function aboutYouPortraitParts(text: string, highlights: readonly string[]): PortraitPart[] {
  const ranges = highlights
    .filter(Boolean)
    .map((phrase) => ({ start: text.indexOf(phrase), end: text.indexOf(phrase) + phrase.length }))
    .filter(({ start }) => start >= 0)
    .sort((a, b) => a.start - b.start || b.end - a.end);
  const parts: PortraitPart[] = [];
  let position = 0;
  const take = (end: number, key: boolean) => {
    if (end > position) parts.push({ text: text.slice(position, end), key });
    position = end;
  };
  for (const { start, end } of ranges) {
    if (start < position) continue;
    take(start, false);
    take(end, true);
  }
  take(text.length, false);
  return parts;
}

const CHECKING_LINES = ['96%', '88%', '54%'];
export const LOADING_LINE = 20;

/** The paragraph in which Zelu sums somebody up. */
export function AboutYouPortrait({ portrait: { status, text, highlights = [] }, source }: { portrait: PortraitView; source: string }) {
  const { t } = useTranslation();
  const isRewriting = status === 'rewriting';
  const isChecking = status === 'checking';
  const phaseKey = isChecking ? 'checking' : text ? `text:${text}` : 'pending';
  return (
    <section className={styles.portrait} data-status={status} aria-busy={isChecking || undefined}>
      <p className={styles.source} role={isRewriting ? 'status' : undefined}>
        {source}
        {isRewriting && (
          <>
            <span aria-hidden> · </span>
            {t('memory.aboutYou.portraitRewriting')}
          </>
        )}
      </p>
      <PortraitSwap phaseKey={phaseKey}>
        {isChecking ? (
          <div className={styles.checking}>
            <p aria-hidden>{text}</p>
            <div>
              {CHECKING_LINES.map((width) => (
                <SkeletonLine key={width} width={width} height={LOADING_LINE} />
              ))}
            </div>
          </div>
        ) : (
          <p>
            {text
              ? aboutYouPortraitParts(text, highlights).map(({ text, key }) => (key ? <strong key={text}>{text}</strong> : text))
              : t('memory.aboutYou.portraitPending')}
          </p>
        )}
      </PortraitSwap>
    </section>
  );
}

/** Trades one text for another, and gives the page below it the time to move. */
export class PortraitSwap extends Component<{ phaseKey: string; children: ReactNode }> {
  readonly #frame = createRef<HTMLDivElement>();

  override getSnapshotBeforeUpdate({ phaseKey }: { phaseKey: string }): number | null {
    return phaseKey === this.props.phaseKey ? null : (this.#frame.current?.offsetHeight ?? null);
  }

  override componentDidUpdate(_props: unknown, _state: unknown, before: number | null): void {
    const frame = this.#frame.current;
    const after = frame?.querySelector<HTMLElement>('[data-role=enter]')?.offsetHeight;
    if (!frame || before === null || before === after || prefersReducedMotion()) return;
    const { durationMs: duration, easing } = timing('contentSwap');
    frame.animate({ height: [`${before}px`, `${after}px`] }, { duration, easing: easingCss(easing) });
  }

  override render() {
    const { phaseKey, children } = this.props;
    return (
      <div ref={this.#frame}>
        <CrossFade phaseKey={phaseKey}>{children}</CrossFade>
      </div>
    );
  }
}
