import ArrowRight from 'lucide-react/icons/arrow-right';
import ChevronRight from 'lucide-react/icons/chevron-right';
import type { ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import { iconStroke } from '../controls/icon-stroke.ts';
import styles from './section-header.module.css';

const ACTION_ICON = {
  chevron: { Icon: ChevronRight, size: 16 },
  arrow: { Icon: ArrowRight, size: 14 },
} as const;

export interface SectionAction {
  readonly label: string;
  readonly icon?: keyof typeof ACTION_ICON;
  onClick(): void;
}

export interface SectionHeaderProps {
  title: ReactNode;
  subtitle?: ReactNode;
  size?: 'lg' | 'md' | 'detail';
  action?: SectionAction;
  trailing?: ReactNode;
  className?: string;
}

/** The header of a section within a page. */
export function SectionHeader({ title, subtitle, size = 'lg', action, trailing, className }: SectionHeaderProps) {
  return (
    <div className={classNames(styles.header, className)} data-size={size}>
      <div className={styles.text}>
        <h2>{title}</h2>
        {subtitle && <p>{subtitle}</p>}
      </div>
      {action && <ActionButton {...action} />}
      {trailing}
    </div>
  );
}

function ActionButton({ label, icon = 'chevron', onClick }: SectionAction) {
  const { Icon, size } = ACTION_ICON[icon];
  return (
    <button type="button" className={styles.action} data-icon={icon} onClick={onClick}>
      {label}
      <Icon {...iconStroke(size)} aria-hidden />
    </button>
  );
}
