import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../../common/i18n/i18n.ts';
import { PlatformSwitch } from '../../glass/platform-switch.tsx';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import type { PrivacyControls, SupportControls } from '../controls.ts';
import { ControlGroup, ControlRow, DisabledReason, GroupStack, LinkRow } from '../rows.tsx';
import { contentReviewConfirmationCopy } from './content-review.ts';

export function PrivacySupportSection({ privacy, support }: { privacy: PrivacyControls; support: SupportControls }) {
  const { t } = useTranslation();
  return (
    <GroupStack>
      {privacy.onSetContentReview && (
        <ControlGroup title={t('settings.privacy.group')}>
          <ContentReviewRow privacy={privacy} />
        </ControlGroup>
      )}
      <SupportGroup support={support} />
    </GroupStack>
  );
}

/** Why the consent can't be changed now. */
export function contentReviewLockReason({ savingContentReview, contentReviewState }: PrivacyControls): string | null {
  if (savingContentReview) return i18n.t('settings.privacy.contentReview.saving');
  if (contentReviewState === 'reading') return i18n.t('settings.privacy.contentReview.reading');
  if (contentReviewState === 'failed') return i18n.t('settings.privacy.contentReview.readFailed');
  return null;
}

function ContentReviewRow({ privacy }: { privacy: PrivacyControls }) {
  const { t } = useTranslation();
  const { contentReviewEnabled = false, savingContentReview = false, onSetContentReview } = privacy;
  const isAsking = useRef(false);
  const lockReason = contentReviewLockReason(privacy);
  const label = t('settings.privacy.contentReview.label');
  const change = async (wanted: boolean) => {
    if (isAsking.current) return;
    if (!wanted) return onSetContentReview?.(false);
    const { copyLanguage, ...texts } = contentReviewConfirmationCopy();
    isAsking.current = true;
    const isAgreed = await confirm({ ...texts, layout: 'spacious' });
    isAsking.current = false;
    if (isAgreed) onSetContentReview?.(true, copyLanguage);
  };
  return (
    <ControlRow label={label} help={t('settings.privacy.contentReview.help')}>
      <DisabledReason reason={lockReason ?? undefined}>
        <PlatformSwitch
          label={label}
          checked={contentReviewEnabled}
          saving={savingContentReview}
          disabled={lockReason !== null}
          onChange={(wanted) => void change(wanted)}
        />
      </DisabledReason>
    </ControlRow>
  );
}

function SupportGroup({ support }: { support: SupportControls }) {
  const { t } = useTranslation();
  const { onContactSupport, onSendFeedback, onJoinDiscord, exportingLogs = false, onExportLogs } = support;
  if (!(onContactSupport || onSendFeedback || onJoinDiscord || onExportLogs)) return null;
  return (
    <ControlGroup title={t('settings.support.group')}>
      {onContactSupport && <LinkRow label={t('settings.support.contactSupport')} destination="external" onClick={onContactSupport} />}
      {onSendFeedback && <LinkRow label={t('settings.support.sendFeedback')} destination="internal" onClick={onSendFeedback} />}
      {onJoinDiscord && <LinkRow label={t('settings.support.joinDiscord')} destination="external" onClick={onJoinDiscord} />}
      {onExportLogs && (
        <LinkRow label={t('settings.support.exportLogs')} destination="internal" busy={exportingLogs} onClick={onExportLogs} />
      )}
    </ControlGroup>
  );
}
