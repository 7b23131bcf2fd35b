import { useTranslation } from 'react-i18next';
import { PageTitle } from '../../ui/workspace/page-title.tsx';
import type { FileHeader } from '../file-view.ts';
import styles from './file-detail.module.css';

/** What a file is called, and what is known of it in one line. */
export function FileDetailHeader({ header, editing = false }: { header: FileHeader; editing?: boolean }) {
  const { t } = useTranslation();
  const { title, previewKind, typeLabel, sizeLabel, originLabel, updated, created, statusLabel, deleted } = header;
  const status = deleted ? t('memory.files.status.deleted') : statusLabel;
  const added = created && t('memory.files.detail.addedAt', { value: created });
  const facts = [
    status,
    typeLabel,
    sizeLabel,
    originLabel,
    // Of a file that has never changed, once is enough.
    updated && updated !== created && t('memory.files.detail.updatedAt', { value: updated }),
    added,
  ];
  // Such a file is seen or heard: what matters besides is when it came.
  const isBrief = previewKind === 'image' || previewKind === 'audio';
  const line = (isBrief ? [status, added] : facts).filter(Boolean).join(' · ');
  const name = deleted ? <s>{title}</s> : title;
  return (
    <header className={styles.header} data-text-selectable="true">
      <h1>{editing ? name : <PageTitle>{name}</PageTitle>}</h1>
      {line && <p>{line}</p>}
    </header>
  );
}
