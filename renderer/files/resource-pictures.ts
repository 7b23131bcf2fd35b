import { readBinary } from '../../common/server/answers.ts';
import { resourcePath } from '../../common/server/api/resource.ts';
import { zeluAgentSdk } from '../../common/server/runtime.ts';
import type { ScreenshotSize } from '../../common/services/resource/resource.ts';
import { foreignPictureUrl } from '../ui/images/foreign-pictures.ts';
import { requireAnswer } from './native-bridge-error.ts';

/** Pictures of stored files, as object URLs that are the caller's to release. */

/** A small picture of what the file holds. */
export async function fetchResourceScreenshotUrl(resourceId: string, imageSize: ScreenshotSize = 'large'): Promise<string> {
  const { value } = await requireAnswer(window.zelu?.resource.screenshot({ resourceId, imageSize }));
  const { data, contentType } = value;
  return foreignPictureUrl(new Blob([data as Uint8Array<ArrayBuffer>], { type: contentType }));
}

/** The stored picture itself, whole. */
export async function fetchResourceImageUrl(resourceId: string): Promise<string> {
  return foreignPictureUrl(await readBinary(await zeluAgentSdk.http.getRaw(resourcePath(resourceId))));
}
