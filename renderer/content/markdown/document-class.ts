import { classNames } from '../../ui/class-names.ts';
import styles from './markdown.module.css';

/** The look of a text that fills a page, for those who draw one by other means than `Markdown`. */
export const markdownDocumentClass = classNames(styles.markdown, styles.markdownDocument) ?? '';

/** The title above such a text, where it isn't part of it. */
export const documentTitleClass = styles.documentTitle;
