import { useTranslation } from 'react-i18next';
import { Spinner } from '../ui/controls/spinner.tsx';
import { LoadFailedState } from '../ui/messages/state-message.tsx';
import styles from './routine-chat-opening-page.module.css';

export interface RoutineChatOpeningPageProps {
  failed: boolean;
  onRetry: () => void;
}

/** Stands in the place of a routine's chat while that is looked up or created. */
export function RoutineChatOpeningPage({ failed, onRetry }: RoutineChatOpeningPageProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.page} data-routine-chat-opening={failed ? 'failed' : 'loading'}>
      {failed ? (
        <LoadFailedState title={t('sidekick.detail.loadError')} action={{ label: t('common.retry'), onClick: onRetry }} />
      ) : (
        <Spinner size={22} label={t('common.loading')} />
      )}
    </div>
  );
}
