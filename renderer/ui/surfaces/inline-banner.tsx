import type { LucideProps } from 'lucide-react';
import type { AriaRole, ComponentType, ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import { iconStroke } from '../controls/icon-stroke.ts';
import { Card } from './card.tsx';
import styles from './inline-banner.module.css';

export interface InlineBannerProps {
  icon: ComponentType<LucideProps>;
  title: string;
  subtitle?: string;
  actions?: ReactNode;
  className?: string;
  role?: AriaRole;
}

/** A notice inside a page. */
export function InlineBanner({ icon: Icon, title, subtitle, actions, className, role }: InlineBannerProps) {
  return (
    <Card as="aside" aria-label={title} role={role} className={classNames(styles.banner, className)}>
      <div className={styles.content}>
        <Icon {...iconStroke(20)} aria-hidden />
        <div>
          <p>{title}</p>
          {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
        </div>
      </div>
      {actions}
    </Card>
  );
}
