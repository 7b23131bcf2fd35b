import type { Application } from '../../application.ts';
import { createDesktopClientInfoProvider } from '../../shell/client-info.ts';
import { openMemoryImportApp } from './agent-apps.ts';
import { MemoryImportController } from './controller.ts';
import { createMemoryImportRequest } from './request.ts';
import { registerMemoryImportIpc } from './requests.ts';
import { LocalMemoryImportServer } from './server.ts';

/** Brings in what other AI tools know about the user. */
export function startMemoryImport({ requests, config, deviceId, auth, main, lifecycle, fetchWithSystemProxy }: Application): void {
  const clientInfo = createDesktopClientInfoProvider(deviceId);
  const request = createMemoryImportRequest(config.agentApiBaseUrl, auth, clientInfo, fetchWithSystemProxy);
  const { window } = main;
  const controller = new MemoryImportController(
    new LocalMemoryImportServer(request),
    request,
    (update) => {
      if (!window.isDestroyed) window.push('memoryImport.onChanged', update);
    },
    {
      async copyText(text) {
        if (!window.document) throw new Error('The main window has gone.');
        await window.document.copyText(text);
      },
      openApp: openMemoryImportApp,
    },
  );
  const userId = () => auth.getState().userinfo?.id;
  let lastUserId = userId();
  auth.subscribe(() => {
    if (userId() === lastUserId) return;
    lastUserId = userId();
    controller.reset();
  });
  lifecycle.onQuit(() => controller.reset());
  registerMemoryImportIpc(
    requests,
    controller,
    () => window,
    () => userId() !== undefined,
  );
}
