/*
 * Two small presentational parts for topic pages: a button that asks for the next page, and a line
 * of text for an empty place. Neither keeps state; the caller owns the loading flag, which
 * disables the button while a page is on its way.
 */
import ChevronDown from 'lucide-react/icons/chevron-down';
import { useTranslation } from 'react-i18next';
import { Spinner } from '../../ui/controls/spinner.tsx';
import styles from './topic-pieces.module.css';

interface TopicLoadMoreProps {
  loading: boolean;
  onLoadMore: () => void;
}

/** At the end of a list that goes on. */
export function TopicLoadMore({ loading, onLoadMore }: TopicLoadMoreProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.more}>
      <button type="button" disabled={loading} aria-busy={loading || undefined} onClick={onLoadMore}>
        {loading ? <Spinner size={14} /> : <ChevronDown size={14} aria-hidden />}
        {t(loading ? 'common.loading' : 'common.loadMore')}
      </button>
    </div>
  );
}

export const EmptyMini = ({ text }: { text: string }) => <p className={styles.empty}>{text}</p>;
