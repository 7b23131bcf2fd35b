import ChevronRight from 'lucide-react/icons/chevron-right';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { ActionMenu } from '../../ui/menus/action-menu.tsx';
import styles from './insight-source-popover.module.css';
import { type InsightSourceView, SOURCE_ICONS, sourceKind } from './insight-sources.ts';

export interface InsightSourcePopoverProps {
  label: string;
  sources: readonly InsightSourceView[];
  onOpenSource: (source: InsightSourceView) => void;
}

/** What an insight rests on, as a list behind a button. */
export function InsightSourcePopover({ label, sources, onOpenSource }: InsightSourcePopoverProps) {
  const { t } = useTranslation();
  return (
    <ActionMenu
      label={t('memory.files.source')}
      header={t('memory.files.source')}
      align="start"
      sideOffset={6}
      contentClassName={styles.panel ?? ''}
      trigger={
        <button type="button" className={styles.trigger}>
          {label}
          <ChevronRight {...iconStroke(12)} aria-hidden />
        </button>
      }
      items={sources.map((source, index) => {
        const kind = sourceKind(source.type);
        const Icon = SOURCE_ICONS[kind];
        return {
          key: `${index}:${source.ref}`,
          label: source.label,
          description: source.subtitle,
          disabled: !source.canOpen,
          indicator: (
            <span className={styles.icon} data-source-kind={kind}>
              <Icon {...iconStroke(18)} aria-hidden />
            </span>
          ),
          onSelect: () => onOpenSource(source),
        };
      })}
    />
  );
}
