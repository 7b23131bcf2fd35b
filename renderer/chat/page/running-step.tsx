import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDurationCompact } from '../../ui/dates.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { humanizeToolName } from '../messages/trace.ts';
import styles from './chat-feed.module.css';

/** Short steps need no clock. */
const SHOWN_AFTER_S = 3;

export interface RunningStepProps {
  messages: readonly ChatMessageVM[];
  startedAt: number | undefined;
}

/** What Zelu is doing until the answer begins. */
export function RunningStep({ messages, startedAt }: RunningStepProps) {
  const { t } = useTranslation();
  const seconds = useSecondsSince(startedAt);
  const question = messages.findLastIndex(({ role }) => role === 'user');
  const steps = messages.slice(question + 1).flatMap(({ trace }) => trace?.steps ?? []);
  const tool = steps.findLast((step) => step.kind === 'tool');
  const name = tool ? (tool.title ?? humanizeToolName(tool.name)) : t('chat.trace.thinking');
  return (
    <div className={styles.step} role="status">
      <span className={styles.dots} aria-hidden>
        <i />
        <i />
        <i />
      </span>
      <span key={name} className={styles.stepName}>
        {name}
      </span>
      {seconds >= SHOWN_AFTER_S && (
        <span className={styles.seconds} aria-hidden>
          {formatDurationCompact(seconds)}
        </span>
      )}
    </div>
  );
}

function useSecondsSince(startedAt: number | undefined): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  return startedAt === undefined ? 0 : Math.max(0, Math.floor((now - startedAt) / 1000));
}
