import * as v from 'valibot';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { checked } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';

/** Pages may not use the clipboard by themselves. */
export function registerClipboardIpc(requests: RequestRegistry): void {
  requests.handle(
    'clipboard.writeText',
    checked(v.string(), new TypeError('clipboard.writeText expects a string'), (text, sender: PageDocument) => sender.copyText(text)),
  );
  requests.handle('clipboard.paste', (_, { window }) => window.paste());
}
