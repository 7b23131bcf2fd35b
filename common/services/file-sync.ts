import { message, type Of, plain, string } from '../messages.ts';
import { call, type ProxyOf, service } from '../service.ts';
import { Outcome } from './outcome.ts';

export const StartFileSyncRequest = message('StartFileSyncRequest', {});
export const StopFileSyncRequest = message('StopFileSyncRequest', {});

export const FileSyncResponse = message('FileSyncResponse', {
  error: plain(1, Outcome),
  message: plain(2, string),
  nodeId: plain(3, string),
  rootPath: plain(4, string),
});
export type FileSyncResponse = Of<typeof FileSyncResponse>;

export const FileSync = service(26, 'FileSync', {
  start: call(1, StartFileSyncRequest, FileSyncResponse),
  stop: call(2, StopFileSyncRequest, FileSyncResponse),
});
export type FileSyncProxy = ProxyOf<typeof FileSync>;
