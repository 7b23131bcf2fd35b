import { type MouseEvent, memo, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ScreenStack } from '../../ui/transitions/screen-stack.tsx';
import { DetailPageActionsStateProvider } from '../../ui/workspace/detail-page-actions.tsx';
import { WorkspacePanelActionsHostProvider } from '../../ui/workspace/panel-actions.tsx';
import type { AskZelu } from '../../workspace/ask-zelu.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import type { WorkspaceLocation } from '../../workspace/navigation/urls.ts';
import { type OpenOutput, OpenOutputContext } from '../../workspace/open-output.ts';
import { type WorkspaceSidePanelDescriptor, WorkspaceSidePanelHostProvider } from '../../workspace/side-panel.tsx';
import { type AskPanelRequest, useAskPanelPlacement } from '../ask/ask-panel-placement.tsx';
import type { LiveEntry } from '../history/use-workspace-history.ts';
import { showsDirectoryTitle, useContentScroll } from './content-scroll.ts';
import { hidesPanelTitlebar, type PanelHeading } from './panel-heading.ts';
import { WorkspacePanelResizeHandle } from './panel-resize-handle.tsx';
import { PanelTitlebar } from './panel-titlebar.tsx';
import { WorkspaceRouteView, type WorkspaceRouteViewProps } from './route-view.tsx';
import { useSnapOnRouteChange, useTitlebarFlip } from './titlebar-motion.ts';
import styles from './workspace-surface.module.css';

export interface WorkspaceSurfaceProps extends PageStackProps {
  location: WorkspaceLocation;
  heading: PanelHeading;
  askPanel: AskPanelRequest;
  /** There is no docked sidebar beside the surface. */
  collapsed: boolean;
  onChromeDoubleClick(event: MouseEvent): void;
  onSidePanelOpenChange(open: boolean): void;
}

/** Everything beside the sidebar: the title bar, the pages below it, and the panel that a page may have. */
export function WorkspaceSurface({
  location,
  heading: { title, back },
  askPanel,
  collapsed,
  onChromeDoubleClick,
  onSidePanelOpenChange,
  ...stack
}: WorkspaceSurfaceProps) {
  const { t } = useTranslation();
  const { routeId, detailTarget } = location;
  const { currentKey } = stack;
  const [titleHost, setTitleHost] = useState<Element | null>(null);
  const [titleLeadHost, setTitleLeadHost] = useState<Element | null>(null);
  const [actionsHost, setActionsHost] = useState<Element | null>(null);
  const [sidePanelHost, setSidePanelHost] = useState<Element | null>(null);
  const [titleHidden, setTitleHidden] = useState(false);
  const [pagePanel, setPagePanel] = useState<WorkspaceSidePanelDescriptor | null>(null);
  const dragStrip = useRef<HTMLDivElement>(null);

  const hidden = hidesPanelTitlebar(location, back);
  const { scrolled, directoryTitle, contentProps } = useContentScroll(currentKey, routeId !== 'chat');
  const snap = useSnapOnRouteChange(hidden);
  const flip = useTitlebarFlip(hidden, currentKey);

  // Only a chat has a panel of its own. All other pages can be asked about.
  const ask = useAskPanelPlacement(askPanel, routeId === 'chat', stack);
  const sidePanel = routeId === 'chat' ? pagePanel : ask.descriptor;
  const sidePanelState = sidePanel?.state ?? 'closed';
  const isSidePanelOpen = sidePanelState === 'entering' || sidePanelState === 'visible';
  useLayoutEffect(() => onSidePanelOpenChange(isSidePanelOpen), [isSidePanelOpen, onSidePanelOpenChange]);

  const doubleClick = (event: MouseEvent) => {
    const isOnBar = event.target instanceof Element && event.target.closest('[data-workspace-panel-titlebar="true"]') !== null;
    if (isOnBar || isWithin(dragStrip.current, event)) onChromeDoubleClick(event);
  };

  return (
    <section
      className={styles.surface}
      data-shell-part="main-content"
      data-route-id={routeId}
      data-collapsed={collapsed}
      data-detail-active={detailTarget !== null || undefined}
      aria-label={t('workspace.aria.workbench')}
    >
      <WorkspaceSidePanelHostProvider host={sidePanelHost} onDescriptorChange={setPagePanel}>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the window's own frame offers the same */}
        <div className={styles.frame} data-workspace-panel-layout="true" data-side-panel-state={sidePanelState} onDoubleClick={doubleClick}>
          <div className={styles.main}>
            <PanelTitlebar
              title={titleHidden ? '' : title}
              back={back}
              directoryTitle={showsDirectoryTitle(location) ? directoryTitle : null}
              hidden={hidden}
              collapsed={collapsed}
              scrolled={scrolled && !hidden}
              snap={snap}
              titleHost={setTitleHost}
              titleLeadHost={setTitleLeadHost}
              actionsHost={setActionsHost}
            />
            <div className={styles.content} data-titlebar-hidden={hidden || undefined} data-titlebar-flip={flip} {...contentProps}>
              {hidden && (
                <div ref={dragStrip} className={styles.dragStrip} data-shell-part="content-drag-strip" data-app-region="drag" aria-hidden />
              )}
              <WorkspacePanelActionsHostProvider
                host={actionsHost}
                titleHost={titleHost}
                titleLeadHost={titleLeadHost}
                setTitleHidden={setTitleHidden}
              >
                <DetailPageActionsStateProvider askZeluActive={askPanel.open}>
                  <PageStack {...stack} />
                </DetailPageActionsStateProvider>
              </WorkspacePanelActionsHostProvider>
            </div>
          </div>
          <WorkspacePanelResizeHandle descriptor={sidePanel} />
          <div className={styles.sidePanel} data-state={sidePanelState} onTransitionEnd={sidePanel?.onTransitionEnd}>
            <div ref={setSidePanelHost} className={styles.sidePanelHost}>
              {ask.sidePanel}
            </div>
          </div>
        </div>
        {ask.popover}
      </WorkspaceSidePanelHostProvider>
    </section>
  );
}

interface PageStackProps {
  /** The same list as long as nothing in it has changed. */
  liveEntries: readonly LiveEntry[];
  currentKey: number;
  transition: 'push' | 'pop' | 'none';
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  onOpenOutput: OpenOutput;
  onAskZelu: AskZelu;
  onPrefillChat: WorkspaceRouteViewProps['onPrefillChat'];
}

/** Drawn again only when its own properties change, unlike the shell around it. */
const PageStack = memo(({ liveEntries, currentKey, transition, onOpenOutput, ...page }: PageStackProps) => {
  // A page that was dropped and is built again stands where it was left.
  const [scrollMemory] = useState(() => new Map<number, number>());
  return (
    <OpenOutputContext value={onOpenOutput}>
      <ScreenStack
        entries={liveEntries}
        currentKey={currentKey}
        transition={transition}
        scrollMemory={scrollMemory}
        renderScreen={({ location, outputChat, reactivationNonce }) => (
          <WorkspaceRouteView {...{ location, outputChat, reactivationNonce }} {...page} />
        )}
      />
    </OpenOutputContext>
  );
});

function isWithin(element: Element | null, { clientX, clientY }: MouseEvent): boolean {
  if (!element) return false;
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return clientX >= left && clientX < right && clientY >= top && clientY < bottom;
}
