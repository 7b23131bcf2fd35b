import { startAnalytics, startRuntimeSummary } from './analytics/start.ts';
import type { Application, Feature } from './application.ts';
import { registerChatIpc } from './chat/requests.ts';
import { registerConnectorIpc } from './connectors/requests.ts';
import { diagnosticLogsDirectory } from './diagnostics/log-files.ts';
import { startLogMaintenance } from './diagnostics/logs.ts';
import { registerDiagnosticsIpc } from './diagnostics/requests.ts';
import { registerDictionaryIpc } from './dictionary/requests.ts';
import { startAgentEvents } from './events/start.ts';
import { registerHtmlPreviewProtocol } from './files/html-preview.ts';
import { registerResourceSdkIpc, registerResourceUploadIpc } from './files/requests.ts';
import { registerResourceIpc } from './files/save.ts';
import { registerListeningEffortIpc } from './listening/effort-requests.ts';
import { startListening } from './listening/start.ts';
import { registerListeningTranscriptIpc } from './listening/transcript-requests.ts';
import { startMemoryImport } from './memory/import/start.ts';
import { registerMemoryFileIpc } from './memory/requests.ts';
import { registerSdkApplicationState, updateClientInfo } from './native/configure-core.ts';
import { registerOnboardingIpc } from './onboarding/requests.ts';
import { registerExternalAgentIpc } from './outside-agents/requests.ts';
import { startPermissions } from './permissions/start.ts';
import { startPill } from './pill/start.ts';
import { registerRecapIpc } from './recaps/requests.ts';
import { registerRoutineIpc } from './routines/requests.ts';
import { registerReleaseRuntime } from './servers/requests.ts';
import { installApplicationMenu } from './shell/application-menu.ts';
import { registerClipboardIpc } from './shell/clipboard.ts';
import { localAgentSupported, registerDevicesIpc } from './shell/devices.ts';
import { registerExternalUrlIpc } from './shell/external-urls.ts';
import { registerKeepAwakeIpc } from './shell/keep-awake.ts';
import { installLaunchAtLoginSync } from './shell/launch-at-login.ts';
import { claimDeepLinks } from './shell/os-links.ts';
import { registerScreenshotIpc } from './shell/screenshots.ts';
import { installTray } from './shell/tray.ts';
import { registerWebPictureIpc } from './shell/web-pictures.ts';
import { registerWindowControls } from './shell/window-controls.ts';
import { registerUserPrivacyIpc } from './sign-in/privacy-requests.ts';
import { registerQuickCaptureIpc } from './timeline/quick-capture.ts';
import { registerTimelineIpc } from './timeline/requests.ts';
import { startUpdates } from './updates/start.ts';

/** A feature that takes longer to start is named in the log. */
const SLOW_MS = 200;

/** Everything that starts once the main window is open and the sign-in stands, in this order. One that fails keeps no other from starting. */
const features: Readonly<Record<string, Feature>> = {
  // Before the others, so that it hears of their failures.
  analytics: (application) => startAnalytics(application),
  'window controls': ({ requests, main }) => registerWindowControls(requests, main),
  servers(application) {
    application.releases = registerReleaseRuntime(application);
  },
  menu: (application) => installApplicationMenu(application),
  // The start doesn't wait for the system to take Zelu for its links.
  'links in the system': () => void claimDeepLinks(),
  'outside links': ({ requests, desktop }) => registerExternalUrlIpc(requests, desktop),
  'pictures from the web': ({ requests }) => registerWebPictureIpc(requests),
  clipboard: ({ requests, desktop }) => registerClipboardIpc(requests, desktop),
  screenshots: ({ requests, desktop, pill }) => registerScreenshotIpc(requests, desktop, (capture) => pill.hideDuring(capture)),
  'keep awake': ({ requests, desktop, lifecycle, followLanguage }) =>
    lifecycle.onEnd(registerKeepAwakeIpc(requests, desktop, followLanguage)),
  'sleep and waking': ({ client, desktop, lifecycle, isConnected }) => {
    if (isConnected) lifecycle.onQuit(registerSdkApplicationState(client.core, desktop));
  },
  files({ requests, client, auth, isConnected, desktop }) {
    registerResourceUploadIpc(requests, client);
    registerResourceSdkIpc(requests, auth, client);
    const connected = isConnected ? client : undefined;
    registerResourceIpc(requests, auth, connected, desktop);
    registerHtmlPreviewProtocol(requests, auth, connected, desktop);
  },
  dictionary: ({ requests, client, desktop }) => registerDictionaryIpc(requests, client, desktop),
  privacy: ({ requests, client, auth }) => registerUserPrivacyIpc(requests, client, () => auth.getState().userinfo?.id),
  routines: ({ requests, client }) => registerRoutineIpc(requests, client),
  chat: ({ requests, client, lifecycle }) => lifecycle.onQuit(registerChatIpc(requests, client)),
  timeline({ requests, client, desktop, lifecycle }) {
    lifecycle.onQuit(registerTimelineIpc(requests, client));
    registerQuickCaptureIpc(requests, desktop);
  },
  recaps: ({ requests, client }) => registerRecapIpc(requests, client),
  memory: ({ requests, client }) => registerMemoryFileIpc(requests, client),
  events: (application) => application.lifecycle.onQuit(startAgentEvents(application)),
  listening(application) {
    application.listening = startListening(application);
  },
  pill: (application) => startPill(application),
  permissions: (application) => startPermissions(application),
  'live transcript'({ requests, client, lifecycle }) {
    const streams = registerListeningTranscriptIpc(requests, client);
    lifecycle.onQuit(() => streams.dispose());
  },
  'listening effort'({ requests, client, lifecycle }) {
    const streams = registerListeningEffortIpc(requests, client);
    lifecycle.onQuit(() => streams.dispose());
  },
  onboarding: ({ requests, client, lifecycle }) => lifecycle.onQuit(registerOnboardingIpc(requests, client)),
  connectors: ({ requests, client, lifecycle }) => lifecycle.onQuit(registerConnectorIpc(requests, client)),
  'outside agents': ({ requests, client, desktop }) =>
    registerExternalAgentIpc(requests, client, { openExternal: (url) => desktop.openExternal(url) }),
  'memory import': (application) => startMemoryImport(application),
  updates(application) {
    application.updates = startUpdates(application);
  },
  devices: ({ requests, isConnected }) => registerDevicesIpc(requests, isConnected && localAgentSupported()),
  tray({ desktop, main, lifecycle, followLanguage }) {
    const tray = installTray(desktop, {
      openMainWindow: () => main.focus(),
      openSettings: () => main.openSettings('account'),
      quit: () => lifecycle.quit(),
    });
    lifecycle.onQuit(() => tray.dispose());
    followLanguage(() => tray.rebuildMenu());
  },
  'start at login': ({ preferences }) => installLaunchAtLoginSync(preferences),
  diagnostics: ({ requests, desktop, auth, userDataDirectory }) =>
    registerDiagnosticsIpc(requests, desktop, auth, diagnosticLogsDirectory(userDataDirectory)),
  'log maintenance': ({ userDataDirectory, lifecycle }) => lifecycle.onEnd(startLogMaintenance(diagnosticLogsDirectory(userDataDirectory))),
  language: ({ followLanguage, client, deviceId }) => followLanguage(() => updateClientInfo(client.core, deviceId)),
  'runtime summary': (application) => startRuntimeSummary(application),
  async 'local agent'(application) {
    if (!application.isConnected || !localAgentSupported()) return;
    // Elsewhere nobody needs to read its code.
    const { startLocalAgent } = await import('./local-agent/start.ts');
    application.localAgent = startLocalAgent(application);
  },
};

/** Starts all features, and answers whether each of them has started. */
export async function startFeatures(application: Application, logger: Pick<Console, 'warn' | 'error'>, all = features): Promise<boolean> {
  const start = async ([name, feature]: [string, Feature]) => {
    const begun = performance.now();
    try {
      const starting = feature(application);
      // To wait for a feature that has started at once would add the time of all later features to its own.
      if (starting instanceof Promise) await starting;
      return true;
    } catch (failure) {
      logger.error(`"${name}" could not start:`, failure);
      return false;
    } finally {
      const milliseconds = Math.round(performance.now() - begun);
      if (milliseconds > SLOW_MS) logger.warn(`"${name}" took ${milliseconds} ms to start`);
    }
  };
  const started = await Promise.all(Object.entries(all).map(start));
  return started.every(Boolean);
}
