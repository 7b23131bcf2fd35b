import { classNames } from '../class-names.ts';
import styles from './count-badge.module.css';

export interface CountBadgeProps {
  count: number;
  tone?: 'neutral' | 'accent' | 'info';
  size?: 'md' | 'sm';
  className?: string;
}

export function CountBadge({ count, tone = 'neutral', size = 'md', className }: CountBadgeProps) {
  return (
    <span className={classNames(styles.badge, className)} data-tone={tone} data-size={size}>
      {count.toLocaleString()}
    </span>
  );
}
