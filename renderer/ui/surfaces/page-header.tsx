import type { ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import { PageTitle } from '../workspace/page-title.tsx';
import styles from './page-header.module.css';

export interface PageHeaderProps {
  title: ReactNode;
  subtitle?: ReactNode;
  actions?: ReactNode;
  /** False keeps the actions beside the title, however narrow the page. */
  wrapActions?: boolean;
  className?: string;
}

/** The title band of a page. */
export function PageHeader({ title, subtitle, actions, wrapActions = true, className }: PageHeaderProps) {
  return (
    <header
      className={classNames(styles.header, className)}
      data-wrap-actions={wrapActions ? undefined : 'false'}
      data-subtitle={subtitle ? '' : undefined}
    >
      <div className={styles.band}>
        <div className={styles.heading}>
          <h1>
            <PageTitle>{title}</PageTitle>
          </h1>
          {subtitle && <p>{subtitle}</p>}
        </div>
        {actions != null && <div className={styles.actions}>{actions}</div>}
      </div>
    </header>
  );
}
