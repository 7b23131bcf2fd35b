import type { ReactNode } from 'react';
import styles from './preview-notice.module.css';

/** Says what a preview leaves out, or that there is nothing in it. */
export const PreviewNotice = ({ children }: { children: ReactNode }) => <p className={styles.notice}>{children}</p>;
