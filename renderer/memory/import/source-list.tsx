import Sparkles from 'lucide-react/icons/sparkles';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { SkeletonBlock, SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import { AgentLogo } from './agent-logo.tsx';
import type { MemoryImportSourceRow, SourcesStep } from './import-step.ts';
import styles from './source-list.module.css';

const PLACEHOLDER_WIDTHS = [112, 64];

/** From where memory can come, and where it is coming from. */
export function SourceList({ sources }: Pick<SourcesStep, 'sources'>) {
  return (
    <ul className={styles.list} aria-busy={!sources || undefined}>
      {sources
        ? sources.map((source) => <SourceRow key={source.icon} source={source} />)
        : PLACEHOLDER_WIDTHS.map((width) => (
            <li key={width} className={styles.row}>
              <SkeletonBlock width={20} height={20} radius="md" />
              <SkeletonLine width={width} height={20} />
            </li>
          ))}
    </ul>
  );
}

function SourceRow({ source }: { source: MemoryImportSourceRow }) {
  const { t } = useTranslation();
  const { icon, label, importing, offline, cancelling, onSelect, onStop } = source;
  return (
    <li className={styles.row}>
      <span className={styles.icon}>{icon === 'other' ? <Sparkles {...iconStroke(20)} aria-hidden /> : <AgentLogo agent={icon} />}</span>
      <span className={styles.text}>
        <span>{label}</span>
        {offline && (
          <span role="status" className={styles.note}>
            {t('memory.import.note.offline')}
          </span>
        )}
      </span>
      {importing ? (
        <Button
          size="field"
          className={styles.status}
          aria-label={`${t('memory.import.stop')} — ${label}`}
          aria-busy={cancelling}
          disabled={cancelling}
          onClick={onStop}
        >
          <span>
            <Spinner size={12} />
            {t('memory.import.status.importing')}
          </span>
          <span>{t('common.cancel')}</span>
        </Button>
      ) : (
        <Button size="field" aria-label={t('memory.import.from', { source: label })} onClick={onSelect}>
          {t('memory.import.action')}
        </Button>
      )}
    </li>
  );
}
