import { readBinary } from '../../common/server/answers.ts';
import { resourcePath } from '../../common/server/api/resource.ts';
import { zeluAgentSdk } from '../../common/server/runtime.ts';
import type { ScreenshotSize } from '../../common/services/resource/resource.ts';
import { NativeBridgeError } from './native-bridge-error.ts';

/** Pictures of stored files, as object URLs that are the caller's to release. */

/** A small picture of what the file holds. */
export async function fetchResourceScreenshotUrl(resourceId: string, imageSize: ScreenshotSize = 'large'): Promise<string> {
  const answer = await window.zelu?.resource.screenshot({ resourceId, imageSize });
  if (!answer) throw new NativeBridgeError('unavailable', 'There is no connection to the application');
  if (!answer.ok) throw new NativeBridgeError(answer.reason, answer.message);
  const { data, contentType } = answer.value;
  return URL.createObjectURL(new Blob([data as Uint8Array<ArrayBuffer>], { type: contentType }));
}

/** The stored picture itself, whole. */
export async function fetchResourceImageUrl(resourceId: string): Promise<string> {
  return URL.createObjectURL(await readBinary(await zeluAgentSdk.http.getRaw(resourcePath(resourceId))));
}
