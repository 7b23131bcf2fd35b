import { useTranslation } from 'react-i18next';
import styles from './focus-state.module.css';

export interface FocusStateProps {
  message?: string;
  /** For what couldn't be loaded. */
  onRetry?: () => void;
  /** For older rows, which didn't come by themselves. */
  onLoadMore?: (() => void) | undefined;
  /** It stands in a column without markers, and so begins at its edge. */
  flush?: boolean;
}

/** Says why there is nothing else to see, where the text of the listening page begins. */
export function FocusState({ message, onRetry, onLoadMore, flush }: FocusStateProps) {
  const { t } = useTranslation();
  return (
    <p className={styles.state} role={onRetry && 'alert'} data-flush={flush}>
      {message}
      {onRetry && (
        <button type="button" onClick={onRetry}>
          {t('common.retry')}
        </button>
      )}
      {onLoadMore && (
        <button type="button" onClick={onLoadMore}>
          {t('common.loadMore')}
        </button>
      )}
    </p>
  );
}
