import RefreshCw from 'lucide-react/icons/refresh-cw';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import styles from './route-state.module.css';

export interface RouteStateProps {
  text: string;
  busy?: boolean;
  onRetry?: () => void;
}

/** Stands in for a page's content while it loads, has failed or is empty. */
export function RouteState({ text, busy = false, onRetry }: RouteStateProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.state} aria-busy={busy}>
      {busy && <Spinner size={16} />}
      <p>{text}</p>
      {onRetry && (
        <Button size="compact" onClick={onRetry}>
          <RefreshCw {...iconStroke(14)} aria-hidden />
          {t('common.retry')}
        </Button>
      )}
    </div>
  );
}
