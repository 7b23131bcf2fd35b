import Ellipsis from 'lucide-react/icons/ellipsis';
import MessageCircle from 'lucide-react/icons/message-circle';
import Pencil from 'lucide-react/icons/pencil';
import { createContext, type ReactNode, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../controls/icon-button.tsx';
import { iconStroke } from '../controls/icon-stroke.ts';
import { ToolbarButton } from '../controls/toolbar-button.tsx';
import { type ContextMenuItem, useContextMenu } from '../menus/context-menu.tsx';
import styles from './detail-page-actions.module.css';
import { WorkspacePanelActions } from './panel-actions.tsx';

const AskZeluActive = createContext(false);

/** Tells the pages inside whether the panel in which the user asks Zelu about them is open. */
export function DetailPageActionsStateProvider({ askZeluActive, children }: { askZeluActive: boolean; children: ReactNode }) {
  return <AskZeluActive value={askZeluActive}>{children}</AskZeluActive>;
}

interface PageAction {
  readonly onClick: () => void;
  readonly disabled?: boolean;
}

export interface DetailPageActionsProps {
  edit?: PageAction;
  /** The page's own control. */
  share?: ReactNode;
  askZelu?: PageAction;
  menu?: readonly ContextMenuItem[];
  children?: ReactNode;
}

/** The toolbar of a page that shows one thing. */
export function DetailPageActions({ edit, share, askZelu, menu = [], children }: DetailPageActionsProps) {
  const { t } = useTranslation();
  const askZeluActive = useContext(AskZeluActive);
  const contextMenu = useContextMenu();
  if (!children && !edit && !share && !askZelu && menu.length === 0) return null;
  return (
    <>
      <WorkspacePanelActions>
        <div className={styles.actions} data-detail-page-actions="true">
          {children}
          {edit && (
            <ToolbarButton icon={Pencil} data-detail-page-action="edit" {...edit}>
              {t('common.edit')}
            </ToolbarButton>
          )}
          {share}
          {askZelu && (
            <ToolbarButton icon={MessageCircle} data-detail-page-action="ask-zelu" aria-expanded={askZeluActive} {...askZelu}>
              {t('common.askZelu')}
            </ToolbarButton>
          )}
          {menu.length > 0 && (
            <IconButton
              label={t('common.more')}
              variant="ghost"
              size="sm"
              data-toolbar="true"
              data-detail-page-action="more"
              onClick={(event) => contextMenu.open(event, menu)}
            >
              <Ellipsis {...iconStroke(16)} aria-hidden />
            </IconButton>
          )}
        </div>
      </WorkspacePanelActions>
      {contextMenu.node}
    </>
  );
}
