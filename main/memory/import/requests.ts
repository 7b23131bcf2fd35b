import * as v from 'valibot';
import { AGENTS } from '../../../common/memory-import.ts';
import type { DesktopWindow, PageDocument } from '../../../platform/desktop/api.ts';
import { checked } from '../../bridge/answers.ts';
import type { RequestRegistry } from '../../bridge/requests.ts';
import { getMemoryImportOptions } from './agent-apps.ts';
import type { MemoryImportController } from './controller.ts';

const BATCH_ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;
const BatchId = v.pipe(v.string(), v.regex(BATCH_ID));

const INVALID_BATCH = new Error('Invalid memory import batch.');
const INVALID_SOURCE = new Error('Unsupported memory import source.');
const INVALID_CONTENT = new Error('Invalid memory import content.');

type Run<A> = (payload: unknown, sender: PageDocument) => A;

/** Lets the main window import memory for the signed-in user. A request that fails rejects the page's call. */
export function registerMemoryImportIpc(
  requests: RequestRegistry,
  controller: MemoryImportController,
  mainWindow: () => DesktopWindow | undefined,
  isSignedIn: () => boolean,
): void {
  const authorized =
    <A>(run: Run<A>): Run<A> =>
    (payload, sender) => {
      if (sender.window !== mainWindow() || !isSignedIn()) throw new Error('Memory import requires a signed-in main window.');
      return run(payload, sender);
    };
  const ofBatch = <A>(run: (batchId: string) => A) => authorized(checked(BatchId, INVALID_BATCH, run));

  requests.handle('memoryImport.getOptions', authorized(getMemoryImportOptions));
  requests.handle(
    'memoryImport.getSnapshot',
    authorized(() => controller.snapshot),
  );
  requests.handle(
    'memoryImport.prepareAgent',
    authorized(checked(v.picklist(AGENTS), INVALID_SOURCE, (agent) => controller.prepareAgent(agent))),
  );
  requests.handle(
    'memoryImport.discardAgentDraft',
    ofBatch((batchId) => controller.discardAgentDraft(batchId)),
  );
  requests.handle(
    'memoryImport.startAgent',
    ofBatch((batchId) => controller.startAgent(batchId)),
  );
  requests.handle(
    'memoryImport.cancel',
    ofBatch((batchId) => controller.cancel(batchId)),
  );
  requests.handle(
    'memoryImport.getPasteConfig',
    authorized(() => controller.getPasteConfig()),
  );
  requests.handle(
    'memoryImport.submitPaste',
    authorized(
      checked(v.object({ batchId: BatchId, content: v.unknown() }), INVALID_BATCH, ({ batchId, content }) => {
        if (typeof content !== 'string') throw INVALID_CONTENT;
        return controller.submitPaste(batchId, content);
      }),
    ),
  );
}
