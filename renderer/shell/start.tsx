import { type ReactNode, StrictMode, useLayoutEffect } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { initAnalytics } from '../analytics/analytics.ts';
import { fetchResourceImageUrl, fetchResourceScreenshotUrl } from '../files/resource-pictures.ts';
import { getZeluEventHub } from '../server/event-hub.ts';
import { showTextHints } from '../ui/controls/text-hints.ts';
import { FileThumbnailProvider } from '../ui/files/file-thumbnails.tsx';
import { ResourceImageProvider } from '../ui/images/resource-image.tsx';
import { TextMenu } from '../ui/menus/text-menu.tsx';
import { useMotionVariables } from '../ui/motion-variables.ts';
import { keepFocus } from '../ui/row-focus.ts';
import { reportTextEditingFocus } from '../workspace/native-menu.ts';
import { followSystemTheme, syncRendererThemePreference } from '../workspace/theme.ts';
import { guardUnsavedEdits, holdRestartWhileTyping } from '../workspace/unsaved-edits.ts';
import { AppErrorBoundary } from './app-error-boundary.tsx';
import { mayStopListening } from './ask-before-quit.ts';
import { ExternalLinkGuard } from './external-link-guard.tsx';
import { installMutationObserverLoopGuard } from './mutation-observer-guard.ts';
import { configureRendererServerSdk } from './server-access.ts';
import { applyServerStorageScopeBarrier } from './storage-scope.ts';

const STATIC_SPLASH_ID = 'zelu-static-startup-splash';

/** Prepares the page of a window and draws it. The document's own splash stays when that fails. */
export function mountRenderer(page: ReactNode): void {
  const root = document.getElementById('root');
  if (!root) throw new Error('Renderer root element was not found.');
  installMutationObserverLoopGuard();
  // Nothing may read the local storage before this.
  applyServerStorageScopeBarrier(window.zelu?.config.storageScopeId ?? '');
  initAnalytics();
  configureRendererServerSdk();
  void syncRendererThemePreference();
  followSystemTheme();
  guardUnsavedEdits(mayStopListening);
  holdRestartWhileTyping();
  reportTextEditingFocus();
  keepFocus();
  showTextHints();
  const application = (
    <StrictMode>
      <AppErrorBoundary>
        <ResourceImageProvider loadResourceImageUrl={fetchResourceImageUrl}>
          <FileThumbnailProvider loadScreenshotUrl={fetchResourceScreenshotUrl} onReconnected={getZeluEventHub().onReconnected}>
            <ExternalLinkGuard>
              <RendererRoot>{page}</RendererRoot>
            </ExternalLinkGuard>
          </FileThumbnailProvider>
        </ResourceImageProvider>
      </AppErrorBoundary>
    </StrictMode>
  );
  // Chromium keeps for the next start what has been compiled by the end of this turn, so the first drawing belongs in it.
  flushSync(() => createRoot(root).render(application));
}

function RendererRoot({ children }: { children: ReactNode }) {
  useMotionVariables();
  useLayoutEffect(() => document.getElementById(STATIC_SPLASH_ID)?.remove(), []);
  return (
    <>
      {children}
      <TextMenu />
    </>
  );
}
