import RotateCw from 'lucide-react/icons/rotate-cw';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import styles from './prompt-well.module.css';

export interface PromptWellProps {
  /** Each has a height of its own, which stays while the prompt comes. */
  height: 'agent' | 'paste';
  prompt: string | undefined;
  failed: boolean;
  failureText: string;
  onRetry: () => void;
  /** Laid over the prompt. */
  overlay?: ReactNode;
}

const LINES = [92, 78, 85].map((width) => ({ width: `${width}%`, height: 20 }));

/** The prompt that the user takes to the other AI. */
export function PromptWell({ height, prompt, failed, failureText, onRetry, overlay }: PromptWellProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.well} data-height={height} data-ready={prompt ? true : undefined}>
      {content()}
    </div>
  );

  function content() {
    if (prompt) {
      return (
        <>
          <PromptText text={prompt} />
          {overlay && <div className={styles.overlay}>{overlay}</div>}
        </>
      );
    }
    if (failed) {
      return (
        <div role="status" className={styles.failure}>
          <span>{failureText}</span>
          <Button size="compact" appearance="bare" onClick={onRetry}>
            <RotateCw {...iconStroke(14)} aria-hidden />
            {t('common.retry')}
          </Button>
        </div>
      );
    }
    return (
      <div role="status" aria-busy aria-label={t('memory.import.preparing')} className={styles.preparing}>
        <SkeletonStack gap={0} lines={LINES} />
      </div>
    );
  }
}

function PromptText({ text }: { text: string }) {
  const box = useRef<HTMLDivElement>(null);
  const [isOverflowing, setOverflowing] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has another height
  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const measure = () => setOverflowing(element.scrollHeight > element.clientHeight + 1);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [text]);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it
    <div ref={box} className={styles.text} tabIndex={0} data-overflowing={isOverflowing || undefined}>
      <p>{text}</p>
    </div>
  );
}
