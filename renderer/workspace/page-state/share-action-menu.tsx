import ExternalLink from 'lucide-react/icons/external-link';
import Link from 'lucide-react/icons/link';
import Share from 'lucide-react/icons/share';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { captureRendererException } from '../../analytics/analytics.ts';
import { currentUser } from '../../store.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { ToolbarButton } from '../../ui/controls/toolbar-button.tsx';
import { openShareLinkExternally } from '../../ui/links/external-links.ts';
import { ActionMenu } from '../../ui/menus/action-menu.tsx';
import { notify } from '../../ui/notices/notify.ts';

export type ShareAction = 'copy_link' | 'open_link';
export type ShareOutcome = 'success' | 'error';

export interface ShareActionMenuProps {
  /** Answers the address under which others find what the page shows. */
  createLink: () => Promise<string>;
  disabled?: boolean;
  onResult?: (action: ShareAction, outcome: ShareOutcome) => void;
}

/** The share button of a page that shows one thing. */
export function ShareActionMenu({ createLink, disabled = false, onResult }: ShareActionMenuProps) {
  const { t } = useTranslation();
  const [sharing, setSharing] = useState(false);
  // Refuses a second share at once, not only when the button has been drawn anew.
  const isSharing = useRef(false);

  const copy = async (url: string) => {
    await writeClipboardText(url);
    notify.success(t('recap.share.copied'));
  };

  const share = async (action: ShareAction, deliver: (url: string) => Promise<void>) => {
    if (isSharing.current) return;
    isSharing.current = true;
    setSharing(true);
    const isSameUser = currentUser();
    let outcome: ShareOutcome = 'success';
    try {
      const url = await createLink();
      if (isSameUser()) await deliver(url);
    } catch (failure) {
      outcome = 'error';
      captureRendererException(failure, { error_origin: 'detail-share' });
      if (isSameUser()) notify.error(t('recap.share.failed'));
    }
    isSharing.current = false;
    setSharing(false);
    onResult?.(action, outcome);
  };

  return (
    <ActionMenu
      trigger={
        <ToolbarButton icon={Share} disabled={disabled || sharing} data-detail-page-action="share">
          {t('common.share')}
        </ToolbarButton>
      }
      items={[
        { key: 'copy-share-link', label: t('recap.action.copyShareLink'), icon: Link, onSelect: () => share('copy_link', copy) },
        {
          key: 'open-share-link',
          label: t('recap.action.openShareLink'),
          icon: ExternalLink,
          onSelect: () => share('open_link', openShareLinkExternally),
        },
      ]}
    />
  );
}
