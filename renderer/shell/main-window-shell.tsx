import { Activity, useEffect } from 'react';
import { LOGIN_WINDOW_SIZE, ONBOARDING_WINDOW_SIZE } from '../../common/entry-window.ts';
import type { SignInState } from '../../common/sign-in.ts';
import { AudioClipNotices, AudioClipReports } from '../captures/audio-clip.ts';
import { ZeluImageViewerHost } from '../content/images/image-viewer-host.tsx';
import { useOnboardingFlow } from '../onboarding/use-onboarding-flow.ts';
import { useAppReady } from '../sign-in/app-ready.ts';
import { LoadingView } from '../sign-in/loading-view.tsx';
import { LoginView } from '../sign-in/login-view.tsx';
import { useUnreachableNotice } from '../sign-in/unreachable-notice.ts';
// Loaded at the start, since this module deletes the stored recap at a sign-out, also when no recap has been opened.
import '../recaps/recap-snapshot.ts';
import { AuthStateProvider, useAuthState } from '../server/auth-state.tsx';
import { useQueryCachePersistence } from '../server/query-persistence.ts';
import { SettingsModal } from '../settings/settings-modal.tsx';
import { useSettingsDialog } from '../settings/use-settings-dialog.ts';
import { ZeluAlertHost } from '../ui/dialogs/alert-host.tsx';
import { ZeluToaster } from '../ui/notices/toaster.tsx';
import { usePresence } from '../ui/transitions/presence.ts';
import { loadScreensAhead, onDemand, useFetched } from '../workspace/page-state/on-demand.tsx';
import { useCloseGuardWorkflow } from './ask-before-quit.ts';
import { type EntryWindowRequest, useEntryWindow } from './entry-window.ts';
import { useWorkspaceHistory } from './history/use-workspace-history.ts';
import { useNotificationInbox } from './in-app-notifications.ts';
import { practise } from './practise.tsx';
import { useZeluQueryRevalidationSource } from './revalidation-source.ts';
import { HomePage } from './workspace/pages.ts';
import { Workspace } from './workspace/workspace.tsx';

const OnboardingFlow = onDemand(async () => (await import('../onboarding/onboarding-flow.tsx')).OnboardingFlow);

export const MainWindow = ({ signIn }: { signIn?: SignInState | undefined }) => (
  <AuthStateProvider initialAuthState={signIn}>
    <MainWindowShell />
  </AuthStateProvider>
);

/**
 * The page of the main window. It decides which face shows: the splash until everything is known,
 * then sign-in, onboarding or the workspace, each only once the window has the size for it.
 */
function MainWindowShell() {
  useZeluQueryRevalidationSource();
  useCloseGuardWorkflow();
  useNotificationInbox();
  const history = useWorkspaceHistory();
  const appReady = useAppReady().ready;
  const { ready: authReady, authState, restoredSession, revalidate } = useAuthState();
  const userinfo = authState?.userinfo ?? null;
  const ready = appReady && authReady;
  const signedIn = userinfo !== null;
  const onboarding = useOnboardingFlow({ enabled: ready && signedIn, userId: userinfo?.id ?? null, waitForEntry: !restoredSession });
  const needsOnboarding = signedIn && onboarding.ready && onboarding.open;
  const isOnboardingFetched = useFetched(OnboardingFlow, needsOnboarding);
  const onboardingPresence = usePresence(needsOnboarding, 'contentSwap');
  // Until it has faded out
  const isOnboarding = signedIn && (onboarding.open || onboardingPresence.mounted);

  const authPending = !signedIn && authState?.isValidating === true;
  const entryPending = !ready || authPending || (signedIn && !onboarding.ready) || (needsOnboarding && !isOnboardingFetched);
  const isSignedOut = ready && !authPending && !signedIn;
  const isUnreachable = useUnreachableNotice(ready && authPending, revalidate);
  useQueryCachePersistence(userinfo?.id ?? (isSignedOut ? null : undefined));
  const { openSettings, ...settings } = useSettingsDialog(!isSignedOut);
  const entryWindow = useEntryWindow(entryRequest());
  const windowReady = entryWindow.ready;
  const workspaceReady = !entryPending && signedIn && !isOnboarding && windowReady;
  const mayBeSignedIn = signedIn || !authReady;
  // Behind the splash, so that no other picture of waiting comes between that and the page.
  useEffect(() => {
    if (mayBeSignedIn) void HomePage.fetch();
  }, [mayBeSignedIn]);
  useEffect(() => {
    if (workspaceReady) void loadScreensAhead().then(practise);
  }, [workspaceReady]);

  function entryRequest(): EntryWindowRequest {
    if (entryPending) return 'pending';
    if (!signedIn) return LOGIN_WINDOW_SIZE;
    return isOnboarding ? ONBOARDING_WINDOW_SIZE : 'workspace';
  }

  return (
    <>
      <AudioClipNotices />
      <AudioClipReports />
      {workspaceReady ? (
        <Workspace
          key={userinfo.id}
          user={userinfo}
          history={history}
          settingsOpen={settings.open}
          onOpenSettings={openSettings}
          onCloseSettings={settings.onClose}
        />
      ) : null}
      {isSignedOut ? (
        <Activity mode={!entryPending && windowReady ? 'visible' : 'hidden'}>
          <LoginView onSignedIn={history.resetToForYou} />
        </Activity>
      ) : null}
      {isOnboarding && onboarding.ready ? (
        <Activity mode={!entryPending && windowReady ? 'visible' : 'hidden'}>
          <OnboardingFlow key={userinfo.id} model={onboarding} presence={onboardingPresence} />
        </Activity>
      ) : null}
      {workspaceReady ? <SettingsModal {...settings} /> : null}
      <LoadingView active={entryPending || !windowReady} showLogo={entryWindow.showLogo} signedIn={signedIn} />
      {/* These two are told although the window isn't ready. */}
      {windowReady || entryWindow.resizeFailed || isUnreachable ? <ZeluToaster /> : null}
      {windowReady ? <ZeluImageViewerHost /> : null}
      {!entryPending && windowReady ? <ZeluAlertHost /> : null}
    </>
  );
}
