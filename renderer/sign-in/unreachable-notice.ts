import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { notify } from '../ui/notices/notify.ts';

const PATIENCE_MS = 4000;
const NOTICE = 'servers-unreachable';

/**
 * The splash stays until the servers have told whose session this is. When that takes long, the user is told why, and can ask
 * once more. Answers whether the notice is there.
 */
export function useUnreachableNotice(isWaiting: boolean, askAgain: () => Promise<unknown>): boolean {
  const { t } = useTranslation();
  const [isShown, setShown] = useState(false);
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt is given its time
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => {
      setShown(true);
      const onClick = () => {
        setAttempt((count) => count + 1);
        void askAgain();
      };
      notify.error(t('auth.error.network'), { id: NOTICE, duration: 0, closable: false, action: { label: t('common.retry'), onClick } });
    }, PATIENCE_MS);
    return () => {
      clearTimeout(timer);
      setShown(false);
      notify.dismiss(NOTICE);
    };
  }, [isWaiting, askAgain, attempt, t]);
  return isShown;
}
