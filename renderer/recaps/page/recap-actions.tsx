import Share from 'lucide-react/icons/share';
import { useTranslation } from 'react-i18next';
import { keepCardFocus } from '../../content/cards/kept-card-focus.ts';
import { ToolbarButton } from '../../ui/controls/toolbar-button.tsx';
import { ActionMenu } from '../../ui/menus/action-menu.tsx';
import { DetailPageActions, type DetailPageActionsProps } from '../../ui/workspace/detail-page-actions.tsx';
import type { RecapShareMenu } from '../sharing/use-recap-share-menu.ts';
import styles from './recap-route.module.css';

export interface RecapActionsProps extends Pick<DetailPageActionsProps, 'edit'> {
  shareMenu: RecapShareMenu;
  onAskZelu: () => void;
}

/** What the title bar offers while a recap is read. */
export function RecapActions({ edit, shareMenu, onAskZelu }: RecapActionsProps) {
  const { t } = useTranslation();
  return (
    <DetailPageActions
      {...(edit && { edit })}
      share={
        // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus, as the button rests while the link is made
        <div className={styles.share} onFocus={keepCardFocus}>
          <ActionMenu
            trigger={
              <ToolbarButton icon={Share} disabled={shareMenu.disabled} data-detail-page-action="share">
                {t('common.share')}
              </ToolbarButton>
            }
            items={shareMenu.items}
          />
        </div>
      }
      askZelu={{ onClick: onAskZelu }}
    />
  );
}
