import type { DevToolsSession } from './devtools.ts';
import { BINDING, SHELL_WORLD } from './page/protocol.ts';

/** No policy keeps a document from sending packets by these, whatever else it forbids. Frames that it opens lack them, too. */
const WITHOUT_PEERS = 'delete window.RTCPeerConnection; delete window.webkitRTCPeerConnection';

/**
 * Runs the shell's script in the documents of others that a page shows in frames. Chromium gives these a process of their own,
 * which the session of their page doesn't reach. What the script tells there are keys that are the application's.
 */
export async function followInnerFrames(page: DevToolsSession, source: string, onKeys: (keys: string) => void): Promise<void> {
  page.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const frame = page.inner(sessionId, targetInfo.targetId);
    frame.on('Runtime.bindingCalled', ({ payload }) => onKeys(payload));
    const inPlace = [
      frame.send('Page.enable'),
      frame.send('Runtime.enable'),
      frame.send('Runtime.addBinding', { name: BINDING, executionContextName: SHELL_WORLD }),
      frame.send('Page.addScriptToEvaluateOnNewDocument', { source, worldName: SHELL_WORLD }),
      frame.send('Page.addScriptToEvaluateOnNewDocument', { source: WITHOUT_PEERS }),
      // Nothing of the document has run before.
      frame.send('Runtime.runIfWaitingForDebugger'),
    ];
    Promise.all(inPlace).catch(() => {}); // The frame has just gone.
  });
  const filter = [{ type: 'iframe' }];
  await page.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true, filter });
}
