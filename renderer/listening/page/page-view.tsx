import ChevronLeft from 'lucide-react/icons/chevron-left';
import House from 'lucide-react/icons/house';
import List from 'lucide-react/icons/list';
import PanelLeft from 'lucide-react/icons/panel-left';
import { type CSSProperties, type ReactNode, type Ref, useEffect, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { CapturePhase } from '../../../common/capture.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { PanelToggleButton } from '../../ui/controls/panel-toggle-button.tsx';
import { WeakNetworkIcon } from '../../ui/images/glyphs.tsx';
import { moveFocus } from '../../ui/move-focus.ts';
import { InlineBanner } from '../../ui/surfaces/inline-banner.tsx';
import { usePresence } from '../../ui/transitions/presence.ts';
import { ListeningAskPanel, ListeningAskResizeHandle } from '../ask-panel/ask-panel.tsx';
import { LISTENING_OUTPUTS_BUTTON_ID, LISTENING_OUTPUTS_PANEL_ID } from '../outputs/outputs-panel.tsx';
import styles from './page-view.module.css';
import { useListeningPageLayout } from './use-page-layout.ts';

/** The window may be too narrow for the panel. What the user wants is the "reader"'s choice. */
export type AskOpenSource = 'reader' | 'layout';

export interface ListeningPageViewProps {
  /** False while the page is on its way out. */
  open: boolean;
  weakNetwork: boolean;
  phase: CapturePhase;
  /** For who can't see the page. */
  statusLabel: string;
  timeline: ReactNode;
  actionBar: ReactNode;
  outputs: { readonly ref: Ref<HTMLButtonElement>; readonly open: boolean; readonly disabled: boolean; readonly onToggle: () => void };
  outputsPanel: ReactNode;
  askOpen: boolean;
  /** There is a session to ask about. */
  askAvailable: boolean;
  askUnread: boolean;
  askSurface: ReactNode;
  onAskOpenChange: (open: boolean, source: AskOpenSource) => void;
  onDismiss: () => void;
}

/** One column with what a session brings forth, the live words and the controls below it, and the ask panel beside it. */
export function ListeningPageView({
  open,
  weakNetwork,
  phase,
  statusLabel,
  timeline,
  actionBar,
  outputs,
  outputsPanel,
  askOpen,
  askAvailable,
  askUnread,
  askSurface,
  onAskOpenChange,
  onDismiss,
}: ListeningPageViewProps) {
  const { t } = useTranslation();
  const page = useRef<HTMLElement>(null);
  const exit = useRef<HTMLButtonElement>(null);
  const ask = useListeningPageLayout({
    pageRef: page,
    askOpen,
    onOpenAsk: () => onAskOpenChange(true, 'layout'),
    onCloseAsk: () => onAskOpenChange(false, 'layout'),
    artifactsOpen: outputs.open,
    onToggleArtifacts: outputs.onToggle,
  });
  const panel = usePresence(askOpen, 'sidebar');
  useEffect(() => {
    if (open) moveFocus(exit.current);
  }, [open]);
  const askButton = useRef<HTMLButtonElement>(null);
  // A panel that goes would take the focus along.
  useLayoutEffect(() => {
    const isLeft = !askOpen && page.current?.querySelector('aside')?.contains(document.activeElement);
    if (isLeft) moveFocus(askButton.current);
  }, [askOpen]);

  return (
    <section
      ref={page}
      className={styles.page}
      aria-label={t('listening.workspace.aria')}
      data-phase={phase}
      data-ask-open={(askOpen && panel.state === 'visible') || undefined}
      data-ask-mode={ask.mode}
      data-ask-resizing={ask.resizing || undefined}
      style={{ '--listening-ask-width': `${ask.width}px` } as CSSProperties}
    >
      <p className={styles.status} role="status">
        {statusLabel}
      </p>
      <div className={styles.main}>
        <header className={styles.header} data-app-region="drag">
          <button ref={exit} type="button" className={styles.exit} aria-label={t('common.closePlain')} onClick={onDismiss}>
            <ChevronLeft size={10} strokeWidth={2.4} aria-hidden />
            <House {...iconStroke(16)} aria-hidden />
          </button>
          <PanelToggleButton
            {...outputs}
            id={LISTENING_OUTPUTS_BUTTON_ID}
            className={styles.outputs}
            icon={<List {...iconStroke(16)} aria-hidden />}
            label={t('chat.outputs.title')}
            count={null}
            aria-controls={outputs.open ? LISTENING_OUTPUTS_PANEL_ID : undefined}
          />
          {!askOpen && (
            <span className={styles.ask} data-unread={askUnread || undefined}>
              <PanelToggleButton
                ref={askButton}
                id="listening-ask-button"
                icon={<PanelLeft {...iconStroke(14)} aria-hidden />}
                label={t('listening.workspace.ask')}
                open={false}
                count={null}
                disabled={!askAvailable}
                onToggle={() => onAskOpenChange(true, 'reader')}
              />
            </span>
          )}
        </header>
        {outputsPanel}
        <div className={styles.column}>
          {timeline}
          {weakNetwork && (
            <div className={styles.banner}>
              <InlineBanner icon={WeakNetworkIcon} title={t('listening.workspace.weakNetwork')} role="status" />
            </div>
          )}
        </div>
        {actionBar}
      </div>
      {panel.mounted && (
        <ListeningAskPanel
          state={panel.state}
          onTransitionEnd={panel.onTransitionEnd}
          onClose={() => onAskOpenChange(false, 'reader')}
          resizeHandle={
            askOpen &&
            ask.mode === 'push' && (
              <ListeningAskResizeHandle
                pageRef={page}
                width={ask.width}
                maxWidth={ask.maxWidth}
                resizing={ask.resizing}
                onResizingChange={ask.setResizing}
                onResize={ask.setWidth}
                onReset={ask.resetWidth}
              />
            )
          }
        >
          {askSurface}
        </ListeningAskPanel>
      )}
    </section>
  );
}
