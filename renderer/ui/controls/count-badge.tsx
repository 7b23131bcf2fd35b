import { useTranslation } from 'react-i18next';
import { classNames } from '../class-names.ts';
import styles from './count-badge.module.css';

export interface CountBadgeProps {
  count: number;
  tone?: 'neutral' | 'accent' | 'info';
  size?: 'md' | 'sm';
  className?: string;
}

export function CountBadge({ count, tone = 'neutral', size = 'md', className }: CountBadgeProps) {
  const { i18n } = useTranslation();
  return (
    <span className={classNames(styles.badge, className)} data-tone={tone} data-size={size}>
      {count.toLocaleString(i18n.language)}
    </span>
  );
}
