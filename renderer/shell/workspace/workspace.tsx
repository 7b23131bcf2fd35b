import { type CSSProperties, type ReactNode, useCallback, useEffect, useMemo, useReducer, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AuthUserInfo } from '../../../common/sign-in.ts';
import { ANALYTICS_EVENTS, trackEvent, trackPageView } from '../../analytics/analytics.ts';
import { ChatMessageHandoffContext } from '../../chat/runtime/use-chat-runtime.ts';
import { WorkspaceChatRuntimeBoundary, WorkspaceChatRuntimeProvider } from '../../chat/runtime/workspace-runtimes.tsx';
import { HomeRoutineChatProvider } from '../../home/chats/navigation-provider.tsx';
import { HomeFeedVisitBoundary } from '../../home/visit/visit-boundary.tsx';
import { ListeningGuide } from '../../listening/guide/listening-guide.tsx';
import { useQuickCaptureNoteHandoff } from '../../listening/note-handoff.ts';
import { onListeningOverlayRequest } from '../../listening/overlay-requests.ts';
import { ListeningOverlay } from '../../listening/page/overlay.tsx';
import { useFloatingListeningStartHandoff } from '../../listening/start-handoff.ts';
import { MemoryImportStatusProvider } from '../../memory/import/import-status-provider.tsx';
import { requestAgentSignIn } from '../../outside-agents/agent-sign-in.ts';
import { AgentSignInHost } from '../../outside-agents/agent-sign-in-host.tsx';
import { requestSharedRoutine } from '../../routines/sharing/shared-routine-request.ts';
import { useDiagnosticLogExport } from '../../settings/diagnostics/use-diagnostic-log-export.ts';
import { useSupportActions } from '../../settings/feedback/support.ts';
import { SupportFeedbackHost } from '../../settings/feedback/support-feedback-host.tsx';
import type { SettingsSection } from '../../ui/links/deep-link.ts';
import { WorkspaceBackProvider } from '../../ui/workspace/workspace-back.tsx';
import { useLatest } from '../../use-latest.ts';
import { noteChatSuccesses } from '../../workspace/chat-successes.ts';
import { useWorkspaceContentTitleRegistry, WorkspaceContentTitleProvider } from '../../workspace/content-titles.tsx';
import { DeepLinkProvider } from '../../workspace/links/deep-link-provider.tsx';
import { useNativeMenuBridge } from '../../workspace/native-menu.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { workspaceOpenTargetToUrl } from '../../workspace/navigation/urls.ts';
import { isPageCovered } from '../../workspace/open-layers.ts';
import { WorkspaceViewStateProvider } from '../../workspace/page-state/view-state.tsx';
import { WorkspaceRecordRemovalProvider } from '../../workspace/record-removal.tsx';
import { WorkspaceShellActionsProvider } from '../../workspace/shell-actions.tsx';
import { useEscapeBackNavigation, useShellShortcuts } from '../../workspace/shortcuts.ts';
import { useAskPanelState } from '../ask/ask-panel-state.ts';
import { handleChromeDoubleClick } from '../chrome-double-click.ts';
import { shellIsNightlyOrDev } from '../edition.ts';
import { askScopeKey, useWorkspaceChatScopes } from '../history/chat-scopes.ts';
import { restoreShellState, useShellStatePersistence } from '../history/shell-state.ts';
import type { useWorkspaceHistory } from '../history/use-workspace-history.ts';
import { InAppNotificationBridge } from '../in-app-notifications.ts';
import { useDeepLinkChatHandoff } from '../links/chat-handoff.ts';
import { useFloatingWorkspaceTargetHandoff } from '../links/floating-target-handoff.ts';
import { OsDeepLinkBridge } from '../links/os-link-bridge.tsx';
import { runTaskActionFromLink } from '../links/task-link.ts';
import { GlobalCommandPalette } from '../search/command-palette.tsx';
import { sidebarAccount, useSidebarAccountActions } from '../sidebar/account-menu.tsx';
import { PrimarySidebar } from '../sidebar/primary-sidebar.tsx';
import { SidebarResizeHandle } from '../sidebar/sidebar-resize-handle.tsx';
import { initialSidebarState, sidebarReducer, useShellSidebarLayout } from '../sidebar/use-sidebar-layout.ts';
import { TopStrip } from '../top-strip.tsx';
import { useListeningOverlay } from '../use-listening-overlay.ts';
import { panelHeading } from './panel-heading.ts';
import styles from './workspace.module.css';
import { WorkspaceSurface } from './workspace-surface.tsx';

export interface WorkspaceProps {
  user: AuthUserInfo;
  history: ReturnType<typeof useWorkspaceHistory>;
  settingsOpen: boolean;
  onOpenSettings: (section?: SettingsSection) => void;
  onCloseSettings: () => void;
}

/** What a signed-in user sees. Another user gets a new one. */
export function Workspace({ user, history, settingsOpen, onOpenSettings, onCloseSettings }: WorkspaceProps) {
  const { t } = useTranslation();
  const { goBack: popWorkspace, openTopRoute, openTargetFromExternal, activeRouteId, activeUrl, activeDetailTarget } = history;
  const platform = window.zelu?.app.platform ?? 'linux';
  const [restored] = useState(restoreShellState);
  const [sidebarMode, dispatchSidebar] = useReducer(sidebarReducer, initialSidebarState(restored.sidebarCollapsed));
  const [memoryExpanded, setMemoryExpanded] = useState(restored.memoryExpanded);
  const [sidePanelOpen, setSidePanelOpen] = useState(false);
  const [sidebarHasUpdates, setSidebarHasUpdates] = useState(false);
  const accountActions = useSidebarAccountActions();
  const support = useSupportActions();
  const { exporting, exportLogs } = useDiagnosticLogExport();
  const sidebarRef = useRef<HTMLElement>(null);
  const userCollapsed = sidebarMode === 'hidden';
  useShellStatePersistence({ sidebarCollapsed: userCollapsed, memoryExpanded });

  const sidebar = useShellSidebarLayout({
    userCollapsed,
    sidePanelOpen,
    navigationKey: activeUrl,
    sidebarRef,
    onToggleDocked: useCallback(() => dispatchSidebar({ type: 'toggle' }), []),
  });
  const sidebarHidden = sidebar.collapsed && !sidebar.peekOpen;
  const listening = useListeningOverlay(history);
  const { show: showListening, dismiss: dismissListening } = listening;
  const returnFromOutput = useLatest(listening.returnFromOutput);
  const canGoBack = history.canGoBack || listening.canReturnFromOutput;
  const goBack = useCallback(() => returnFromOutput.current(popWorkspace) || popWorkspace(), [returnFromOutput, popWorkspace]);
  useEffect(() => onListeningOverlayRequest(showListening), [showListening]);
  const [searchOpen, setSearchOpen] = useState(false);
  /** Closes what lies over the pages, for links and the pill: the page that they open would be hidden behind it. */
  const uncoverPages = useCallback(() => {
    dismissListening();
    setSearchOpen(false);
    onCloseSettings();
  }, [dismissListening, onCloseSettings]);
  const openExternal = useCallback(
    (target: WorkspaceOpenTarget) => {
      uncoverPages();
      openTargetFromExternal(target);
    },
    [uncoverPages, openTargetFromExternal],
  );
  const openGlobalSearch = useCallback(() => setSearchOpen(true), []);
  const shellActions = useMemo(
    () => ({ openGlobalSearch, openConnectorsSettings: () => onOpenSettings('connectors') }),
    [openGlobalSearch, onOpenSettings],
  );
  useEffect(() => {
    if (listening.open) setSearchOpen(false);
  }, [listening.open]);
  const { shortcutModifierDown } = useShellShortcuts({
    enabled: !listening.open,
    platform,
    sidebarHidden,
    toggleSidebar: sidebar.toggleByKey,
    toggleGlobalSearch: () => setSearchOpen(!searchOpen && !isPageCovered()),
    openSidebarRoute: openTopRoute,
  });
  useNativeMenuBridge({ toggleSidebar: sidebar.toggle, openSearch: openGlobalSearch });
  useFloatingListeningStartHandoff();
  useQuickCaptureNoteHandoff((chatId) => {
    onCloseSettings();
    showListening(chatId);
  });
  useEscapeBackNavigation({ enabled: !listening.open, canGoBack, goBack });

  const { contentTitles, reportContentTitle } = useWorkspaceContentTitleRegistry();
  const location = { url: activeUrl, routeId: activeRouteId, detailTarget: activeDetailTarget };

  useEffect(() => trackPageView(activeUrl), [activeUrl]);
  useEffect(() => {
    if (activeRouteId === 'chat') trackEvent(ANALYTICS_EVENTS.CHAT_PANEL_OPENED, {});
  }, [activeRouteId]);

  const { toggle: toggleAskPanel, close: onClose, bindSession: onSessionBound, ...askPanel } = useAskPanelState(activeUrl);
  const { scopes, runtimeKeys } = useWorkspaceChatScopes(history.liveEntries, askPanel);
  const activeScopeKey = (activeRouteId === 'chat' && runtimeKeys.get(history.currentKey)) || 'shell';
  const { pendingChatMessage, pendingChatDraft, sendChatMessage, sendChatMessageFromTarget, runCardAction, prefillChatDraft, askZelu } =
    useDeepLinkChatHandoff({
      toggleAskPanel,
      openChatPage(newSession, session) {
        uncoverPages();
        if (session) openTargetFromExternal({ routeId: 'chat', ...session });
        else if (newSession) openTargetFromExternal('chat');
        else if (activeRouteId !== 'chat') history.resumeChat();
      },
    });
  const openSharedRoutine = (token: string) => {
    requestSharedRoutine(token);
    openExternal('sidekick');
  };
  useFloatingWorkspaceTargetHandoff({
    openTarget: openExternal,
    sendChatMessage: sendChatMessageFromTarget,
    openSharedRoutine,
    openAgentSignIn: requestAgentSignIn,
  });
  const links = {
    openTab: openExternal,
    openInAppTab: listening.open ? openExternal : history.openTarget,
    openSettings: onOpenSettings,
    sendChatMessage: sendChatMessageFromTarget,
    runTaskAction: runTaskActionFromLink,
    runCardAction,
    openSharedRoutine,
    openAgentSignIn: requestAgentSignIn,
  };

  const withChats = (page: ReactNode) => (
    <ChatMessageHandoffContext value={sendChatMessage}>
      <WorkspaceChatRuntimeProvider
        accountId={`${user.id}`}
        scopes={scopes}
        activeScopeKey={activeScopeKey}
        draftScopeKey={askPanel.open && askPanel.panelKey !== null ? askScopeKey(askPanel.panelKey) : activeScopeKey}
        pendingMessage={pendingChatMessage}
        pendingDraft={pendingChatDraft}
        onMainRunSucceeded={noteChatSuccesses}
        onSessionBound={(scopeKey, { chatId, chatType }) => {
          for (const [entryKey, key] of runtimeKeys) if (key === scopeKey) history.bindChatSession(entryKey, chatId, chatType);
        }}
      >
        {page}
      </WorkspaceChatRuntimeProvider>
    </ChatMessageHandoffContext>
  );

  return withChats(
    <DeepLinkProvider capabilities={links}>
      <OsDeepLinkBridge resumedChatId={history.resumedChatId} />
      <MemoryImportStatusProvider
        isAboutYouOpen={activeRouteId === 'memory.about-you'}
        onOpenAboutYou={() => openExternal('memory.about-you')}
      >
        <main
          className={styles.shell}
          data-shell-part="zelu-shell"
          data-platform={platform}
          data-collapsed={sidebar.collapsed}
          data-sidebar-resizing={sidebar.resizing || undefined}
          style={{ '--sidebar-width': `${sidebar.width}px` } as CSSProperties}
          aria-label={t('workspace.aria.shell')}
          inert={listening.open}
        >
          <TopStrip
            platform={platform}
            collapsed={sidebar.collapsed}
            sidebarHasUpdates={sidebarHidden && sidebarHasUpdates}
            onDoubleClick={handleChromeDoubleClick}
            onToggleSidebar={sidebar.toggle}
            onSidebarToggleHoverStart={sidebar.holdPeek}
            onSidebarToggleHoverEnd={sidebar.releasePeek}
          />
          <div className={styles.body} data-shell-part="zelu-body">
            <PrimarySidebar
              platform={platform}
              collapsed={sidebar.collapsed}
              sidebarHidden={sidebarHidden}
              peek={sidebar.peekOpen}
              activeRouteId={history.activeTabId}
              memoryExpanded={memoryExpanded}
              shortcutModifierDown={shortcutModifierDown}
              sidebarRef={sidebarRef}
              onToggleMemoryExpanded={() => setMemoryExpanded(!memoryExpanded)}
              onPeekPointerEnter={sidebar.holdPeek}
              onPeekPointerLeave={sidebar.releasePeek}
              onHasUpdatesChange={setSidebarHasUpdates}
              onOpenTab={openTopRoute}
              onOpenListening={(chatId, waitForLocalCapture) => showListening(chatId ?? null, waitForLocalCapture)}
              onOpenGlobalSearch={openGlobalSearch}
              account={sidebarAccount(user)}
              accountActions={accountActions}
              support={support}
              diagnosticsExport={shellIsNightlyOrDev() ? { exporting, onExport: exportLogs } : undefined}
              onOpenSettings={() => onOpenSettings()}
              onOpenAccountSettings={() => onOpenSettings('account')}
            />
            {!sidebar.collapsed && (
              <SidebarResizeHandle
                width={sidebar.width}
                maxWidth={sidebar.maxWidth}
                resizing={sidebar.resizing}
                onResizingChange={sidebar.setResizing}
                onResize={sidebar.setWidth}
                onReset={sidebar.resetWidth}
              />
            )}
            <HomeRoutineChatProvider
              location={{
                ...{ key: history.currentKey, url: activeUrl, askPanelOpen: askPanel.open },
                visible: !settingsOpen && !searchOpen && !listening.open,
              }}
              onOpenRoute={history.openTarget}
              onCloseAskPanel={onClose}
            >
              <WorkspaceViewStateProvider>
                <WorkspaceBackProvider popRoute={goBack}>
                  <WorkspaceRecordRemovalProvider removeRecord={history.removeRecord}>
                    <WorkspaceShellActionsProvider actions={shellActions}>
                      <WorkspaceContentTitleProvider report={reportContentTitle}>
                        <HomeFeedVisitBoundary active={activeRouteId === 'for-you'}>
                          <WorkspaceSurface
                            liveEntries={history.liveEntries}
                            currentKey={history.currentKey}
                            transition={history.transition}
                            location={location}
                            heading={panelHeading({ location, contentTitles, canGoBack, goBack, openTopRoute, t })}
                            askPanel={{ ...askPanel, onSessionBound, onClose, isCovered: listening.open }}
                            collapsed={sidebar.collapsed}
                            onChromeDoubleClick={handleChromeDoubleClick}
                            onOpenRoute={history.openTarget}
                            onAskZelu={askZelu}
                            onPrefillChat={prefillChatDraft}
                            onOpenOutput={history.openOutput}
                            onSidePanelOpenChange={setSidePanelOpen}
                          />
                        </HomeFeedVisitBoundary>
                      </WorkspaceContentTitleProvider>
                    </WorkspaceShellActionsProvider>
                  </WorkspaceRecordRemovalProvider>
                </WorkspaceBackProvider>
              </WorkspaceViewStateProvider>
            </HomeRoutineChatProvider>
          </div>
          <ListeningGuide userId={user.id} canShow={history.isFirstPage && !sidebar.collapsed && !listening.open} />
        </main>
      </MemoryImportStatusProvider>
      <InAppNotificationBridge url={activeUrl} />
      <SupportFeedbackHost />
      <AgentSignInHost />
      <GlobalCommandPalette
        open={searchOpen}
        activeRouteId={activeRouteId}
        onClose={() => setSearchOpen(false)}
        onOpenTarget={openExternal}
      />
      <WorkspaceChatRuntimeBoundary runtimeKey="listening">
        <ListeningOverlay
          open={listening.open}
          listeningChatId={listening.listeningChatId}
          onListeningChatIdChange={listening.bindListeningChatId}
          onDismiss={dismissListening}
          onOpenRoute={openTargetFromExternal}
          onOpenOutput={(target, chatId) => {
            listening.rememberOutputReturn(workspaceOpenTargetToUrl(target), chatId);
            dismissListening();
            history.openOutput(target, { chatId, chatType: 'listening_chat' });
          }}
        />
      </WorkspaceChatRuntimeBoundary>
    </DeepLinkProvider>,
  );
}
