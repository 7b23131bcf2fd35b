import { useTranslation } from 'react-i18next';
import { MemoryDocumentPage, type MemoryDocumentPageProps } from '../documents/memory-document-page.tsx';

const ABOUT_YOU_RESOURCE = { resourceId: 'about-you', editFormat: 'markdown' };

export type AboutYouDocumentPageProps = Pick<
  MemoryDocumentPageProps,
  'view' | 'editor' | 'collapsedSections' | 'onToggleSection' | 'onRetry' | 'onResolveConflict'
>;

/** What Zelu knows about the user. */
export function AboutYouDocumentPage(props: AboutYouDocumentPageProps) {
  const { t } = useTranslation();
  return (
    <MemoryDocumentPage
      {...props}
      title={t('memory.section.about')}
      resource={ABOUT_YOU_RESOURCE}
      portraitSource={t('memory.aboutYou.portraitSource')}
      footNote={t('memory.aboutYou.startNote')}
      loadFailed={t('memory.aboutYou.loadFailed')}
      editLandsOn="reading"
    />
  );
}
