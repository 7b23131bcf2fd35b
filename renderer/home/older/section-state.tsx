import { useTranslation } from 'react-i18next';
import styles from './older-home.module.css';

/** Takes the place of a section's list where there is none. */
export function ForYouSectionState({ message, onRetry }: { message: string; onRetry?: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <p className={styles.state} role="status">
      {message}
      {onRetry && (
        <button type="button" onClick={onRetry}>
          {t('common.retry')}
        </button>
      )}
    </p>
  );
}
